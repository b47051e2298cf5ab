/*
 * Holds the Chinese display labels for scenario, region, priority and evidence codes, and the
 * lists of accepted codes.
 */
import type { EvidenceType } from '#quelm/lib/evidence.ts';

type Labels = Record<string, string>;

export const SCENARIO_LABELS: Labels = { travel: '旅行消费', subscription: '数字订阅', shopping: '跨境购物' };
export const REGION_LABELS: Labels = {
  JP: '日本',
  SG: '新加坡',
  TH: '泰国',
  HK: '香港',
  US: '美国',
  GB: '英国',
  EU: '欧洲',
};
export const PRIORITY_LABELS: Labels = {
  fees: '费用优先',
  control: '控制优先',
  protection: '售后优先',
  balanced: '综合均衡',
};

export const EVIDENCE_LABELS: Record<EvidenceType, string> = {
  fees: '费率与限额',
  capability: '产品能力',
  handoff: '用户交接',
};

/**
 * Derived from the labels, so a scenario added there is listed here too.
 */
export const SCENARIOS = Object.keys(SCENARIO_LABELS);
export const WALLETS = ['Apple Pay', 'Google Pay', 'Samsung Pay'];
export const EVIDENCE_TYPES: EvidenceType[] = ['fees', 'capability', 'handoff'];

/**
 * An unknown key is shown as it is: JP gives 日本, but FR gives FR.
 */
export const labelIn = (labels: Labels, key: string) => labels[key] ?? key;
