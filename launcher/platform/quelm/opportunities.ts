/*
 * Turns demand signals into product briefs and leads them through approval. A post looks up the
 * live signal, copies its figures into a brief and writes the proposal text; a patch then moves
 * the brief along `TRANSITIONS`. An application holds one brief per signal, and `viewOf` attaches
 * the linked products whenever a brief is returned.
 */
import type { Hono } from 'hono';
import type { DemandSignal } from '#quelm/lib/demand.ts';
import type { BriefAction, BriefStatus, OpportunityBrief, OpportunityWorkspace } from '#quelm/lib/opportunities.ts';
import { bodyOf } from '../body.ts';
import { MANAGING_MEMBERS, requireMember } from './access.ts';
import { answer, conflict, readChoice, rowById } from './answers.ts';
import { signalsOf } from './demand.ts';
import { findProduct, ownProduct } from './products.ts';
import type { BriefRow, CardStore } from './store.ts';
import { ownedBy } from './store.ts';

const BOUNDARY = '机会方案只是提议，不会自动修改、上架或宣传任何产品。';

/**
 * The single source for allowed moves. An implementing brief can only go back to 'ready', so it
 * has to be cancelled before it can be reopened or archived, and an archived one can only be
 * reopened.
 */
const TRANSITIONS: Record<BriefAction, { from: BriefStatus[]; to: BriefStatus }> = {
  submit: { from: ['draft'], to: 'in_review' },
  approve: { from: ['in_review'], to: 'ready' },
  start_implementation: { from: ['ready'], to: 'implementing' },
  cancel_implementation: { from: ['implementing'], to: 'ready' },
  reopen: { from: ['in_review', 'ready', 'archived'], to: 'draft' },
  archive: { from: ['draft', 'in_review', 'ready'], to: 'archived' },
};

const ACTIONS = Object.keys(TRANSITIONS) as BriefAction[];

/**
 * The product name decides between two wordings: upgrading that product, or creating a new one
 * when no target was chosen.
 */
function proposalFor({ label, count, share }: DemandSignal, productName?: string): OpportunityBrief['proposal'] {
  return {
    title: productName ? `为“${label}”需求升级 ${productName}` : `为“${label}”需求建立新产品`,
    objective: `${count}个独立用户（${share}%）保存了“${label}”条件，值得用一张有证据的产品回应。`,
    actions: [`确认产品对“${label}”的真实支持范围`, '核对相关费率、限额与主要限制', '补齐公开来源并提交平台审核'],
    productEffect: productName
      ? `只生成升级草稿，${productName} 在审核通过前保持不变。`
      : '只生成产品草稿，不进入公开目录。',
    proofNeeded: ['公开费率表', '能力与覆盖说明', '用户交接入口'],
  };
}

/**
 * Products are looked up at reading time from the stored ids, so a brief shows their present
 * state. An id that finds nothing becomes null.
 */
function viewOf(store: CardStore, brief: BriefRow): OpportunityBrief {
  return {
    ...brief,
    targetProduct: findProduct(store, brief.targetProductId) ?? null,
    implementationProduct: findProduct(store, brief.implementationProductId) ?? null,
  };
}

export function opportunityRoutes(api: Hono, store: CardStore): void {
  api.get('/provider-opportunities', (c) => {
    const { application, role } = requireMember(store, c.req.query('applicationId'));
    const workspace: OpportunityWorkspace = {
      actorRole: role,
      products: ownedBy(store.products, application.id),
      briefs: ownedBy(store.briefs, application.id).map((brief) => viewOf(store, brief)),
      boundary: BOUNDARY,
    };
    return answer(c, workspace);
  });

  api.post('/provider-opportunities', async (c) => {
    const body = await bodyOf(c);
    const { application, user } = requireMember(store, body.applicationId);
    const signalType = readChoice(body.signalType, '信号类型', ['scenario', 'region', 'wallet', 'priority']);
    // The figures come from the store and not from the request, which can name a signal but cannot
    // claim a count for it.
    const signal = signalsOf(store, signalType).find(({ key }) => key === body.signalKey);
    if (!signal) throw conflict('这个信号还没有达到匿名门槛');
    const target = body.targetProductId ? ownProduct(store, application.id, body.targetProductId) : undefined;
    const known = ownedBy(store.briefs, application.id).find(
      (own) => own.signalType === signalType && own.signalKey === signal.key,
    );
    // Posting again rewrites the brief, so it is limited to drafts and archived ones. A brief in
    // review, ready or being implemented keeps the text that people are working from.
    if (known && known.status !== 'draft' && known.status !== 'archived') throw conflict('这个方案已经锁定');

    // A rewrite keeps the id and code, so references to the brief still hold. Everything else
    // starts anew: the status returns to 'draft', the signal figures are captured again, and a
    // target left out this time is cleared.
    const brief: BriefRow = {
      id: known?.id ?? store.nextId('opportunity'),
      opportunityCode: known?.opportunityCode ?? store.nextId('OPP'),
      applicationId: application.id,
      status: 'draft',
      signalType,
      signalKey: signal.key,
      signalLabel: signal.label,
      signalCount: signal.count,
      signalShare: signal.share,
      proposal: proposalFor(signal, target?.name),
      targetProductId: target?.id ?? null,
      implementationProductId: null,
      createdByEmail: user.email,
      evidence: { capturedAt: store.time() },
    };
    // Removes the old row and appends the new one, which also moves a rewritten brief to the end.
    // For a new brief `known` is undefined and the filter removes nothing.
    store.briefs = [...store.briefs.filter((other) => other !== known), brief];
    return answer(c, viewOf(store, brief), { existed: Boolean(known) });
  });

  api.patch('/provider-opportunities/:id', async (c) => {
    const body = await bodyOf(c);
    // Read before the membership check because the action decides which roles may proceed:
    // submitting needs no managing role, the other actions do.
    const action = readChoice(body.action, '方案操作', ACTIONS);
    const { application } = requireMember(
      store,
      body.applicationId,
      action === 'submit' ? undefined : MANAGING_MEMBERS,
    );
    // Searches only the caller's own briefs, so another application's id is reported as not found.
    const brief = rowById(ownedBy(store.briefs, application.id), c.req.param('id'), '没有找到这个产品机会');
    const { from, to } = TRANSITIONS[action];
    // Approving a draft fails here, for example, because 'approve' starts only from 'in_review'.
    if (!from.includes(brief.status)) throw conflict('方案的状态已经变化，请刷新后重试');
    brief.status = to;
    return answer(c, viewOf(store, brief));
  });
}
