/*
 * Renders the funds page from the shared state: the bank card, the period totals and, under the
 * tabs, either ledger flows or bank transfers. Flows are classified by trans_code and transfers by
 * trans_name, so each kind has its own constants for telling incoming from outgoing money. Both
 * kinds of card then show the amount through movement, and both lists put their count beside the
 * same period picker.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { sumOf } from '../../../shared/numbers.ts';
import type { FundFlow, FundTransfer } from '../../answers.ts';
import { type Choice, cardsOr, chips, emptyState, figures, mark, tabs } from '../../kit/blocks.ts';
import { compactDateTime } from '../../kit/dates.ts';
import { yuanMinor } from '../../kit/format.ts';
import { periodPicker } from '../../kit/period.ts';
import { riskTip, servicePage } from '../../kit/shell.ts';
import { flowMeta } from '../../kit/vocabulary.ts';
import { state } from '../../state.ts';

/**
 * Compared with trans_name in the data, so this is a key as well as wording. Changing the text
 * would break the match in the totals and the transfer cards.
 */
const DEPOSIT = '充值';
const WITHDRAWAL = '提现';
/**
 * A flow with one of these codes is shown with a plus and the rise tone; other codes get a minus
 * and the fall tone.
 */
const INCOMING_CODES = ['01', '04', '101'];
/**
 * Code 07 stands in two lists, so such a flow appears under both TRADE and FEE.
 */
const FILTER_CODES = { TRADE: ['01', '02', '03', '04', '07'], TRANSFER: ['101', '102'], FEE: ['07'] };

const TABS: Choice[] = [
  ['FLOWS', '资金明细'],
  ['TRANSFERS', '充值提现'],
];
const FILTERS: Choice[] = [
  ['ALL', '全部'],
  ['TRADE', '交易'],
  ['TRANSFER', '转账'],
  ['FEE', '手续费'],
];

function filteredFundFlows(): FundFlow[] {
  const { fundFilter, fundFlows } = state;
  // This is the state's own array, not a copy, so callers must not sort or change it in place.
  if (fundFilter === 'ALL') return fundFlows;
  return fundFlows.filter((flow) => FILTER_CODES[fundFilter].includes(flow.trans_code));
}

/**
 * The sign comes from the flag alone, so the amount is expected without a sign of its own.
 */
function movement(incoming: boolean, amount: string): Markup {
  return html`<strong class="${incoming ? 'rise' : 'fall'}">${incoming ? '+' : '-'}${yuan(amount)}</strong>`;
}

function bankCard(): Markup {
  // The masked account number is taken from the bank record first and then from the profile. The
  // values 1 and 2 on the buttons are the direction values of the transfer sheet's tabs.
  const { bank, funds, profile } = state;
  return html`
    <section class="hero bank-card">
      <header class="list-row">
        <div><strong>${bank.bank_name || '北京银行'}</strong><small>本地银商测试通道</small></div>
        <span class="market-pill">LOCAL</span>
      </header>
      <strong class="headline">${yuan(funds.available_balance)}</strong>
      <p>可用资金 · ${bank.bank_account_masked || profile.bank_account_masked || '6217 **** **** 8888'}</p>
      <footer class="button-row">
        <button data-open-transfer="1">资金转入</button>
        <button data-open-transfer="2">资金转出</button>
      </footer>
    </section>`;
}

function periodTotals(): Markup {
  // Transfers with another name add 0. With 充值 100, 提现 30 and 充值 50 the totals are 150 in and 30
  // out.
  const total = (name: string) =>
    yuan(sumOf(state.fundTransfers, (transfer) => (transfer.trans_name === name ? transfer.occur_balance : 0)));
  // The last figure is a balance from the funds record, not a sum over the listed transfers, and
  // it is formatted by yuanMinor instead of yuan.
  const items = [
    { label: '期间转入', value: total(DEPOSIT), tone: 'rise' },
    { label: '期间转出', value: total(WITHDRAWAL), tone: 'fall' },
    { label: '可取金额', value: yuanMinor(state.funds.fetch_balance) },
  ];
  return figures(items, 'card');
}

function flowCard(flow: FundFlow): Markup {
  // Label, mark and tone come from flowMeta, while the sign of the amount is decided separately
  // from INCOMING_CODES.
  const meta = flowMeta(flow);
  return html`
    <button class="card list-row fund-flow" data-fund-receipt="${flow.flow_no}" aria-label="查看${meta.label}账务凭证">
      ${mark(meta.mark, meta.tone)}
      <div>
        <div class="split">
          <strong>${meta.label}</strong>${movement(INCOMING_CODES.includes(flow.trans_code), flow.occur_balance)}
        </div>
        <div class="split"><small>${flow.occur_time}</small><small>余额 ${yuan(flow.post_balance)}</small></div>
        <small>${flow.reference_no || flow.flow_no}</small>
      </div>
      <span class="muted">›</span>
    </button>`;
}

function transferCard(transfer: FundTransfer): Markup {
  // A transfer with a name other than the deposit's is drawn as a withdrawal.
  const isDeposit = transfer.trans_name === DEPOSIT;
  return html`
    <article class="card fund-transfer">
      <div class="list-row">
        ${isDeposit ? mark('充', 'deposit') : mark('提', 'withdrawal')}
        <div>
          <strong>${transfer.trans_name}</strong>
          <small>${compactDateTime(transfer.init_date, transfer.entrust_time)}</small>
        </div>
        ${movement(isDeposit, transfer.occur_balance)}
      </div>
      <footer class="card-footer"><small>${transfer.entrust_no}</small><span class="status-chip done">处理成功</span></footer>
    </article>`;
}

const period = (count: number) => periodPicker('fund', html`<b>${count} 笔</b>`);

function renderFundFlows(): Markup {
  // Filtered once up front, so the count beside the period picker matches the cards below it.
  const flows = filteredFundFlows();
  return html`
    ${period(flows.length)}
    ${chips('data-fund-filter', FILTERS, state.fundFilter)}
    ${cardsOr(flows.map(flowCard), emptyState('账', '暂无资金明细', '交易、委托和转账产生的账务变化将在这里展示'))}`;
}

function renderFundTransfers(): Markup {
  const cards = state.fundTransfers.map(transferCard);
  return html`
    ${period(cards.length)}
    ${cardsOr(cards, emptyState('资', '暂无充值提现记录', '通过银商转账完成的资金变动将在这里展示'))}`;
}

/**
 * Card and totals stay in place on both tabs. A tab value other than FLOWS shows the transfers.
 */
export function renderFunds(): Markup {
  return servicePage(
    '资金中心',
    html`
      ${bankCard()}
      ${periodTotals()}
      ${tabs('data-fund-tab', TABS, state.fundTab)}
      ${state.fundTab === 'FLOWS' ? renderFundFlows() : renderFundTransfers()}
      ${riskTip('资金明细来自追加式哈希账本。本地银商通道仅用于联调，不代表真实银行清算。')}`,
  );
}
