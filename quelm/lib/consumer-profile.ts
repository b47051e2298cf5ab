import { initialOf } from './format.ts';
import { navigate } from './navigation.ts';
import { ask, dataOf, get, readAnswer, type ServiceRequest, send } from './service.ts';

export interface Person {
  displayName: string;
  email: string;
}

export interface ConsumerProfile extends Person {
  registeredAt: string;
}

export interface ConsumerProfileState {
  identity?: Person;
  profile?: ConsumerProfile | null;
  /** The consent versions that the service requires now. */
  registration: { termsVersion: string; privacyVersion: string };
}

/** Exact counts of what the service stores for a consumer. */
export interface DataInventory {
  account: boolean;
  tasks: number;
  receipts: number;
  rawInputs: number;
  passwords: number;
  kycFiles: number;
  cardNumbers: number;
  walletBalances: number;
}

export const avatarInitial = ({ displayName, email }: Partial<Person>) =>
  initialOf(displayName?.trim() || email?.trim());

/** Null when nobody is signed in. */
export async function loadConsumerProfile(): Promise<ConsumerProfileState | null> {
  const request = get('consumer-profile');
  const response = await send(request);
  if (response.status === 401) return null;
  return dataOf(await readAnswer<ConsumerProfileState>(request, response), '账户状态暂不可用');
}

/** A call that needs an account. Someone without one is sent to register, and the call gives null. */
export async function requestAsRegistered<Data>(
  request: ServiceRequest,
  returnTo: 'mission' | 'selection',
  fallback: string,
): Promise<Data | null> {
  const answer = await ask<Data>(request);
  if (answer.error?.code !== 'REGISTRATION_REQUIRED') return dataOf(answer, fallback);
  navigate(answer.error.startUrl || `/quelm/start?returnTo=${returnTo}`);
  return null;
}
