/*
 * Shows the result of a sweep, where one execution holds several fills, as a single sheet. The
 * execution either comes straight from the caller or is fetched by its batch number, and both ways
 * end in openContinuousExecutionReceipt. That function turns away an execution without fills, so
 * receiptBody can count on at least one. The body then states whether ledger and plan were
 * verified, and follows with the totals, the plan audit and the fills, which link to their own
 * trade receipts.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../shared/format.ts';
import type { Execution } from '../answers.ts';
import { own, post } from '../api.ts';
import { underMask } from '../frame/loading.ts';
import { openSheet } from '../frame/sheet.ts';
import { refuse } from '../frame/toast.ts';
import { blockHeading, figures, mark, warning } from '../kit/blocks.ts';
import { compactDateTime } from '../kit/dates.ts';
import { shortNumber, units } from '../kit/format.ts';
import { hashLine, verdict } from '../kit/ledger.ts';
import { sideOf } from '../kit/vocabulary.ts';
import { stockByCode } from '../lookups.ts';
import { sweepWords } from '../views/trade/preflight-view.ts';

const NOTICE =
  '以上为服务端事务提交后的实际结果，不是下单前预估。点击任一成交可继续核对当前账户的资金、持仓分录与哈希链；本地凭证不替代外部清算或登记托管凭证。';

/**
 * The keys serve twice: planState returns one of them, and planAudit uses it both to look up the
 * wording and as a class name on the section.
 */
const PLAN_STATES = {
  verified: { label: '指纹一致', sign: '✓', tone: 'done' },
  invalid: { label: '复验异常', sign: '!', tone: 'denied' },
  legacy: { label: '旧批次', sign: 'i', tone: 'muted' },
};

/** Money comes in on a sell and goes out on a buy. */
const settled = ({ side }: Execution, amount: string) => (side === 'SELL' ? '+' : '−') + yuan(amount);

/**
 * The order of the tests decides which message wins. A missing ledger entry outranks a failed
 * fingerprint, and both outrank the two good outcomes. The first two tests compare with false, so
 * a flag that is absent does not count as a failure.
 */
function statusLine({ ledger_complete, plan_verified, plan_available }: Execution): Markup {
  if (ledger_complete === false) return verdict(false, '批次存在缺失凭证', '请联系运营人员核对成交账本');
  if (plan_verified === false) {
    return verdict(false, '成交计划指纹复验未通过', '批次元数据或实际成交路径可能发生变化，请联系运营人员');
  }
  if (plan_available) {
    return verdict(true, '成交账本与计划指纹均已核验', '预检路径、实际成交、资金、持仓与费用保持一致');
  }
  return verdict(true, '成交账本已核验', '这是升级前批次，未保存计划指纹；资金与持仓账本仍可逐笔核对');
}

/**
 * The heading and the sign of the settlement follow the same side: a sell is headed as net
 * proceeds and gets a plus, a buy as total spending and gets a minus.
 */
function hero(execution: Execution): Markup {
  const side = sideOf(execution.side);
  return html`
    <section class="hero receipt-hero ${side.variant}">
      <header class="split"><span>${execution.side === 'SELL' ? '实际净到账' : '实际总支出'}</span>${mark(side.mark)}</header>
      <h3>${execution.stock_name || stockByCode(execution.stock_code).stock_name}</h3>
      <p>${execution.stock_code} · ${units(execution.amount)} · 加权均价 ${yuan(execution.average_price)}</p>
      <footer class="split">
        <span>成交金额 ${yuan(execution.balance)}</span>
        <strong>${settled(execution, execution.settlement_amount)}</strong>
      </footer>
    </section>`;
}

/**
 * Availability is tested first, so a batch without a stored plan is legacy whatever plan_verified
 * holds. With a plan, an explicit false makes it invalid.
 */
function planState({ plan_available, plan_verified }: Execution): keyof typeof PLAN_STATES {
  if (!plan_available) return 'legacy';
  return plan_verified === false ? 'invalid' : 'verified';
}

function planAudit(execution: Execution): Markup {
  const { plan_available: available, plan_version, plan_hash, boundary_price, side, fills } = execution;
  const variant = planState(execution);
  const { label, sign, tone } = PLAN_STATES[variant];
  // A batch without a plan has no version or boundary price to show, so both figures become a
  // dash. The label of the second one depends on the side, since the price limit is worded
  // differently for a buy and a sell.
  const facts = [
    { label: '计划版本', value: available ? `v${plan_version}` : '—' },
    { label: sweepWords(side).bound, value: available ? yuan(boundary_price) : '—' },
  ];
  return html`
    <section class="receipt-entry plan-audit ${variant}">
      <header class="list-row">
        <div><small>成交计划审计</small><strong>${label}</strong></div>
        ${mark(sign, tone)}
      </header>
      ${figures(facts)}
      <p>成交路径 ${fills.length} 笔</p>
      <code>${available ? plan_hash || '计划指纹缺失' : '该批次创建于计划指纹持久化之前'}</code>
    </section>`;
}

function fillList(execution: Execution): Markup {
  // Tone and sign come from the execution, because a batch runs in one direction. In a sell, a
  // fill that settled at 12 is shown in the rise tone with a plus before its yuan amount.
  const tone = execution.side === 'SELL' ? 'rise' : 'fall';
  const links = execution.fills.map(
    (fill, index) => html`
      <button class="execution-fill" data-trade-receipt="${fill.business_no}">
        <strong>${index + 1}. ${fill.business_no}</strong>
        <small>${compactDateTime(fill.init_date, fill.business_time)} · 委托 ${shortNumber(fill.matched_entrust_no)}</small>
        <div class="split">
          <span>${units(fill.amount)} × ${yuan(fill.price)}</span>
          <b class="${tone}">${settled(execution, fill.settlement_amount)} ›</b>
        </div>
      </button>`,
  );
  const heading = blockHeading('实际成交明细', `${links.length} 笔 · 点击验账`);
  return html`<section class="row-list">${heading}${links}</section>`;
}

function receiptBody(execution: Execution): Markup {
  const prices = [
    { label: '最佳成交价', value: yuan(execution.best_price) },
    { label: '最差成交价', value: yuan(execution.worst_price) },
    { label: '实际手续费', value: yuan(execution.fee), tone: 'fall' },
  ];
  return html`
    ${statusLine(execution)}
    ${hero(execution)}
    ${figures(prices, 'boxed')}
    ${planAudit(execution)}
    ${fillList(execution)}
    <section class="receipt-entry">
      ${hashLine('执行批次号', execution.execution_no || '即时结果')}
      ${hashLine('批次内成交编号', execution.fills.map((fill) => fill.business_no).join(' · '))}
    </section>
    ${warning(NOTICE)}`;
}

export function openContinuousExecutionReceipt(execution: Execution | undefined): void {
  // Covers both a missing execution and an empty list of fills. The trade itself has gone through,
  // so the message sends the member to the trade records instead of reporting a failed order.
  if (!execution?.fills.length) {
    refuse('成交已完成，但结果明细暂不可用，请从资产成交记录核对');
    return;
  }
  openSheet({
    kicker: '原子成交结果',
    title: `${sweepWords(execution.side).action}已完成`,
    body: receiptBody(execution),
    confirm: '完成核对',
    tone: 'green',
  });
}

export function openContinuousExecutionReceiptByNo(executionNo: string): Promise<void> {
  return underMask(async () => {
    const { execution } = await post('/api/mobile/trades/execution-receipt', own({ execution_no: executionNo }));
    // Thrown inside the callback, so the failure goes to underMask. An execution that is present
    // but has no fills passes this check and is refused by the function called next.
    if (!execution) throw new Error('原子执行批次数据不完整');
    openContinuousExecutionReceipt(execution);
  });
}
