/*
 * Builds the sheet in which a customer checks a day's assets, trades and holdings. There are two
 * sources: the snapshot already in the state, and a closed day's statement fetched by its number
 * together with its verification. Each is checked for its main parts, then handed to
 * `statementSheet` with a `Presentation` holding the wording, verdict and hashes that differ. The
 * sections in between are shared by both kinds.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { asText } from '#runtime/text.ts';
import { yuan } from '../../../shared/format.ts';
import { asNumber, type Figure } from '../../../shared/numbers.ts';
import type { Statement, StatementPreview } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { loadThenOpen, type Sheet } from '../../frame/sheet.ts';
import { blockHeading, emptyLine, figures, mark, rows, warning } from '../../kit/blocks.ts';
import { compactDate, dateTime } from '../../kit/dates.ts';
import { units } from '../../kit/format.ts';
import { hashLine, verdict } from '../../kit/ledger.ts';
import { sideOf } from '../../kit/vocabulary.ts';
import { type Side, state } from '../../state.ts';

type AnyStatement = Statement | StatementPreview;

/** What differs between the day's snapshot and a statement of a closed day. */
interface Presentation {
  kicker: string;
  /**
   * Follows the date in the sheet's title.
   */
  name: string;
  numberLabel: string;
  status: Markup;
  /**
   * One hash line for the snapshot, two for a closed day, where the stored and the recomputed hash
   * stand one above the other to be compared.
   */
  hashes: Markup;
  notice: string;
}

/**
 * Turns a partial answer into a whole one or throws. Only `account` and `totals` are tested; the
 * cast vouches for the other fields, so a section that relies on another one, such as `trading`,
 * gets no guard from here.
 */
function requireComplete<Whole extends AnyStatement>(statement: Partial<Whole> | undefined): Whole {
  if (!statement?.account || !statement.totals) throw new Error('日结单数据不完整');
  return statement as Whole;
}

function assets({ account, totals, fund_account }: AnyStatement): Markup {
  const parts = [
    { label: '可用资金', value: yuan(account.cash_available) },
    { label: '冻结资金', value: yuan(account.cash_frozen) },
    { label: '持仓市值', value: yuan(totals.position_market_value) },
  ];
  // The name falls back from the statement to the profile and then to the plain word 客户.
  return html`
    <section class="hero stack">
      <small>期末总资产</small>
      <strong class="headline">${yuan(totals.total_asset)}</strong>
      <small>${asText(account.user_name) || state.profile.personName || '客户'} · ${fund_account}</small>
    </section>
    ${figures(parts, 'boxed')}`;
}

/**
 * `quantity` is a number of units and `balance` is money. Both are plain figures to the type
 * checker, so swapping them would go unnoticed.
 */
function tradingLine(sideCode: Side, count: Figure, quantity: Figure, balance: Figure): Markup {
  const side = sideOf(sideCode);
  return html`
    <div class="list-row">
      ${mark(side.mark, side.tone)}
      <div><strong>${side.name}</strong><small>${asNumber(count)} 笔 / ${units(quantity)}</small></div>
      <strong>${yuan(balance)}</strong>
    </div>`;
}

function tradingProof({ trading }: AnyStatement): Markup {
  // The fees are made numbers before they are added, because `+` on text would join them: '1.20'
  // and '0.80' would become '1.200.80' instead of 2.
  return html`
    <section class="row-list">
      ${blockHeading('当日成交汇总', `费用 ${yuan(asNumber(trading.buyer_fee) + asNumber(trading.seller_fee))}`)}
      ${tradingLine('BUY', trading.buy_trade_count, trading.buy_amount, trading.buy_balance)}
      ${tradingLine('SELL', trading.sell_trade_count, trading.sell_amount, trading.sell_balance)}
    </section>`;
}

function holdings({ positions, totals }: AnyStatement): Markup {
  // Anything that is not an array counts as no holdings and leads to the empty line below. The
  // totals in the heading are read separately from the statement.
  const lines = (Array.isArray(positions) ? positions : []).map(
    (position) => html`
      <div class="list-row">
        <div>
          <strong>${asText(position.otc_name) || position.stock_code}</strong>
          <small>${position.stock_code} · ${units(position.current_amount)}</small>
        </div>
        <div class="trailing">
          <small>结算价 ${yuan(position.settlement_price)}</small>
          <strong>市值 ${yuan(position.market_value)}</strong>
        </div>
      </div>`,
  );
  return html`
    <section class="row-list">
      ${blockHeading('期末持仓', `${asNumber(totals.position_count)} 种 · ${units(totals.position_amount)}`)}
      ${lines.length > 0 ? lines : emptyLine('本日结单期末无持仓')}
    </section>`;
}

/**
 * Everything that depends on the kind of statement comes in through `presentation`, so a change to
 * the layout here reaches both kinds.
 */
function statementSheet(statement: AnyStatement, presentation: Presentation): Sheet {
  const date = compactDate(statement.business_date);
  return {
    kicker: presentation.kicker,
    title: `${date} ${presentation.name}`,
    body: html`
      ${presentation.status}
      ${assets(statement)}
      ${tradingProof(statement)}
      ${holdings(statement)}
      ${rows([
        [presentation.numberLabel, statement.statement_no],
        ['结算批次', statement.settlement_no],
        ['业务日期', date],
      ])}
      <div class="receipt-entry">${presentation.hashes}</div>
      ${warning(presentation.notice)}`,
    confirm: '完成核对',
    tone: 'green',
  };
}

function snapshotSheet(): Sheet {
  // Throws when the preview has not been loaded or lacks its main parts, so no sheet is made from
  // half a snapshot.
  const snapshot = requireComplete<StatementPreview>(state.statementPreview);
  return statementSheet(snapshot, {
    kicker: '盘中资产核对',
    name: '当日快照',
    numberLabel: '快照编号',
    status: verdict(true, '当日快照摘要已计算', '盘中数据会随交易实时变化', '时'),
    hashes: hashLine('存储哈希', snapshot.payload_hash),
    notice: '这是当前账本生成的动态核对快照，收市前仍会变化，不能作为正式日结凭证。',
  });
}

/** It is read again each time, so that the verdict is that of this moment and not the list's. */
async function verifiedSheet(statementNo: string): Promise<Sheet> {
  const answer = await post('/api/mobile/statements/receipt', own({ statement_no: statementNo }));
  const statement = requireComplete<Statement>(answer.statement);
  const { verification } = answer;
  // Only a literal `true` passes. A missing verification or any other value shows the failed
  // wording, though the statement itself is still laid out.
  const isVerified = verification?.hash_valid === true;
  const status = isVerified ? '客户日结单验签通过' : '客户日结单校验异常';
  // The hashes of the verification come first, and those kept on the statement fill in for
  // whichever is missing.
  return statementSheet(statement, {
    kicker: '正式收市凭证',
    name: '客户日结单',
    numberLabel: '日结单号',
    status: verdict(isVerified, status, `固化时间 ${dateTime(statement.created_at)}`),
    hashes: html`
      ${hashLine('存储哈希', verification?.stored_hash || statement.payload_hash)}
      ${hashLine('复算哈希', verification?.expected_hash || statement.expected_hash)}`,
    notice: '正式日结单在收市事务中固化。两段哈希一致表示本地内容未被修改，不代表外部清算、托管或税务确认。',
  });
}

export function openSettlementStatement(statementNo = '', previewOnly = false): Promise<void> {
  // The async wrapper turns an error thrown by `snapshotSheet` into a rejected promise, so both
  // kinds fail in the same way inside `loadThenOpen`. With `previewOnly` the statement number is
  // ignored and no request is made here.
  return loadThenOpen(async () => (previewOnly ? snapshotSheet() : verifiedSheet(statementNo)));
}
