/*
 * Exercises the approval workflow through the test office's service, from filing through decision
 * to execution. Most cases start from fileRequest, which files one request and returns shortcuts
 * for approving and beginning it. Refusals are checked by error code, and two cases also look at
 * or change the table directly.
 */
import { describe, expect, it } from 'vitest';
import { DomainError } from '../../domain/errors.ts';
import { passMinutes } from '../../testing/clock.ts';
import { codeOf, createTestOffice } from '../testing/office-fixture.ts';

/**
 * A valid request that the cases vary. The action is in lower case on purpose of the first test,
 * which expects POSITION_SET back and the target A/B built from the two payload fields.
 */
const REQUEST = { action: 'position_set', payload: { fundAccount: 'A', stockCode: 'B' }, requestedBy: 'olga' };

/**
 * Leaves the request pending. approve defaults to a reviewer other than the requester, and begin
 * runs as the requester, who may execute once someone else has approved.
 */
function fileRequest() {
  const office = createTestOffice();
  const { service } = office;
  const requestNo = service.requestAdminApproval({ ...REQUEST, requestKey: 'k' }).request_no;
  const approve = (reviewedBy = 'rita') => service.decideAdminApproval({ requestNo, reviewedBy, approved: true });
  const begin = () => service.beginAdminApprovalExecution({ requestNo, executedBy: 'olga' });
  return { ...office, requestNo, approve, begin };
}

describe('a four-eyes request', () => {
  // Walks the states in order and tries a wrong step at each stage: beginning before approval,
  // approving one's own request, deciding twice, completing before beginning and beginning twice.
  it('needs a second administrator and then runs once', () => {
    const { service, requestNo, approve, begin } = fileRequest();
    const complete = () => service.completeAdminApprovalExecution({ requestNo, success: true });
    expect(codeOf(begin)).toBe('APPROVAL_NOT_EXECUTABLE');
    // The padded name shows that spaces around it do not make the requester a second person.
    expect(codeOf(() => approve(' olga '))).toBe('FOUR_EYES_REQUIRED');
    expect(codeOf(() => approve(''))).toBe('MISSING_REVIEWER');
    expect(approve()).toMatchObject({ action: 'POSITION_SET', target: 'A/B', status: 'APPROVED', reviewed_by: 'rita' });
    expect(codeOf(approve)).toBe('APPROVAL_ALREADY_DECIDED');
    expect(codeOf(complete)).toBe('APPROVAL_NOT_EXECUTING');
    expect(begin()).toMatchObject({ status: 'EXECUTING', payload: REQUEST.payload });
    expect(codeOf(begin)).toBe('APPROVAL_NOT_EXECUTABLE');
    expect(complete()).toMatchObject({ status: 'EXECUTED', error_code: null });
  });

  it('is rejected unless the decision says otherwise', () => {
    const { service, requestNo } = fileRequest();
    // No approved field is sent, so a missing decision counts as a refusal.
    expect(service.decideAdminApproval({ requestNo, reviewedBy: 'rita' }).status).toBe('REJECTED');
    expect(service.listAdminApprovals({ status: 'pending' })).toEqual([]);
  });

  // A DomainError keeps its own code and message, while a missing error gets the general ones.
  it.each([
    [new DomainError('BUSY', '稍后再试'), 'BUSY', '稍后再试'],
    [null, 'EXECUTION_FAILED', '复核操作执行失败'],
  ])('keeps the failure of its command (%s)', (error, error_code, error_message) => {
    const { service, requestNo, approve, begin } = fileRequest();
    approve();
    begin();
    const failed = service.completeAdminApprovalExecution({ requestNo, success: false, error });
    expect(failed).toMatchObject({ status: 'FAILED', error_code, error_message });
  });

  it('is filed once for a repeated key', () => {
    const { service, requestNo, approve, countRows } = fileRequest();
    approve();
    const replay = service.requestAdminApproval({ ...REQUEST, requestKey: 'k' });
    // The replay still says PENDING although the request is approved by now, so it repeats the
    // first answer and not the current state.
    expect(replay).toMatchObject({ request_no: requestNo, status: 'PENDING' });
    expect(codeOf(() => service.requestAdminApproval({ action: 'DEMO_RESET', requestKey: 'k' }))).toBe(
      'IDEMPOTENCY_CONFLICT',
    );
    expect(countRows('admin_approval_requests')).toBe(1);
  });

  it("ties a close to the market's date of filing", () => {
    const { service } = createTestOffice();
    // Moves the clock on by 900 minutes. No business date is sent, so target and payload must both
    // take it from the time of filing.
    passMinutes(15 * 60);
    const close = service.requestAdminApproval({ action: 'BUSINESS_DAY_CLOSE' });
    expect(close).toMatchObject({ target: '20260303', payload_json: '{"businessDate":"20260303"}' });
  });

  // Each change is laid over the valid request, so one field is at fault per case. 20260230 has
  // eight digits but is no calendar date.
  it.each([
    [{ action: '' }, 'APPROVAL_ACTION_UNSUPPORTED'],
    [{ payload: [] }, 'APPROVAL_PAYLOAD_INVALID'],
    [{ payload: null }, 'APPROVAL_PAYLOAD_INVALID'],
    [{ action: 'BUSINESS_DAY_CLOSE', payload: { businessDate: '20260230' } }, 'INVALID_BUSINESS_DATE'],
    [{ requestedBy: ' ' }, 'MISSING_ADMIN_ACTOR'],
  ])('refuses %j', (change, code) => {
    const { service } = createTestOffice();
    expect(codeOf(() => service.requestAdminApproval({ ...REQUEST, ...change }))).toBe(code);
  });

  // The first text parses but no longer fits the stored hash; the second does not parse and is
  // listed as an empty payload.
  it.each([
    ['{"amount":9}', { amount: 9 }, 'APPROVAL_PAYLOAD_TAMPERED'],
    ['{cut off', {}, 'APPROVAL_PAYLOAD_INVALID'],
  ])('still lists with the payload %s, but is neither decided nor executed', (text, payload, code) => {
    const { db, service, approve, begin } = fileRequest();
    db.prepare('UPDATE admin_approval_requests SET payload_json = ?').run(text);
    expect(service.listAdminApprovals()).toEqual([expect.objectContaining({ payload, payload_integrity: false })]);
    expect(codeOf(approve)).toBe(code);
    // Approval was just refused, so the status is set by hand to let begin get past the status
    // check and reach the payload check.
    db.exec("UPDATE admin_approval_requests SET status = 'APPROVED'");
    expect(codeOf(begin)).toBe(code);
  });
});
