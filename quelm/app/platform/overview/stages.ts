import type { ApplicationStage } from '../../../lib/applications.ts';

/** The stages of a provider, in the order in which it climbs them. */
export const stageLadder: readonly { stage: ApplicationStage; label: string; short: string }[] = [
  { stage: 'submitted', label: '待受理', short: '提交' },
  { stage: 'reviewing', label: '审核中', short: '审核' },
  { stage: 'sandbox_ready', label: '沙盒就绪', short: '沙盒' },
  { stage: 'approved', label: '正式通过', short: '通过' },
];

export const stageLabelOf = (code: string) => stageLadder.find(({ stage }) => stage === code)?.label ?? code;
