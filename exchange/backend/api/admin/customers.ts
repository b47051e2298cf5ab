/*
 * Maps administrator requests about accounts, fund movements, customer profiles, addresses and
 * messages to calls on `service`. A table entry joins a permission, an optional audit action with
 * its target, and a handler that picks values from the path, query or body and returns what the
 * service answers. Plain lookups go through `read`, changes through `audited`, and the two CSV
 * exports through `csvExport`, which audits them as well. No state is kept here between requests.
 */
import {
  type AdminCall,
  type AdminRoutes,
  audited,
  csvExport,
  firstInBody,
  inBody,
  inPath,
  read,
} from './route-kinds.ts';

/**
 * Shared by the fund flow list and its CSV export, so both accept the same filters; the list adds
 * `limit` and `offset` through `paged`, the export does not. `as const` keeps the names literal,
 * which gives `Input<Name>` its exact keys.
 */
const FLOW_FILTERS = ['fundAccount', 'startDate', 'endDate', 'transCode', 'query'] as const;
const TRANSFER_FILTERS = ['fundAccount', 'direction', 'status', 'startDate', 'endDate', 'query'] as const;

function transferFunds({ service, fields, headerKey }: AdminCall) {
  const transfer = fields('fundAccount', 'direction', 'amount', 'remark');
  // The terminal is fixed here and the key comes from the header alone. Neither is among the names
  // picked above, so a value sent for them in the body does not reach the service. Without the
  // header the key is undefined.
  return service.transferFunds({ ...transfer, terminal: 'ADMIN', idempotencyKey: headerKey });
}

function publishMessage({ service, fields, actor, headerKey }: AdminCall) {
  const message = fields('type', 'fundAccount', 'subject', 'text', 'referenceNo');
  return service.publishMessage({ ...message, publishedBy: actor, idempotencyKey: headerKey });
}

function setTradingStatus({ service, fields, param, actor }: AdminCall) {
  const fundAccount = param('fundAccount');
  // The account is taken from the path, as `inPath` does for the audit event, so a different
  // `fundAccount` in the body cannot make the record and the changed account disagree.
  return service.setAccountTradingStatus({ fundAccount, ...fields('status', 'reason'), updatedBy: actor });
}

/** Accounts with their funds, profiles, addresses and messages. */
export const customerRoutes = {
  'POST /api/admin/accounts/:fundAccount/trading-status': audited(
    'CONFIG',
    'ACCOUNT_TRADING_STATUS_UPDATE',
    inPath('fundAccount'),
    setTradingStatus,
  ),

  'GET /api/admin/ledger': read(({ service, paged }) => service.listAssetLedger(paged('fundAccount', 'referenceNo'))),
  'GET /api/admin/fund-flows': read(({ service, paged }) => service.listFundFlows(paged(...FLOW_FILTERS))),
  'GET /api/admin/fund-flows.csv': csvExport('FUND_FLOW_EXPORT', 'fund-flows', ({ service, query }) =>
    service.fundFlowsCsv(query(...FLOW_FILTERS)),
  ),
  'GET /api/admin/fund-transfers': read(({ service, paged }) => service.listFundTransfers(paged(...TRANSFER_FILTERS))),
  'GET /api/admin/fund-transfers.csv': csvExport('FUND_TRANSFER_EXPORT', 'fund-transfers', ({ service, query }) =>
    service.fundTransfersCsv(query(...TRANSFER_FILTERS)),
  ),
  'POST /api/admin/fund-transfers': audited('TRADE', 'FUND_TRANSFER_CREATE', inBody('fundAccount'), transferFunds),

  'GET /api/admin/customers': read(({ service, paged }) => service.listCustomerProfiles(paged('query', 'status'))),
  'POST /api/admin/customers/:fundAccount': audited(
    'CONFIG',
    'CUSTOMER_PROFILE_UPDATE',
    inPath('fundAccount'),
    ({ service, body, param }) => service.upsertCustomerProfile({ ...body, fundAccount: param('fundAccount') }),
  ),

  'GET /api/admin/regions': read(({ service }) => service.regions()),
  'GET /api/admin/customer-addresses': read(({ service, paged }) =>
    service.listDeliveryAddresses(paged('fundAccount', 'query')),
  ),
  'POST /api/admin/customer-addresses': audited(
    'CONFIG',
    'CUSTOMER_ADDRESS_CREATE',
    inBody('fundAccount'),
    ({ service, body }) => service.addDeliveryAddress(body),
  ),
  'POST /api/admin/customer-addresses/:id': audited(
    'CONFIG',
    'CUSTOMER_ADDRESS_UPDATE',
    inPath('id'),
    ({ service, param, body }) => service.updateDeliveryAddress(param('id'), body),
  ),
  'DELETE /api/admin/customer-addresses/:id': audited(
    'CONFIG',
    'CUSTOMER_ADDRESS_DELETE',
    inPath('id'),
    ({ service, param }) => service.deleteDeliveryAddress(param('id')),
  ),

  'GET /api/admin/messages': read(({ service, paged }) =>
    service.listAdminMessages(paged('type', 'fundAccount', 'unread', 'query')),
  ),
  'POST /api/admin/messages': audited(
    'CONFIG',
    'MESSAGE_PUBLISH',
    firstInBody(['fundAccount', 'type']),
    publishMessage,
  ),
} satisfies AdminRoutes;
