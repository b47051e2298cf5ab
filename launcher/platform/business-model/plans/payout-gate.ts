import { ratioBps } from '../frame/figures.ts';

/** The verdict of a sandbox of a binary plan or a policy. */
export function payoutGate(earningsMinor: number, basisMinor: number, maximumPayoutBps: number) {
  const payoutBps = ratioBps(earningsMinor, basisMinor);
  const warnings: string[] = [];
  if (basisMinor <= 0) warnings.push('该周期没有有效订单，拨出率基数为 0');
  if (payoutBps > maximumPayoutBps) warnings.push('实际拨出率超过制度门槛');
  return { passed: warnings.length === 0, payoutBps, maximumPayoutBps, warnings };
}
