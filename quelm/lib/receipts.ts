import type { ProofPassportEntry } from './catalog.ts';
import { navigate } from './navigation.ts';
import { post, requestDestination } from './service.ts';

/** A short-lived record of one confirmed choice, with the proofs that it rested on. */
export interface SelectionReceipt {
  id: string;
  referenceCode: string;
  status: 'prepared' | 'handed_off';
  destinationHost: string;
  selectionReason: string;
  proofPassport: ProofPassportEntry[];
  product: { providerName: string; productName: string; settlementCurrency: string; network: string };
  createdAt: string;
  expiresAt: string;
  handedOffAt?: string;
}

export function receiptState(receipt: SelectionReceipt) {
  if (receipt.status === 'handed_off') return { key: 'handed-off', label: '已进入卡商' } as const;
  if (Date.parse(receipt.expiresAt) <= Date.now()) return { key: 'expired', label: '已过期' } as const;
  return { key: 'prepared', label: '等待你继续' } as const;
}

/** Has the service check the evidence once more, then leaves for the provider's page. */
export async function handOff(receiptId: string): Promise<void> {
  navigate(await requestDestination(post(`selection-receipts/${receiptId}/handoff`), '安全交接暂不可用'));
}
