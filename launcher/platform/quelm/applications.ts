/*
 * Takes in provider applications, lists them for the people who belong to them, and scores how
 * ready each one is for its integration mode. A posted passport is read in full before the store
 * is touched, then either updates an application that the caller owns or adds a new one. The
 * adapter run is worked out from the stored application on request, and only its audit entry is
 * kept.
 */
import type { Hono } from 'hono';
import type { CapabilityPassport, IntegrationMode } from '#quelm/lib/applications.ts';
import { type Body, bodyOf } from '../body.ts';
import { requireMember, requireUser, roleIn } from './access.ts';
import { answer, readChoice, readEmail, readList, readText } from './answers.ts';
import { recordAudit } from './audit.ts';
import type { ApplicationRow, CardStore } from './store.ts';
import { SCENARIOS, WALLETS } from './vocabulary.ts';

const MODES: IntegrationMode[] = ['listing', 'connect', 'route'];

/** Each interface of the contract, with the integration modes that need it. */
const INTERFACES = [
  { key: 'card_status', label: '卡状态接口', detail: '开卡、冻结与销卡状态的样例', modes: ['connect', 'route'] },
  { key: 'transactions', label: '交易事件', detail: '授权、清算与退款的 Webhook 样例', modes: ['connect', 'route'] },
  { key: 'routing', label: '实时询价与授权', detail: '询价、授权与撤销接口的测试账号', modes: ['route'] },
];

function readPassport(body: Body): CapabilityPassport {
  return {
    brand: readText(body.brand, '卡产品名称', 2, 80),
    contactEmail: readEmail(body.contactEmail),
    market: readText(body.market, '最优势市场', 2, 80),
    advantage: readText(body.advantage, '核心优势', 10, 240),
    scenario: readChoice(body.scenario, '场景', SCENARIOS),
    integrationMode: readChoice(body.integrationMode, '接入方式', MODES),
    wallets: readList(body.wallets, '移动钱包', (wallet) => readChoice(wallet, '移动钱包', WALLETS)),
  };
}

/**
 * Wallets are the one optional part of a passport, so an empty list costs the missing 20 points.
 */
const readinessOf = (passport: CapabilityPassport) => (passport.wallets.length > 0 ? 100 : 80);

/** The platform has reviewed it, at least as far as the sandbox. */
export const isReviewed = ({ status }: ApplicationRow) => status === 'sandbox_ready' || status === 'approved';

/**
 * Appends to the end of the list, which the listing relies on to show the newest first. It writes
 * no audit entry; the route does that for a caller.
 */
export function addApplication(store: CardStore, userId: string, passport: CapabilityPassport): ApplicationRow {
  const application: ApplicationRow = {
    ...passport,
    id: store.nextId('application'),
    applicationCode: store.nextId('PAMU'),
    status: 'submitted',
    readiness: readinessOf(passport),
    createdByUserId: userId,
    createdAt: store.time(),
  };
  store.applications.push(application);
  return application;
}

function adapterRun({ integrationMode }: ApplicationRow) {
  // The first two checks always pass, since an application cannot be saved by the route without
  // those fields. The interface checks depend on the mode alone.
  const checks = [
    { key: 'passport', label: '产品资料', detail: '名称、市场与核心优势可以直接映射', status: 'passed' },
    { key: 'contact', label: '商务联系人', detail: '审核结果可以送达', status: 'passed' },
    ...INTERFACES.map(({ modes, ...check }) => ({
      ...check,
      status: modes.includes(integrationMode) ? 'needs_input' : 'not_required',
    })),
  ];
  // Checks that are not required still count in the total of five: listing leaves none open and
  // scores 100, connect leaves two and scores 60, route leaves three and scores 40.
  const open = checks.filter(({ status }) => status === 'needs_input').length;
  return { score: Math.round(100 * (1 - open / checks.length)), status: open ? 'needs_input' : 'ready', checks };
}

export function applicationRoutes(api: Hono, store: CardStore): void {
  api.get('/provider-applications', (c) => {
    const user = requireUser(store);
    // The filter makes a new array, so reversing it does not reorder the store.
    return answer(c, store.applications.filter((application) => roleIn(store, application, user)).reverse());
  });

  // Saving a passport again under the same name updates it.
  api.post('/provider-applications', async (c) => {
    const user = requireUser(store);
    const passport = readPassport(await bodyOf(c));
    // The caller must be the owner of the namesake. An admin or developer who posts the same brand
    // gets a separate application instead of changing the existing one.
    const known = store.applications.find(
      (own) => own.brand === passport.brand && roleIn(store, own, user) === 'owner',
    );
    // Changes the stored row in place and keeps its id, code and status. Readiness has to be
    // worked out again because the wallets may have changed.
    if (known) return answer(c, Object.assign(known, passport, { readiness: readinessOf(passport) }));
    const application = addApplication(store, user.id, passport);
    recordAudit(store, application.id, 'application.created', 'provider_application');
    return answer(c, application);
  });

  api.post('/adapter-runs', async (c) => {
    const { application } = requireMember(store, (await bodyOf(c)).applicationId);
    recordAudit(store, application.id, 'adapter.readiness_checked', 'adapter_run');
    return answer(c, adapterRun(application));
  });
}
