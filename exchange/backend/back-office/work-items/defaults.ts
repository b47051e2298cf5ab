/*
 * Fills an empty task queue with starter items, one each for the operator, the reviewer and the
 * auditor. They go through createWorkItem like any other task, inside one transaction, so the
 * queue ends up with all of them or none.
 */
import { queryNumber } from '../../db/query.ts';
import { inTransaction } from '../../db/transaction.ts';
import { minutesAfter, nowIso } from '../../domain/dates.ts';
import type { DatabaseSync } from '../../system/node-services/database.ts';
import type { AdminCaller } from '../caller.ts';
import { createWorkItem } from './commands.ts';

/**
 * The role lets the seeder create tasks for any owner role, and the username is recorded as the
 * creator.
 */
const SEEDER: AdminCaller = { username: 'local-admin', role: 'SUPER_ADMIN', permissions: ['*'] };

const DEFAULT_ITEMS = [
  {
    title: '核验今日提货与异常物流',
    category: 'OPERATIONS',
    priority: 'P1',
    ownerRole: 'OPERATOR',
    referenceType: 'PICKUP',
    referenceNo: 'DAILY',
    dueInHours: 24,
    description: '检查待审核提货申请、配送运单和异常物流轨迹，记录处理结果。',
  },
  {
    title: '复核高风险操作申请队列',
    category: 'REVIEW',
    priority: 'P0',
    ownerRole: 'REVIEWER',
    referenceType: 'APPROVAL',
    referenceNo: 'PENDING',
    dueInHours: 24,
    description: '核验申请人、目标对象、载荷哈希与当前业务状态，完成四眼复核。',
  },
  {
    title: '完成账本与备份完整性抽查',
    category: 'AUDIT',
    priority: 'P2',
    ownerRole: 'AUDITOR',
    referenceType: 'AUDIT',
    referenceNo: 'DAILY',
    dueInHours: 48,
    description: '抽查资产账本哈希链、最近对账快照和数据库备份校验记录。',
  },
];

/** Gives an empty queue one starter item for each working role. */
export function seedDefaults(db: DatabaseSync): void {
  // Finished tasks count too, so the items do not return after being completed.
  if (queryNumber(db, 'SELECT COUNT(*) FROM admin_work_items') > 0) return;
  const now = nowIso();
  inTransaction(db, () => {
    for (const { dueInHours, ...item } of DEFAULT_ITEMS) {
      // The hours become minutes from one shared moment: 24 hours give a deadline 1440 minutes
      // after now.
      createWorkItem(db, { ...item, dueAt: minutesAfter(now, dueInHours * 60) }, SEEDER);
    }
  });
}
