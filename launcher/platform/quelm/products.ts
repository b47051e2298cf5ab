/*
 * Turns a provider's form into a draft card product and later hands that draft in for review. A
 * body is read into a contract, addProduct wraps it in a new row, and implement links the row to
 * the brief it answers, if there is one. The routes check membership and input before they touch
 * the store, so a refused request leaves no half-made product. Rows are changed in place, so the
 * answer shows the stored object.
 */
import type { Hono } from 'hono';
import type { ProductContract } from '#quelm/lib/products.ts';
import { type Body, bodyOf } from '../body.ts';
import { requireMember, WRITING_MEMBERS } from './access.ts';
import {
  answer,
  conflict,
  found,
  invalid,
  readChoice,
  readList,
  readPublicAddress,
  readText,
  readWhole,
  rowById,
} from './answers.ts';
import { recordAudit } from './audit.ts';
import type { BriefRow, CardStore, ProductRow } from './store.ts';
import { ownedBy } from './store.ts';
import { SCENARIOS, WALLETS } from './vocabulary.ts';

export type Contract = ProductContract & { handoffUrl: string };

function readChoices(value: unknown, label: string, choices: readonly string[], fewest: number): string[] {
  return readList(value, label, (item) => readChoice(item, label, choices), fewest);
}

/**
 * Builds the contract field by field, so properties of the body that are not named here do not
 * reach the product row. The first reader that throws ends the request before addProduct has used
 * up a number.
 */
function readProductContract(body: Body): Contract {
  const handoff = readPublicAddress(body.handoffUrl, '用户交接地址');
  // The handoff of a receipt appends its own question mark and parameters to this address. A query
  // already present would give two question marks, and a hash would swallow what is appended.
  if (handoff.search || handoff.hash) throw invalid('用户交接地址不能包含查询参数');
  return {
    name: readText(body.name, '卡产品名称', 2, 80),
    network: readChoice(body.network, '卡组织', ['Visa', 'Mastercard', 'UnionPay']),
    cardType: readChoice(body.cardType, '卡形态', ['virtual', 'physical', 'hybrid']),
    settlementCurrency: readChoice(body.settlementCurrency, '结算币种', ['USD', 'EUR', 'GBP', 'HKD', 'SGD', 'JPY']),
    supportedRegions: readList(body.supportedRegions, '支持地区', (code) => readText(code, '地区代码', 2, 2), 1),
    fundingAssets: readChoices(body.fundingAssets, '入金资产', ['USDT', 'USDC', 'BTC', 'ETH', 'USD'], 1),
    wallets: readChoices(body.wallets, '移动钱包', WALLETS, 0),
    scenarios: readChoices(body.scenarios, '消费场景', SCENARIOS, 1),
    primaryAdvantage: readText(body.primaryAdvantage, '核心优势', 10, 180),
    limitation: readText(body.limitation, '主要限制', 10, 180),
    issueFeeMinor: readWhole(body.issueFeeMinor, '开卡费'),
    monthlyFeeMinor: readWhole(body.monthlyFeeMinor, '月费'),
    fxMarkupBps: readWhole(body.fxMarkupBps, '汇率加价'),
    transactionFeeBps: readWhole(body.transactionFeeBps, '交易手续费'),
    atmFeeMinor: readWhole(body.atmFeeMinor, 'ATM固定费'),
    monthlySpendLimitMinor: readWhole(body.monthlySpendLimitMinor, '月消费限额', 10_000),
    handoffUrl: handoff.href,
  };
}

export const findProduct = (store: CardStore, id: unknown) => store.products.find((product) => product.id === id);

export const productById = (store: CardStore, id: unknown) => found(findProduct(store, id), '没有找到这张卡产品');

export function ownProduct(store: CardStore, applicationId: string, id: unknown): ProductRow {
  return rowById(ownedBy(store.products, applicationId), id, '这张卡产品不属于当前卡商组织');
}

/**
 * Both the route and the demo seed create products here. The contract is spread first, so the id,
 * owner and draft status set below win over properties of the same name. The id and the public
 * product code come from separate counters, one for each prefix. A new row starts as revision 1 of
 * nothing, and implement may change that afterwards.
 */
export function addProduct(store: CardStore, applicationId: string, contract: Contract): ProductRow {
  const product: ProductRow = {
    ...contract,
    id: store.nextId('product'),
    productCode: store.nextId('CARD'),
    applicationId,
    status: 'draft',
    supersedesProductId: null,
    revisionNumber: 1,
    revisionReason: null,
  };
  store.products.push(product);
  return product;
}

/**
 * A brief that does not exist, belongs to another application or has a different status gives the
 * same conflict, because the optional chaining turns a missing brief into an undefined status.
 */
function briefInImplementation(store: CardStore, applicationId: string, id: unknown): BriefRow {
  const brief = store.briefs.find((own) => own.id === id && own.applicationId === applicationId);
  if (brief?.status !== 'implementing') throw conflict('这个产品机会不在实施中');
  return brief;
}

/** The draft of a brief whose target has been online becomes that product's next version. */
function implement(store: CardStore, brief: BriefRow, draft: ProductRow): void {
  brief.status = 'implemented';
  brief.implementationProductId = draft.id;
  const target = findProduct(store, brief.targetProductId);
  // A missing target, or one that is neither published nor paused, leaves the draft as a first
  // version. Otherwise a target at revision 2 makes the draft revision 3. The target's own row
  // stays as it is, so it keeps its status while the draft waits.
  if (target?.status !== 'published' && target?.status !== 'paused') return;
  draft.supersedesProductId = target.id;
  draft.revisionNumber = target.revisionNumber + 1;
  draft.revisionReason = brief.proposal.title;
}

export function productRoutes(api: Hono, store: CardStore): void {
  api.get('/provider-products', (c) => {
    const { application } = requireMember(store, c.req.query('applicationId'));
    return answer(c, ownedBy(store.products, application.id));
  });

  api.post('/provider-products', async (c) => {
    const body = await bodyOf(c);
    const { application } = requireMember(store, body.applicationId, WRITING_MEMBERS);
    if (body.factsConfirmed !== true) throw invalid('请先确认产品事实来自真实资料');
    // The brief is looked up before the product is added; the other way round, a conflict here
    // would leave a stray draft behind. An absent or empty opportunityId means an ordinary product
    // with no brief.
    const brief = body.opportunityId ? briefInImplementation(store, application.id, body.opportunityId) : undefined;
    const draft = addProduct(store, application.id, readProductContract(body));
    if (brief) implement(store, brief, draft);
    recordAudit(store, application.id, 'card_product.created', 'card_product');
    return answer(c, draft);
  });

  api.patch('/provider-products/:id', async (c) => {
    const product = productById(store, c.req.param('id'));
    // The application comes from the stored product and not from the body, so the membership check
    // applies to the real owner.
    requireMember(store, product.applicationId, WRITING_MEMBERS);
    readChoice((await bodyOf(c)).action, '产品操作', ['submit']);
    // This test comes after the body has been awaited and runs straight on to the assignment. If
    // the same draft is submitted twice at once, the second request finds it submitted and gets
    // the conflict.
    if (product.status !== 'draft') throw conflict('只有草稿可以提交审核');
    product.status = 'submitted';
    recordAudit(store, product.applicationId, 'card_product.submitted', 'card_product');
    return answer(c, product);
  });
}
