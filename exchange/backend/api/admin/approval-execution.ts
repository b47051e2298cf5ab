/*
 * Executes a high-risk request that has been approved. The request is first marked as executing,
 * then the command for its action runs on the stored payload, and finally the outcome is stored
 * with the request. Changes to accounts and positions are first checked against open orders and
 * pickups, and refused with a conflict while any remain.
 */
import { pick } from '../../../shared/lists.ts';
import { Filter } from '../../db/filter.ts';
import { queryNumber } from '../../db/query.ts';
import type { Input } from '../../domain/context.ts';
import { DomainError, invariant } from '../../domain/errors.ts';
import { trimmed } from '../../domain/input.ts';
import type { Side } from '../../domain/sides.ts';
import { ACTIVE_STATUSES } from '../../domain/statuses.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import type { Logger } from '../../system/http.ts';
import { seedDemoData } from '../seed/seed.ts';

type Approval = ReturnType<ExchangeService['beginAdminApprovalExecution']>;
type Holding = Input<'fundAccount' | 'stockCode'>;

/** Runs an approved request once, and answers with what its command did. */
export function executeApproval(service: ExchangeService, log: Logger, requestNo: string, executedBy: string) {
  // Outside the `try`, so a request that may not be executed is refused without being recorded as
  // a failed execution. The second of two executions stops here.
  const approval = service.beginAdminApprovalExecution({ requestNo, executedBy });

  function complete(outcome: { success: boolean; error?: unknown }): Approval {
    try {
      return service.completeAdminApprovalExecution({ requestNo, ...outcome });
    } catch (error) {
      // The command's outcome stands. The request stays EXECUTING, so nobody can repeat it and the monitor reports it.
      log.error('approval outcome not stored', { requestNo, error });
      return approval;
    }
  }

  try {
    const result = executeApprovedAction(service, approval);
    // `complete` handles its own storage failure, so a command that succeeded does not fall into
    // the `catch` below because of it.
    return { approval: complete({ success: true }), result };
  } catch (error) {
    // The failure is stored with the request and then thrown on, so the administrator gets the
    // command's own error.
    complete({ success: false, error });
    throw error;
  }
}

function executeApprovedAction(service: ExchangeService, approval: Approval) {
  const { action, payload } = approval;
  switch (action) {
    case 'DEMO_RESET':
      seedDemoData(service, { force: true });
      return { ok: true };
    case 'ACCOUNT_UPSERT':
      // Only the named fields of the payload are passed on. Their values are checked by the
      // command, so a balance of `five` is refused here, after approval.
      return upsertAccount(service, pick(payload, 'fundAccount', 'userName', 'balance'));
    case 'POSITION_SET':
      return overwritePosition(service, pick(payload, 'fundAccount', 'stockCode', 'amount', 'costPrice'));
    case 'BUSINESS_DAY_CLOSE':
      return service.closeBusinessDay({
        businessDate: payload.businessDate,
        requestedBy: approval.requested_by,
        reviewedBy: approval.reviewed_by,
        executedBy: approval.executed_by,
      });
    default:
      throw new DomainError('APPROVAL_ACTION_UNSUPPORTED', `不支持执行 ${action}`, 409);
  }
}

// Both commands zero what is frozen, which would leave an open order or pickup without its cover.
function upsertAccount(service: ExchangeService, input: Input<'fundAccount' | 'userName' | 'balance'>) {
  // The input names no stock, so an open buy order for any stock blocks the change of money.
  const isBidding = hasActiveOrder(service, input, 'BUY');
  invariant(!isBidding, 'ACTIVE_BUY_ENTRUST_EXISTS', '该账户存在活动举牌委托，请先撤单再修改资金', 409);
  return service.createAccount(input);
}

function overwritePosition(service: ExchangeService, input: Holding & Input<'amount' | 'costPrice'>) {
  // Only sell orders for this stock matter, since a buy order ties up money and not the holding.
  const isSelling = hasActiveOrder(service, input, 'SELL');
  invariant(!isSelling, 'ACTIVE_SELL_ENTRUST_EXISTS', '该账户与商品存在活动委拍，请先撤单再修改持仓', 409);
  // An approved pickup still counts, as its goods remain reserved in the position.
  const isCollecting = anyRow(service, 'pickup_applications', rowsOf(input).oneOf('status', ['PENDING', 'APPROVED']));
  invariant(!isCollecting, 'ACTIVE_PICKUP_EXISTS', '该账户与拍品存在待处理提货申请，不能覆盖持仓', 409);
  return service.setPosition(input);
}

function hasActiveOrder(service: ExchangeService, holding: Holding, side: Side): boolean {
  const orders = rowsOf(holding).equals('side', side).oneOf('entrust_status', ACTIVE_STATUSES);
  // An order with nothing remaining needs no cover and does not block.
  return anyRow(service, 'entrusts', orders.where('remaining_amount > 0'));
}

/** The names are trimmed here as the commands trim them, or a padded one would slip past the checks. */
const rowsOf = ({ fundAccount, stockCode }: Holding) =>
  new Filter().where('fund_account = ?', trimmed(fundAccount)).equalsIgnoringCase('stock_code', trimmed(stockCode));

/**
 * `EXISTS` yields 1 or 0 and can stop at the first match. The table name goes into the SQL as
 * text, so callers must pass a constant; the values are bound as arguments.
 */
const anyRow = ({ db }: ExchangeService, table: string, filter: Filter) =>
  queryNumber(db, `SELECT EXISTS (SELECT 1 FROM ${table} ${filter.sql})`, ...filter.args) === 1;
