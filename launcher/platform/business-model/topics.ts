import { access } from './access/routes.ts';
import { assistant } from './assistant.ts';
import { binaryPlans } from './binary/routes.ts';
import { channel } from './channel/routes.ts';
import { finance } from './finance/routes.ts';
import type { Topic } from './frame/routes.ts';
import { ledgers } from './ledgers/routes.ts';
import { merchant } from './merchant/routes.ts';
import { network } from './network/routes.ts';
import { modelPolicies } from './policies/routes.ts';
import { projects } from './projects/routes.ts';
import { rollouts } from './rollouts/routes.ts';

/** Topics seed the demo projects in this order. */
export const TOPICS: Topic[] = [
  access,
  projects,
  assistant,
  network,
  ledgers,
  channel,
  merchant,
  finance,
  binaryPlans,
  modelPolicies,
  rollouts,
];
