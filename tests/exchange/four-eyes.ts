/*
 * Puts a high-risk admin command through its whole course with two keys, as the one who requests
 * it may not be the one who approves it.
 */
import type { AppDriver } from '#launcher/testing/driver.ts';
import { testKeys } from '#launcher/testing/launch.ts';

function command(app: AppDriver, key: string, path: string) {
  const headers = { 'X-Admin-Key': key, 'Content-Type': 'application/json' };
  return JSON.parse(app.request(`/api/apps/exchange/admin/${path}`, { method: 'POST', headers, body: '{}' }).body);
}

/** Has the operator request a high-risk command, and the reviewer approve and execute it. */
export function underFourEyes(app: AppDriver, path: string) {
  const { IXU_OPERATOR_KEY, IXU_REVIEWER_KEY } = testKeys();
  // The number in this answer ties the approval and the execution to the request.
  const { request_no } = command(app, IXU_OPERATOR_KEY, path);
  command(app, IXU_REVIEWER_KEY, `approvals/${request_no}/approve`);
  return command(app, IXU_REVIEWER_KEY, `approvals/${request_no}/execute`);
}
