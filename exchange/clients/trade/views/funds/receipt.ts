/*
 * Opens a sheet with the ledger receipt behind one fund flow. The flow number is posted, the
 * answer is checked for its flow and ledger halves, and receiptBody turns both into balances,
 * reference rows and ledger entries.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { yuan } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import type { FundFlowReceipt } from '../../answers.ts';
import { own, post } from '../../api.ts';
import { loadThenOpen } from '../../frame/sheet.ts';
import { figures, rows, warning } from '../../kit/blocks.ts';
import { signedYuan, signTone } from '../../kit/format.ts';
import { ledgerEntryCards, verdict } from '../../kit/ledger.ts';
import { LEDGER_EVENT_NAMES } from '../../kit/vocabulary.ts';

const DIRECTION_NAMES = { IN: '收入', OUT: '支出', FREEZE: '冻结', UNFREEZE: '解冻' };

function receiptBody({ flow, ledger }: FundFlowReceipt): Markup {
  // The validity flag comes with the answer; no hash is computed here. It chooses this wording and
  // is also passed to verdict.
  const status = ledger.hash_valid ? '账本哈希校验通过' : '账本校验异常';
  // These figures describe the ledger batch, not the single flow. The change alone carries a sign
  // and a tone.
  const balances = [
    { label: '变动前资金', value: yuan(ledger.balance_before) },
    { label: '批次净变动', value: signedYuan(ledger.cash_delta), tone: signTone(ledger.cash_delta) },
    { label: '变动后资金', value: yuan(ledger.balance_after) },
  ];
  return html`
    ${verdict(ledger.hash_valid, status, `${ledger.entry_count} 条原始资产分录 · ${flow.occur_time}`)}
    ${figures(balances, 'boxed')}
    ${rows([
      ['流水号', flow.flow_no],
      ['业务类型', `${labelOf(DIRECTION_NAMES, flow.direction)} · ${flow.detail || flow.trans_name}`],
      ['业务编号', flow.reference_no || '账本期初'],
      ['账本事件', labelOf(LEDGER_EVENT_NAMES, ledger.event_type)],
      ['账本批次', ledger.batch_no],
    ])}
    ${ledgerEntryCards(ledger.entries)}
    ${warning('凭证直接由当前账户的追加式资产账本生成。哈希校验用于发现历史分录被修改，不代表外部银行已经完成清算。')}`;
}

export function openFundReceipt(flowNo: string): Promise<void> {
  return loadThenOpen(async () => {
    const { receipt } = await post('/api/mobile/fund-flows/receipt', own({ flow_no: flowNo }));
    // receiptBody reads fields of both halves, so this check has to come before it. Throwing here
    // rejects the loader's promise before there is any sheet content to return.
    if (!receipt?.flow || !receipt.ledger) throw new Error('账务凭证数据不完整');
    return {
      kicker: '可信账本凭证',
      title: receipt.flow.trans_name || '资金变动详情',
      body: receiptBody(receipt),
      confirm: '知道了',
      tone: 'green',
    };
  });
}
