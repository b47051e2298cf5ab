/*
 * Answers the legacy endpoints for a member's cash: balances, flow and transfer lists, a transfer
 * itself, and the bank screens. Cash data comes from the service for the admitted account, while
 * the bank screens combine fixed demonstration values with a few fields of the member. The two
 * lists share the row limit and leave out data when nothing matches.
 */
import { fieldsAndData, jsonData, jsonDataUnlessEmpty, success } from './envelope.ts';
import { minorMoney } from './formats.ts';
import type { CompatRoutes, MemberCall } from './member-call.ts';
import { rowLimit } from './paging.ts';

// There is no real bank behind the app: every member is shown the same demonstration binding.
const DEMO_BANK = { name: '北京银行', code: 'BJBANK', card: '6217000000008888', maskedCard: '6217 **** **** 8888' };
/**
 * Shown when the profile has no mobile number. The fallback uses ||, so an empty number counts as
 * missing too.
 */
const PLACEHOLDER_MOBILE = '13800000000';
const CUSTODY_ACCOUNT = { name: '交易所资金存管账户', bankAccount: '6217000000000001', bankName: DEMO_BANK.name };
const BANK_NAMES = {
  bank_no: DEMO_BANK.code,
  bank_name: DEMO_BANK.name,
  bank_pro_code: DEMO_BANK.code,
  bank_pro_name: DEMO_BANK.name,
};

function bankProfile({ service, fundAccount }: MemberCall) {
  // Only the account, user name, client number and mobile differ between members. The client
  // number is derived, so account 1001 gets LOCAL-1001.
  return {
    fund_account: fundAccount,
    user_name: service.account(fundAccount).user_name,
    status: '1',
    ...BANK_NAMES,
    bank_account: DEMO_BANK.card,
    bank_account_masked: DEMO_BANK.maskedCard,
    bank_client_no: `LOCAL-${fundAccount}`,
    mobile: service.customerProfile(fundAccount).mobile || PLACEHOLDER_MOBILE,
    tax_regis_num: '',
  };
}

const bankProfileFields = (call: MemberCall) => success(bankProfile(call));

/**
 * Takes no call, so the reply is the same single channel for every member.
 */
const bankChannels = () =>
  jsonData([{ ...BANK_NAMES, channel_bank_no: DEMO_BANK.code, channel_name: '本地银商测试通道' }]);

function fundFlows(call: MemberCall) {
  const { service, fundAccount, field } = call;
  const flows = service.listFundFlows({
    fundAccount,
    startDate: field('search_start_date', 'start_date'),
    endDate: field('search_end_date', 'end_date'),
    transCode: field('trans_code'),
    limit: rowLimit(call),
  });
  // Each row carries blank error fields of its own besides those of the envelope. The readers
  // expect a success without data when there are no flows.
  return jsonDataUnlessEmpty(
    flows.map((flow) => ({
      error_no: '',
      error_info: '',
      flow_no: flow.flow_no,
      trans_code: flow.trans_code,
      trans_name: flow.trans_name,
      occur_balance: minorMoney(flow.occur_balance),
      post_balance: minorMoney(flow.post_balance),
      occur_time: flow.occur_time,
      init_date: flow.business_date,
      reference_no: flow.reference_no,
    })),
  );
}

/**
 * Reads only start_date and end_date; the search_ spellings that the flow list accepts have no
 * effect here.
 */
function transfers(call: MemberCall) {
  const { service, fundAccount, field } = call;
  const rows = service.listFundTransactions({
    fundAccount,
    startDate: field('start_date'),
    endDate: field('end_date'),
    limit: rowLimit(call),
  });
  return jsonDataUnlessEmpty(
    rows.map((row) => ({
      error_no: '',
      error_info: '',
      entrust_no: row.entrust_no,
      trans_name: row.trans_name,
      inbktrans_status: row.inbktrans_status,
      occur_balance: minorMoney(row.occur_balance),
      init_date: row.init_date,
      entrust_time: row.entrust_time,
      flow_no: row.flow_no,
    })),
  );
}

/**
 * The bank profile is served in two shapes: three paths put its fields straight into the envelope,
 * and /331157.htm wraps it as a list of one in data.
 */
export const fundRoutes = {
  '/619014.htm': ({ service, fundAccount }) => success(service.funds(fundAccount)),

  '/310984.htm': ({ service, fundAccount }) =>
    fieldsAndData({
      ...service.funds(fundAccount),
      fetch_balance: String(service.account(fundAccount).cash_available),
    }),

  '/333000.htm': ({ service, fundAccount, field, idempotencyKey }) => {
    // The amount goes to the service as the client sent it, so reading and checking it is the
    // service's part.
    const transfer = service.transferFunds({
      fundAccount,
      direction: field('transfer_direction'),
      amount: field('occur_balance'),
      terminal: field('terminal'),
      remark: field('remark'),
      idempotencyKey,
    });
    // The result is in minor units, unlike the request: 12345 is answered as 123.45. One transfer
    // number fills both entrust_no and transfer_no.
    return success({
      entrust_no: transfer.transfer_no,
      transfer_no: transfer.transfer_no,
      inbktrans_status: String(transfer.inbktrans_status),
      occur_balance: minorMoney(transfer.occur_balance),
    });
  },

  '/2010100003.htm': bankProfileFields,
  '/2010100004.htm': bankProfileFields,
  '/2010100169.htm': bankProfileFields,
  '/331157.htm': (call) => jsonData([bankProfile(call)]),
  '/2010101545.htm': () => success({ items: [CUSTODY_ACCOUNT] }),
  '/2010100213.htm': bankChannels,
  '/2010100226.htm': bankChannels,
  '/3001813008.htm': bankChannels,
  '/332251.htm': fundFlows,
  '/332250.htm': transfers,
} satisfies CompatRoutes;
