/*
 * Holds the shapes of a provider's application, the texts for its choices, and the call that lists
 * applications through the service helpers.
 */
import { get, requestList } from './service.ts';

export type ApplicationStage = 'submitted' | 'reviewing' | 'sandbox_ready' | 'approved';
export type IntegrationMode = 'listing' | 'connect' | 'route';
export type OrganizationRole = 'owner' | 'admin' | 'developer' | 'viewer';

export interface CapabilityPassport {
  brand: string;
  contactEmail: string;
  market: string;
  advantage: string;
  scenario: string;
  integrationMode: IntegrationMode;
  wallets: string[];
}

export interface ProviderApplication extends CapabilityPassport {
  id: string;
  applicationCode: string;
  status: ApplicationStage;
  /** In percent. */
  readiness: number;
}

/**
 * The `Record` type makes a new integration mode fail to compile until it has a label here.
 */
export const integrationModeLabels: Record<IntegrationMode, string> = {
  listing: '快速上架',
  connect: '标准连接',
  route: '实时路由',
};

export const mobileWallets = ['Apple Pay', 'Google Pay', 'Samsung Pay'];

/**
 * An undefined `failure` also takes the default text, which `useCurrentApplication` relies on when
 * its page gives no `listFailure`.
 */
export const listApplications = (failure = '卡商申请读取失败') =>
  requestList<ProviderApplication>(get('provider-applications'), failure);
