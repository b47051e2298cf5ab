/*
 * Shows operators how every provider stands and moves a provider up one stage at a time. An entry
 * joins the integration records, the launch checks and the next step of one application, and the
 * overview's counts are taken from those entries. Advancing works out the next step again from the
 * store, compares it with the stage the operator asked for, and then records the decision, the new
 * status and the audit entry.
 */
import type { Hono } from 'hono';
import type { ApplicationStage } from '#quelm/lib/applications.ts';
import type { PlatformOverview, ProviderControlEntry } from '#quelm/lib/platform-overview.ts';
import { type Body, bodyOf } from '../body.ts';
import { applicationById, DECIDING_OPERATORS, requireOperator } from './access.ts';
import { answer, conflict, readReason } from './answers.ts';
import { recordAudit } from './audit.ts';
import { integrationOf, launchReadinessOf } from './launch-checks.ts';
import { isProductionReady, pilotReadinessOf } from './pilot.ts';
import { type ApplicationRow, type CardStore, ownedBy } from './store.ts';

/**
 * The order is the rule: the next stage is the one after the present stage, so none can be skipped
 * and none leads back.
 */
const LADDER: ApplicationStage[] = ['submitted', 'reviewing', 'sandbox_ready', 'approved'];

/** The earlier stages are an operator's judgement alone; the last needs every check and the provider's own approval. */
function nextStepOf(store: CardStore, application: ApplicationRow) {
  // Past the end of the ladder the lookup gives undefined, turned into null: an approved
  // application has no next step.
  const nextStatus = LADDER[LADDER.indexOf(application.status) + 1] ?? null;
  if (nextStatus !== 'approved') return { nextStatus, canAdvance: nextStatus !== null, nextBlockers: [] };

  const { checklist } = launchReadinessOf(store, application);
  const nextBlockers = checklist.filter(({ passed }) => !passed).map(({ label }) => label);
  // A missing request blocks just as an undecided or refused one does. The label joins those of
  // the failed checks, so the operator sees all that is open at once.
  if (ownedBy(store.productionRequests, application.id)[0]?.status !== 'approved') nextBlockers.push('双人上线审批');
  return { nextStatus, canAdvance: nextBlockers.length === 0, nextBlockers };
}

function healthOf(failedEvents: number, launchScore: number): ProviderControlEntry['healthStatus'] {
  // Tested first, so a single failed event makes a provider critical even at a launch score of
  // 100. Without failures, 100 is ready and 99 still needs action.
  if (failedEvents > 0) return 'critical';
  return launchScore === 100 ? 'ready' : 'action_required';
}

function entryOf(store: CardStore, application: ApplicationRow): ProviderControlEntry {
  const { connection, mappings, credentials, events } = integrationOf(store, application);
  const readiness = launchReadinessOf(store, application);
  const [mapping] = mappings;
  const memberCount = ownedBy(store.members, application.id).length;
  // Every status but processed counts as failed here, so an event in any other state turns the
  // provider critical.
  const failedEvents = events.filter(({ processingStatus }) => processingStatus !== 'processed').length;
  return {
    application,
    healthStatus: healthOf(failedEvents, readiness.launchScore),
    organization: memberCount > 0 ? { name: application.brand } : null,
    memberCount,
    connection,
    mapping: mapping ? { version: mapping.version, mappingCoverage: mapping.mappingCoverage } : null,
    activeKeys: credentials.filter(({ status }) => status === 'active').length,
    failedEvents,
    recentEventCount: events.length,
    ...readiness,
    ...nextStepOf(store, application),
  };
}

function overviewOf(store: CardStore): PlatformOverview {
  const operator = requireOperator(store);
  const providers = store.applications.map((application) => entryOf(store, application)).reverse();
  // Counts over the finished entries, so the figures agree with the list sent beside them.
  const count = (test: (entry: ProviderControlEntry) => boolean) => providers.filter(test).length;
  return {
    operator,
    metrics: {
      total: providers.length,
      reviewing: count(
        ({ application }) => application.status === 'reviewing' || application.status === 'sandbox_ready',
      ),
      connected: count(({ connection }) => connection !== null),
      productionReady: count(isProductionReady),
      needsAttention: count(({ healthStatus }) => healthStatus === 'critical'),
    },
    dataBoundary: { excludes: ['API密钥', '沙盒令牌', '原始Webhook', '交易明细', '客户资料'] },
    pilot: pilotReadinessOf(store, providers),
    providers,
    reviews: store.stageDecisions.toReversed(),
  };
}

/**
 * All checks come before the first write, so a refused request leaves no decision behind and the
 * status as it was.
 */
function advanceProvider(store: CardStore, id: string, body: Body): ApplicationRow {
  const operator = requireOperator(store, DECIDING_OPERATORS);
  const application = applicationById(store, id);
  const note = readReason(body.note);
  const { nextStatus, canAdvance, nextBlockers } = nextStepOf(store, application);
  // The requested stage must be exactly the next one. If two operators both send "reviewing" for a
  // submitted application, the second finds "sandbox_ready" as the next stage and gets a 409
  // instead of advancing it twice.
  if (!nextStatus || body.status !== nextStatus) throw conflict('卡商阶段已经变化，请刷新后重新判断');
  if (!canAdvance) throw conflict(`门槛未满足：${nextBlockers.join('、')}`);

  // Pushed before the status is overwritten, as the stage being left is read from the application.
  store.stageDecisions.push({
    id: store.nextId('review'),
    applicationId: id,
    fromStatus: application.status,
    toStatus: nextStatus,
    note,
    operatorEmail: operator.email,
    createdAt: store.time(),
  });
  application.status = nextStatus;
  recordAudit(store, id, 'platform.application_status_changed', 'provider_application');
  return application;
}

export function controlPlaneRoutes(api: Hono, store: CardStore): void {
  api.get('/platform/overview', (c) => answer(c, overviewOf(store)));
  // The body is awaited before anything is looked up, so the checks and the writes then run
  // without a pause between them.
  api.patch('/platform/providers/:id', async (c) =>
    answer(c, advanceProvider(store, c.req.param('id'), await bodyOf(c))),
  );
}
