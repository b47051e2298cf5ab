/*
 * Runs a trial calculation for a single sale and shows how its payout is split along the chain of
 * members. The amount is checked first, then `simulateSale` moves the result panel from loading to
 * either ready or error. The request goes straight through `sendTeamRequest` and not `runCommand`,
 * so the workspace is not reloaded and the rest of the view stays as it is.
 */
import { html } from '#runtime/markup.ts';
import { controlValue } from '../../../shared/elements.ts';
import { twoDigits, yuan } from '../../../shared/format.ts';
import { toStoredUnits } from '../../../shared/numbers.ts';
import { messageOf } from '../../../shared/toast.ts';
import { toast } from '../../frame/shell.ts';
import { whileSubmitting } from '../../kit/controls.ts';
import { badge, cells, listRow, placeholder, waiting } from '../../kit/pieces.ts';
import { sendTeamRequest } from '../../session/commands.ts';
import type { Simulation } from '../../workspace.ts';
import { equation, showCalculatorResult, stepRow, versionName } from './payout-pieces.ts';

/**
 * The upper limit in yuan, itself allowed; the 1 亿元 in the toast below repeats it and must change
 * with it.
 */
const MAX_SALE_YUAN = 100_000_000;

const STEP_TYPES = {
  PERSONAL: { label: '个人佣金', tone: 'personal' },
  DIFFERENTIAL: { label: '职级级差', tone: 'differential' },
  UPSTREAM_RESERVED: { label: '上级留存', tone: 'upstream' },
};

/**
 * A step of the upstream reserve shows the name alone, without a level; the other types add the
 * member's network level.
 */
function simulationStep({ order, type, member_name, network_level, formula, amount }: Simulation['steps'][number]) {
  const { label, tone } = STEP_TYPES[type];
  const title = type === 'UPSTREAM_RESERVED' ? member_name : `${member_name} · ${network_level}级`;
  return stepRow(twoDigits(order), { tone, title, formula: `${label} · ${formula}`, amount });
}

/**
 * Every sum comes from the served summary and none is added up here. The two differences in the
 * closing line are served as well, so a mismatch would be shown, not hidden.
 */
function renderDifferentialCalculatorResult({ seller, amount, scheme, summary, steps, note }: Simulation): void {
  const differences = `对账差额 ${yuan(summary.reconciliation_difference)}，逐级取整差额 ${yuan(summary.rounding_difference)}`;
  const result = html`${listRow({
    title: `${seller.member_name} · ${seller.network_level}级业绩成员`,
    lines: [`单笔有效业绩 ${yuan(amount)}`],
    trail: badge(versionName(scheme, scheme.scheme_version)),
  })}
    ${cells([
      ['个人佣金', yuan(summary.personal)],
      ['范围内级差', yuan(summary.visible_differential)],
      ['上级留存', yuan(summary.upstream_reserved)],
      ['完整级差池', yuan(summary.full_pool), 'primary'],
    ])}
    <div class="row-list">${steps.map(simulationStep)}</div>
    ${equation(
      `当前范围 ${yuan(summary.visible_total)}`,
      `上级留存 ${yuan(summary.upstream_reserved)}`,
      `完整级差池 ${yuan(summary.full_pool)}`,
    )}
    <small>${note} ${differences}。</small>`;
  showCalculatorResult('ready', result);
}

/**
 * Catches its own failures, so the submit wrapper sees a normal end. An answer of 401 also drops
 * the session inside `sendTeamRequest` before the message is shown here.
 */
async function simulateSale(amount: number): Promise<void> {
  showCalculatorResult('loading', waiting('正在沿真实层级链试算…'));
  try {
    const { simulation } = await sendTeamRequest('POST /api/team/dividend-calculator', {
      body: { seller_member_id: controlValue('dividend-calculator-member'), amount_cents: toStoredUnits(amount) },
      fallback: '级差链路试算失败',
    });
    renderDifferentialCalculatorResult(simulation);
  } catch (error) {
    showCalculatorResult('error', placeholder('!', messageOf(error), '请检查成员、金额或当前网体权限后重试。'));
    toast(messageOf(error));
  }
}

export async function simulateDifferentialTransaction(form: HTMLFormElement): Promise<void> {
  const amount = Number(controlValue('dividend-calculator-amount'));
  // An empty field becomes 0 and text that is no number becomes NaN. Both fail the comparison, so
  // they get the toast and no request is sent.
  if (amount > 0 && amount <= MAX_SALE_YUAN) await whileSubmitting(form, () => simulateSale(amount));
  else toast('单笔有效业绩须为 0.01 元至 1 亿元');
}
