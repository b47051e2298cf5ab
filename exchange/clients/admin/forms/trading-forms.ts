import { number } from '../../shared/format.ts';
import type { Choice } from '../../shared/select.ts';
import { accountChoice, accountChoices, instrumentChoices } from '../frame/records.ts';
import type { StateRow, Store } from '../frame/store.ts';
import { defineForm, requestFiled, selected } from './definition.ts';
import { choicesOf, hidden, hint, input, recordPreview, select, WHOLE_NUMBER, YUAN } from './fields.ts';

const ORDER_SIDES: Choice[] = [
  ['1', '举牌（购）'],
  ['2', '委拍（售）'],
];

const decimalOf = (step: string, placeholder: string) =>
  ({ type: 'number', step, placeholder, required: true }) as const;

const holdingFields = (store: Store) => [
  select('fundAccount', '资金账户', accountChoices(store), { required: true }),
  select('stockCode', '拍品', instrumentChoices(store), { required: true }),
];

function accountCanTrade({ trading_status }: StateRow<'accounts'>, side: 'BUY' | 'SELL'): boolean {
  return trading_status === 'ACTIVE' || trading_status === `${side}_ONLY`;
}

function delistFields(store: Store) {
  const order = selected(store, 'selectedBookOrder');
  const takerBuys = order.side === 'SELL';
  const takers = store.state.accounts.filter(
    (account) => account.fund_account !== order.fund_account && accountCanTrade(account, takerBuys ? 'BUY' : 'SELL'),
  );
  return [
    recordPreview(
      '待摘委托',
      `${takerBuys ? '举牌买入' : '委拍卖出'} · ${order.otc_name || order.stock_code}`,
      `挂牌价 ¥${order.level_price} · 可摘 ${number(order.amount)} 份 · 挂牌方 ${order.fund_account}`,
    ),
    select('fundAccount', '成交账户', takers.map(accountChoice), { required: true }),
    input('amount', '成交数量', { ...WHOLE_NUMBER, min: 1, max: order.amount, value: 1 }),
    hidden('stockCode', order.stock_code),
    hidden('entrustNo', order.entrust_no),
    // The reverse of a new order's `otcProp`, where "1" buys.
    hidden('entrustBs', takerBuys ? '2' : '1'),
    // With the price, the fill is refused if the order has changed since the book was read.
    hidden('levelPrice', order.level_price),
    hint('该操作会立即生成真实本地成交，并同步结算买卖双方资金、手续费与持仓。'),
  ];
}

export const tradingForms = {
  instrument: defineForm({
    kicker: 'PRODUCT MASTER',
    title: '新增或更新拍品',
    submit: '保存拍品',
    route: 'POST /api/admin/instruments',
    fields: () => [
      input('stockCode', '拍品代码', { required: true, placeholder: '例如 QMSHT' }),
      input('name', '拍品名称', { required: true, placeholder: '例如 清明上河图' }),
      input('lastPrice', '基准价格（元）', decimalOf('0.01', '100.00')),
      input('commissionRate', '手续费率', decimalOf('0.0001', '0.003')),
      input('minFee', '最低手续费（元）', decimalOf('0.01', '1.00')),
      input('otcPercent', '价格浮动比例', decimalOf('0.01', '0.03')),
      input('maxOrderAmount', '单笔最大数量', { ...WHOLE_NUMBER, placeholder: '10000' }),
      select('enabled', '交易状态', choicesOf({ true: '正常交易', false: '停牌' }), { required: true }),
    ],
  }),

  order: defineForm({
    kicker: 'ENTRUST ORDER',
    title: '新建交易委托',
    submit: '确认挂单',
    route: 'POST /api/admin/entrusts',
    fields: (store) => [
      holdingFields(store),
      select('otcProp', '委托方向', ORDER_SIDES, { required: true }),
      input('price', '委托价格（元）', { ...YUAN, placeholder: '100.00' }),
      input('amount', '委托数量', { ...WHOLE_NUMBER, min: 1, placeholder: '10', full: true }),
      hint('举牌会冻结资金与预计手续费，委拍会冻结对应拍品持仓；这里只创建挂牌，不会自动撮合。'),
    ],
  }),

  delist: defineForm({
    kicker: 'ACTIVE DELIST',
    title: '主动摘牌成交',
    submit: '确认成交',
    route: 'POST /api/admin/delist',
    fields: delistFields,
  }),

  position: defineForm({
    kicker: 'WAREHOUSE POSITION',
    title: '设置测试持仓',
    submit: '保存持仓',
    route: 'POST /api/admin/positions',
    success: requestFiled,
    fields: (store) => [
      holdingFields(store),
      input('amount', '持仓数量', { ...WHOLE_NUMBER, min: 0, placeholder: '100' }),
      input('costPrice', '成本价格（元）', { ...YUAN, min: 0, placeholder: '100.00' }),
      hint('为避免破坏冻结数量，存在活动卖单的账户与拍品组合不建议直接覆盖持仓。'),
    ],
  }),
};
