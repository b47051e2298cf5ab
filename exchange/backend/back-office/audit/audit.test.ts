/*
 * Exercises the admin audit through the office service: the hash chain and how damage to it shows,
 * then filtering, summaries, scoping and export. Most tests start from the three records of
 * openAudit, whose ids 1 to 3 the expected lists refer to. Damage is done by SQL directly on the
 * table, past the service, so that the checks have something to find.
 */
import { createHash } from 'node:crypto';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { passMinutes } from '../../testing/clock.ts';
import { codeOf, createTestOffice, START } from '../testing/office-fixture.ts';
import type { AdminAuditInput } from './records.ts';

/**
 * The previous hash carried by the first record, as long as a SHA-256 digest in hex.
 */
const GENESIS = '0'.repeat(64);

/** Three records, twelve hours apart: on the device's clock two fall on 2 March and one on 3 March. */
function openAudit() {
  const office = createTestOffice();
  // The input is spread last, so a test can override each of these defaults.
  const record = (input: Partial<AdminAuditInput>) =>
    office.service.recordAdminAudit({ outcome: 'SUCCESS', requestMethod: 'POST', requestPath: '/x', ...input });
  // The leading equals sign and the comma in the amount are there for the CSV test, which needs a
  // formula and a cell that must be quoted.
  const first = record({ actor: 'olga', action: 'FUND_TRANSFER', target: '=BUYER', detail: { amount: '1,5' } });
  passMinutes(12 * 60);
  record({ actor: 'olga', action: 'RESET', outcome: 'REJECTED', errorCode: 'BUSY', errorMessage: '稍后再试' });
  passMinutes(12 * 60);
  record({ actor: 'rita', action: 'RESET', outcome: 'DENIED' });
  return { ...office, record, first };
}

describe('the audit chain', () => {
  it('hashes a record in the stored format, starting from the genesis', () => {
    const { first, service } = openAudit();
    // Keys stand in alphabetical order, absent errors are null, and the detail is JSON text inside
    // a JSON string, hence the escaped quotes. A change to any of this would alter the hashes of
    // records already stored.
    const canonical =
      `{"action":"FUND_TRANSFER","actor":"olga","chainVersion":1,"createdAt":"${START}",` +
      '"detailJson":"{\\"amount\\":\\"1,5\\"}","errorCode":null,"errorMessage":null,"id":1,"outcome":"SUCCESS",' +
      `"previousHash":"${GENESIS}","requestMethod":"POST","requestPath":"/x","target":"=BUYER"}`;
    expect(first.event_hash).toBe(createHash('sha256').update(canonical).digest('hex'));
    expect(service.adminAuditIntegrity()).toMatchObject({ ok: true, validEventCount: 3, firstBrokenId: null });
  });

  // An edited target breaks only record 2, whose stored hash record 3 still matches. A deleted
  // record 2 leaves record 3 pointing at a hash that is gone. An edited hash fails both ways:
  // against the content of record 2 and against the link in record 3.
  it.each([
    ["UPDATE admin_audit_events SET target = 'x' WHERE id = 2", ['管理回执 #2 内容哈希不一致']],
    ['DELETE FROM admin_audit_events WHERE id = 2', ['管理回执 #3 前序哈希不一致']],
    [
      "UPDATE admin_audit_events SET event_hash = 'x' WHERE id = 2",
      ['管理回执 #2 内容哈希不一致', '管理回执 #3 前序哈希不一致'],
    ],
  ])('exposes %s', (damage, messages) => {
    const { db, service } = openAudit();
    // The chain is checked once before the damage, so an earlier good result must not hide a later
    // change.
    expect(service.adminAuditIntegrity().ok).toBe(true);
    db.exec(damage);
    expect(service.adminAuditIntegrity().issues.map((issue) => issue.message)).toEqual(messages);
    // Record 1 lies before the damage and is judged alone; record 3 comes after it and fails in
    // each case. The id may be a number or its text.
    expect(service.verifyAdminAuditEvent({ id: 1 })).toMatchObject({ chainValid: true, checkedEventCount: 1 });
    expect(service.verifyAdminAuditEvent({ id: '3' }).chainValid).toBe(false);
  });

  it('stays intact when texts have to be cut', () => {
    const { record, service } = openAudit();
    // Both texts miss their limits narrowly. After the x, a cut at 160 falls inside an emoji's
    // surrogate pair. The detail's JSON has 9 + 11,990 + 2 = 12,001 characters, one too many, and
    // its preview of 11,800 keeps 11,791 of the letters.
    const event = record({ target: `x${'😀'.repeat(100)}`, detail: { text: 'x'.repeat(11_990) } });
    expect(event).toMatchObject({ actor: 'local-admin', action: 'UNKNOWN' });
    expect(event.detail).toEqual({ truncated: true, preview: `{"text":"${'x'.repeat(11_791)}` });
    expect(service.adminAuditIntegrity().ok).toBe(true);
  });
});

describe('reading the audit', () => {
  // Results come newest first. The query "busy 稍后" spans the error code and the error message of
  // record 2, and an end date includes its whole day.
  it.each([
    [{ outcome: ' denied ' }, [3]],
    [{ action: 'reset', actor: 'olga' }, [2]],
    [{ query: 'busy 稍后' }, [2]],
    [{ startDate: '20260302', endDate: '2026-03-02' }, [2, 1]],
    [{ startDate: '2026-03-03' }, [3]],
    [{ limit: 1, offset: 1 }, [2]],
  ])('filters by %j', (filters, ids) => {
    const { service } = openAudit();
    expect(service.listAdminAudit(filters).map((event) => event.id)).toEqual(ids);
  });

  it('reads up to the last day of the calendar, also where that ends in the year 10000', () => {
    // In UTC the midnight after this date falls in the year 10000; in a zone east of it, the same
    // instant would still be written with the year 9999.
    vi.stubEnv('TZ', 'UTC');
    onTestFinished(() => void vi.unstubAllEnvs());
    expect(openAudit().service.listAdminAudit({ endDate: '9999-12-31' })).toHaveLength(3);
  });

  it('refuses bad filters and numbers', () => {
    const { service } = openAudit();
    expect(codeOf(() => service.adminAuditCenter({ outcome: 'FAILED' }))).toBe('INVALID_AUDIT_OUTCOME');
    // A blank date is refused, not taken as no filter.
    expect(codeOf(() => service.listAdminAudit({ endDate: ' ' }))).toBe('INVALID_BUSINESS_DATE');
    expect(codeOf(() => service.verifyAdminAuditEvent({ id: 'one' }))).toBe('INVALID_ADMIN_AUDIT_ID');
    expect(codeOf(() => service.verifyAdminAuditEvent({ id: 4 }))).toBe('ADMIN_AUDIT_EVENT_NOT_FOUND');
  });

  it('keeps the summary and the facets wider than the list, and marks each record', () => {
    const { db, service } = openAudit();
    db.exec("UPDATE admin_audit_events SET target = 'x' WHERE id = 1");
    // The summary drops the outcome filter but keeps the actor, so it counts both of olga's
    // records; the actor facet drops that too and lists rita. Record 2 has a valid hash of its
    // own, yet its chain is broken at record 1.
    expect(service.adminAuditCenter({ actor: 'olga', outcome: 'REJECTED' })).toMatchObject({
      total: 1,
      summary: { total: 2, success: 1, rejected: 1, denied: 0 },
      facets: { actors: [{ actor: 'olga', count: 2 }, { actor: 'rita' }] },
      integrity: { ok: false, firstBrokenId: 1 },
      events: [{ id: 2, hash_valid: true, chain_valid: false }],
    });
  });

  it('confines a scoped caller to their own records', () => {
    const { service } = openAudit();
    // The scope must win over the actor asked for. Record 1 exists but is olga's, so rita gets the
    // same answer as for a missing one.
    const scope = { scopeActor: 'rita', actor: 'olga' };
    expect(service.adminAuditCenter(scope)).toMatchObject({
      scope: { mode: 'SELF', actor: 'rita' },
      facets: { actors: [{ actor: 'rita', count: 1 }] },
      events: [{ id: 3 }],
    });
    expect(service.adminAuditCsv(scope)).not.toContain('olga');
    expect(codeOf(() => service.verifyAdminAuditEvent({ id: 1, ...scope }))).toBe('ADMIN_AUDIT_EVENT_NOT_FOUND');
  });

  it('exports a record with its detail quoted and a formula defused', () => {
    const { service, first } = openAudit();
    // The first line is the header. The two empty cells after the detail are the error code and
    // reason.
    const [, line] = service.adminAuditCsv({ action: 'FUND_TRANSFER' }).split('\r\n');
    const cells = `SUCCESS,olga,FUND_TRANSFER,'=BUYER,POST,/x,"{""amount"":""1,5""}",,`;
    expect(line).toBe(`1,${START},${cells},${GENESIS},${first.event_hash}`);
  });
});
