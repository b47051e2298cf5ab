import { accessOperations } from './operations/access.ts';
import { assistantOperations } from './operations/assistant.ts';
import { binaryPlanOperations } from './operations/binary-plans.ts';
import { channelOperations } from './operations/channel.ts';
import { ledgerOperations } from './operations/ledgers.ts';
import { merchantOperations } from './operations/merchant.ts';
import { modelPolicyOperations } from './operations/model-policy.ts';
import { networkOperations } from './operations/network.ts';
import { projectOperations } from './operations/projects.ts';
import { rolloutOperations } from './operations/rollout.ts';
import { runtimeConfig } from './runtime-config.ts';
import { sessionAccessors } from './session.ts';

/** Every operation of the business server. Each call is one request; lists come oldest first. */
export const api = {
  ...sessionAccessors,
  runtimeConfig,
  ...projectOperations,
  ...accessOperations,
  ...assistantOperations,
  ...binaryPlanOperations,
  ...modelPolicyOperations,
  ...rolloutOperations,
  ...channelOperations,
  ...merchantOperations,
  ...networkOperations,
  ...ledgerOperations,
};
