/*
 * Holds the monitor's rules about operation: the outbox, approvals, backups, disk space and admin
 * keys. Each rule pairs a code and severity with a `find` function that takes the scene and
 * returns a finding, or a falsy value when there is nothing to report. Most judge readings already
 * in the scene, while the rules on stuck or stale work query the database for rows older than a
 * time limit. A rule without a fixed target gets it from its finding.
 */
import { queryAll, queryNumber } from '../../db/query.ts';
import { ageInHours, minutesAgo } from '../../domain/dates.ts';
import { roundTo } from '../../domain/money.ts';
import type { DiskReading, MonitorRule, Scene } from './scene.ts';

const OUTBOX = 'integration-outbox';
const STUCK_AFTER_MINUTES = 15;
const GIB = 1024 ** 3;

/** Gravest first: a disk is at the first level below whose bytes or ratio it has fallen. */
const DISK_LEVELS = [
  { severity: 'CRITICAL', bytes: GIB, ratio: 0.05, message: '数据库磁盘剩余空间不足' },
  { severity: 'WARNING', bytes: 5 * GIB, ratio: 0.1, message: '数据库磁盘剩余空间偏低' },
] as const;

function deadLetters({ outbox }: Scene) {
  return outbox.dead > 0 && { message: `${outbox.dead} 条集成事件已进入死信`, details: outbox };
}

function unsignedWebhook({ outboxDispatcher: dispatcher }: Scene) {
  if (!dispatcher?.enabled || dispatcher.signed) return undefined;
  return { message: '集成 Webhook 已启用但未配置 HMAC 密钥', target: dispatcher.target };
}

function undeliverableEvents({ outboxDispatcher: dispatcher, outbox }: Scene) {
  // Failed events count as waiting too. `failedDeliveries` needs an enabled dispatcher and this
  // rule the lack of one, so the same events are not reported by both.
  const waiting = outbox.pending + outbox.failed;
  if (dispatcher?.enabled || !waiting) return undefined;
  return { message: `${waiting} 条集成事件等待投递，但 Webhook 未配置`, details: outbox };
}

function failedDeliveries({ outboxDispatcher: dispatcher, outbox }: Scene) {
  if (!dispatcher?.enabled || !outbox.failed) return undefined;
  return { message: `${outbox.failed} 条集成事件正在等待重试`, target: dispatcher.target, details: outbox };
}

function stuckDeliveries({ db }: Scene) {
  const sql = "SELECT COUNT(*) FROM integration_outbox WHERE status = 'PROCESSING' AND processing_started_at < ?";
  const stuck = queryNumber(db, sql, minutesAgo(STUCK_AFTER_MINUTES));
  return stuck > 0 && { message: `${stuck} 条集成事件长时间处于投递中` };
}

function staleApprovals({ db, approvalStaleHours: hours }: Scene) {
  const sql = `
    SELECT request_no, action, requested_by, requested_at FROM admin_approval_requests
    WHERE status = 'PENDING' AND requested_at < ? ORDER BY requested_at LIMIT 50`;
  // Requests come oldest first and at most 50, so the number in the message stops at 50 too.
  const requests = queryAll(db, sql, minutesAgo(hours * 60));
  if (!requests.length) return undefined;
  return { message: `${requests.length} 条高风险申请超过 ${hours} 小时未复核`, details: { requests } };
}

function stuckExecutions({ db }: Scene) {
  const sql = `
    SELECT request_no, action, executed_by FROM admin_approval_requests
    WHERE status = 'EXECUTING' AND execution_started_at < ? ORDER BY execution_started_at LIMIT 50`;
  const requests = queryAll(db, sql, minutesAgo(STUCK_AFTER_MINUTES));
  return requests.length > 0 && { message: `${requests.length} 条复核操作长时间处于执行中`, details: { requests } };
}

/**
 * Takes the first valid entry as the newest, so the scene must list backups newest first;
 * `invalidBackup` relies on the same order.
 */
const newestValidBackup = ({ backups }: Scene) => backups?.find((backup) => backup.status === 'VALID');

function missingBackup(scene: Scene) {
  // An empty list is a finding, but a scene without `backups` is not: there the rule keeps quiet.
  return scene.backups && !newestValidBackup(scene) && { message: '尚无通过完整性校验的数据库备份' };
}

function staleBackup(scene: Scene) {
  const backup = newestValidBackup(scene);
  // Having no valid backup at all is the concern of `missingBackup`.
  if (!backup) return undefined;
  const age = ageInHours(backup.created_at);
  // An age of exactly the limit still passes.
  if (age <= scene.backupStaleHours) return undefined;
  return {
    message: `最近有效备份已超过 ${scene.backupStaleHours} 小时`,
    target: backup.file_name,
    details: { ageHours: roundTo(age, 2) },
  };
}

function invalidBackup({ backups }: Scene) {
  // Looks at the newest backup alone. If it is invalid and an older one is valid, this rule fires
  // while `missingBackup` does not.
  const newest = backups?.[0];
  if (newest?.status !== 'INVALID') return undefined;
  return {
    message: `最近备份 ${newest.file_name} 校验失败`,
    target: newest.file_name,
    details: { validatedAt: newest.validated_at },
  };
}

/**
 * Either limit is enough. With 3 GiB free at a ratio of 0.03 the ratio makes it critical; with 4
 * GiB free at 0.2 the critical level does not match, but 4 is below 5 GiB, so it is a warning.
 */
const diskLevel = ({ space }: DiskReading) =>
  space && DISK_LEVELS.find(({ bytes, ratio }) => space.freeBytes < bytes || space.freeRatio < ratio);

/**
 * Severity belongs to a rule, so each level needs its own. `diskLevel` gives one level at most, so
 * the two never fire together, and their shared code and target let an open alert change severity
 * instead of being replaced.
 */
const LOW_DISK_RULES = DISK_LEVELS.map(
  (level): MonitorRule => ({
    code: 'DISK_SPACE_LOW',
    severity: level.severity,
    find: ({ disk }) =>
      disk && diskLevel(disk) === level && { message: level.message, target: disk.folder, details: disk.space },
  }),
);

function unreadableDisk({ disk }: Scene) {
  // Covers the case that the low-disk rules pass over: a disk that was looked at but gave no
  // reading.
  if (!disk || disk.space) return undefined;
  return { message: '无法读取数据库磁盘空间', target: disk.folder, details: { error: disk.error } };
}

function defaultCredentials({ usingDefaultAdminKeys }: Scene) {
  return usingDefaultAdminKeys && { message: '仍在使用本地默认管理密钥，正式部署前必须替换' };
}

/** Work that is stuck, and precautions that are missing. */
export const HEALTH_RULES: MonitorRule[] = [
  { code: 'OUTBOX_DEAD_LETTER', severity: 'CRITICAL', target: OUTBOX, find: deadLetters },
  { code: 'OUTBOX_WEBHOOK_UNSIGNED', severity: 'WARNING', find: unsignedWebhook },
  { code: 'OUTBOX_DELIVERY_DISABLED', severity: 'WARNING', target: OUTBOX, find: undeliverableEvents },
  { code: 'OUTBOX_DELIVERY_FAILED', severity: 'WARNING', find: failedDeliveries },
  { code: 'OUTBOX_STUCK', severity: 'CRITICAL', target: OUTBOX, find: stuckDeliveries },
  { code: 'STALE_APPROVALS', severity: 'WARNING', target: 'approval-queue', find: staleApprovals },
  { code: 'STUCK_APPROVAL_EXECUTION', severity: 'CRITICAL', target: 'approval-execution', find: stuckExecutions },
  { code: 'BACKUP_MISSING', severity: 'WARNING', target: 'database-backup', find: missingBackup },
  { code: 'BACKUP_STALE', severity: 'WARNING', find: staleBackup },
  { code: 'BACKUP_INVALID', severity: 'CRITICAL', find: invalidBackup },
  ...LOW_DISK_RULES,
  { code: 'DISK_SPACE_UNKNOWN', severity: 'WARNING', find: unreadableDisk },
  { code: 'DEFAULT_ADMIN_CREDENTIALS', severity: 'WARNING', target: 'admin-auth', find: defaultCredentials },
];
