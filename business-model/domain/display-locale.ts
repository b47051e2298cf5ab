/*
 * Chooses between Chinese and English for the business screens and applies the choice.
 * `resolveBusinessLocale` reads the address first and the browser's storage second, and is the
 * default argument of most functions here, so it runs anew on each call that names no locale.
 * Texts then take one of two paths: `localText` picks freely between two wordings of a screen's
 * own text, while `exact` translates stored data only as long as it still equals the seed text.
 */
import { type AccessUser, roleLabel } from './access-control.ts';
import type { ModelType, Project } from './project.ts';
import { entryOf } from './tables.ts';

type Locale = 'en' | 'zh-CN';
/**
 * Chinese must come first: `exact` compares with index 0 and returns index 1.
 */
export type TextPair = readonly [chinese: string, english: string];

/**
 * English only, since the Chinese wording reaches `displayRole` from `roleLabel`. The demo users
 * below borrow their English names from here, so rewording a role renames its demo user too.
 */
const roles = {
  TENANT_ADMIN: 'Tenant administrator',
  GOVERNANCE_OPERATOR: 'Plan operator',
  COVERAGE_REVIEWER: 'Operator acceptance reviewer',
  FINANCE_REVIEWER: 'Finance approver',
  COMPLIANCE_REVIEWER: 'Compliance approver',
  RECONCILIATION_REVIEWER: 'Shadow reconciliation reviewer',
  ROLLOUT_AUTHORIZER: 'Rollout authorizer',
  RISK_CONTROLLER: 'Risk controller',
  ROLLOUT_OPERATOR: 'Rollout operator',
  PAYOUT_REVIEWER: 'Payout reviewer',
  WALLET_POSTER: 'Wallet posting operator',
  AUDITOR: 'Security auditor',
  CHANNEL_OPERATOR: 'Channel operator',
  CHANNEL_REVIEWER: 'Channel reviewer',
  CHANNEL_FINANCE: 'Channel finance operator',
  MERCHANT_OPERATOR: 'Merchant operator',
  MERCHANT_RISK: 'Merchant risk reviewer',
  MERCHANT_FINANCE: 'Merchant finance operator',
  FINANCE_RECONCILIATION: 'Finance reconciliation reviewer',
};

/**
 * Keyed by user id, with the seeded display name in the first half. Once a demo user has been
 * renamed, the new name no longer matches and is shown as it is.
 */
const demoUsers: Record<string, TextPair> = {
  user_demo_admin: ['租户管理员', roles.TENANT_ADMIN],
  user_demo_governance: ['制度运营', roles.GOVERNANCE_OPERATOR],
  user_demo_coverage: ['算子验收员', roles.COVERAGE_REVIEWER],
  user_demo_finance: ['财务审批员', roles.FINANCE_REVIEWER],
  user_demo_compliance: ['合规审批员', roles.COMPLIANCE_REVIEWER],
  user_demo_reconciliation: ['影子对账员', roles.RECONCILIATION_REVIEWER],
  user_demo_authorizer: ['放量授权员', roles.ROLLOUT_AUTHORIZER],
  user_demo_risk: ['风险控制员', roles.RISK_CONTROLLER],
  user_demo_operator: ['灰度执行员', roles.ROLLOUT_OPERATOR],
  user_demo_payout: ['放款复核员', roles.PAYOUT_REVIEWER],
  user_demo_wallet: ['钱包发布员', roles.WALLET_POSTER],
  user_demo_auditor: ['安全审计员', roles.AUDITOR],
  user_demo_channel_operator: ['渠道运营员', roles.CHANNEL_OPERATOR],
  user_demo_channel_reviewer: ['渠道审核员', roles.CHANNEL_REVIEWER],
  user_demo_channel_finance: ['渠道财务员', roles.CHANNEL_FINANCE],
  user_demo_merchant_operator: ['商户运营员', roles.MERCHANT_OPERATOR],
  user_demo_merchant_risk: ['商户风控员', roles.MERCHANT_RISK],
  user_demo_merchant_finance: ['商户财务员', roles.MERCHANT_FINANCE],
  user_demo_finance_reconciliation: ['财务对账员', roles.FINANCE_RECONCILIATION],
};

const templateNames: Record<ModelType, TextPair> = {
  experience_partner: ['体验零售', 'Experience retail'],
  health_community: ['健康社群', 'Health community'],
  binary_network: ['二叉网络', 'Binary network'],
  channel_project: ['渠道项目', 'Channel projects'],
  merchant_points: ['商户积分', 'Merchant rewards'],
};

/**
 * Doubles as identity and wording: id, tenant and slug tell whether a project is the seed, and the
 * two pairs hold its texts. `as const` keeps the pairs as tuples; as plain string arrays they
 * would not fit `TextPair`.
 */
export const demoProject = {
  id: 'project_demo',
  tenantId: 'tenant_demo',
  slug: 'sea-channel',
  name: ['东南亚渠道业务', 'Southeast Asia channel business'],
  description: [
    '用于演示体验、顾问、门店、推荐关系和合格部门的配置化业务项目。',
    'A configurable demo business covering retail experiences, advisors, stores, referrals, and qualified departments.',
  ],
} as const;

/**
 * Accepts these two spellings only, so 'zh-TW' or 'ZH' doesn't count as Chinese, and neither does
 * null.
 */
const isChinese = (language: string | null) => language === 'zh-CN' || language === 'zh';

function storedLocale(): string | null {
  // Reading `localStorage` can throw, for instance where the browser blocks storage or where no
  // such global exists. The locale then falls back as if nothing were stored.
  try {
    return localStorage.getItem('ixu:locale');
  } catch {
    return null;
  }
}

export function resolveBusinessLocale(): Locale {
  // The optional chaining covers environments without `location`, where the query counts as empty.
  const language = new URLSearchParams(globalThis.location?.search ?? '').get('lang');
  // Has to come before the storage check: with `?lang=en` and a stored 'zh-CN', the last line
  // alone would answer Chinese.
  if (language === 'en') return 'en';
  return isChinese(language) || isChinese(storedLocale()) ? 'zh-CN' : 'en';
}

/** Translates only a text that still is the known seed text: what a user typed is never touched. */
export function exact(text: string, pair: TextPair | undefined, locale = resolveBusinessLocale()): string {
  // '渠道项目' with its pair gives 'Channel projects' in English; a changed text, a missing pair or
  // the Chinese locale gives back `text`.
  return locale === 'en' && pair && text === pair[0] ? pair[1] : text;
}

/** A screen's own text in the display locale. */
export function localText(chinese: string, english: string, locale = resolveBusinessLocale()): string {
  return locale === 'en' ? english : chinese;
}

/**
 * A code without an English name shows the fallback in both locales.
 */
function displayRole(code: string, fallback: string, locale = resolveBusinessLocale()): string {
  return localText(fallback, entryOf(roles, code) ?? fallback, locale);
}

/** `roleLabel` in the display locale. */
export function roleLabel2(code: string): string {
  return displayRole(code, roleLabel(code));
}

export function displayUser(user: Pick<AccessUser, 'id' | 'displayName'>, locale = resolveBusinessLocale()): string {
  return exact(user.displayName, entryOf(demoUsers, user.id), locale);
}

export function displayProject(
  project: Pick<Project, 'id' | 'tenantId' | 'slug' | 'name' | 'description'>,
  locale = resolveBusinessLocale(),
): { name: string; description: string } {
  // All three must match, so another project that happens to bear the seed's name isn't
  // translated.
  const isSeed =
    project.id === demoProject.id && project.tenantId === demoProject.tenantId && project.slug === demoProject.slug;
  // Without a seed both pairs are undefined, and `exact` then returns the project's own texts.
  const seed = isSeed ? demoProject : undefined;
  return {
    name: exact(project.name, seed?.name, locale),
    description: exact(project.description, seed?.description, locale),
  };
}

/**
 * An unknown model type finds no pair, so its short name is shown unchanged.
 */
export function displayTemplate(modelType: string, shortName: string, locale = resolveBusinessLocale()): string {
  return exact(shortName, entryOf(templateNames, modelType), locale);
}
