/*
 * Builds up venues and auction activities through the admin console's forms and checks that
 * nothing gets lost on the way. The central check compares the backend's records before and after
 * a form is opened and saved untouched, which exposes any field that the form fails to load or
 * send back. The records depend on each other, so they are created from the top down: venue, hall,
 * session, exhibit, and likewise an activity before its eligible accounts.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { lastDownload } from '../journeys.ts';
import { callAs } from '../requests.ts';
import { confirm, formField, launchAs, rowsOf, submitForm } from './console.ts';

/** Everything that the backend holds of venues and activities, without the times of its last saves. */
function storedRecords(app: AppDriver): string {
  const records = [
    callAs(app, 'OPERATOR', 'GET /api/admin/venue-center'),
    callAs(app, 'OPERATOR', 'GET /api/admin/auction-activities'),
  ];
  // Returning undefined from the replacer drops the property, so a save that changes only its own
  // time compares as equal. The indent of 1 puts each value on its own line, which keeps a failed
  // comparison readable.
  return JSON.stringify(records, (name, value) => (/updated_at|modified/.test(name) ? undefined : value), 1);
}

async function expectSavedUnchanged(app: AppDriver, editControl: string): Promise<void> {
  const before = storedRecords(app);
  await app.click(editControl);
  // The form is submitted without new values, so it sends back just what it was filled with.
  expect(await submitForm(app)).toMatch(/成功$/);
  expect(storedRecords(app)).toBe(before);
}

test('a venue is built up, and each of its records is edited without loss', async () => {
  const app = await launchAs('OPERATOR', 'venues');
  // Zero and false are the values that a form loses when it tests for truth instead of presence,
  // so the records carry them.
  const unusual = { sortOrder: '0', enabled: 'false' };
  await app.click('新建场馆');
  await submitForm(app, {
    id: 'V1',
    name: '西湖馆',
    address: '北山街',
    contactPhone: '',
    introduction: '<p>甲 & 乙</p>',
    sortOrder: '0',
  });
  await app.click('新增展览');
  await submitForm(app, { id: 'H1', venueId: 'V1', name: '宋画特展', ...unusual });
  await app.click('新增场次');
  await submitForm(app, { id: 'S1', hallId: 'H1', appointmentRequired: 'false', ...unusual });

  await app.click('配置展品');
  await app.fill('#venue-good-venue', 'V1');
  // Choosing a venue disables the sessions of the others, which leaves the blank choice and S1.
  const offered = formField(app, 'sessionId').options?.filter(({ disabled }) => !disabled);
  expect(offered?.map(({ value }) => value)).toEqual(['', 'S1']);
  await app.fill('#venue-good-session', 'S1');
  await app.fill('#venue-good-venue', '滨江');
  // A session belongs to one venue, so changing the venue has to clear it. Otherwise the exhibit
  // could be saved with a session held elsewhere.
  expect(formField(app, 'sessionId').value).toBe('');
  await submitForm(app, { venueId: 'V1', sessionId: 'S1', applyPrice: '123.45', boothNo: '', ...unusual });

  await app.type('#venue-search', '宋画');
  // Only the hall has 宋画 in its name, yet its venue, session and exhibit are all found through it.
  expect(app.texts('#venue-count, #venue-session-count, #venue-good-count')).toEqual([
    '1 个场馆',
    '1 个场次',
    '1 件展品',
  ]);
  // The search is still on, so the edit controls are those of the records made above.
  for (const marker of ['venue', 'hall', 'venue-session', 'venue-good']) {
    await expectSavedUnchanged(app, `[data-edit-${marker}]`);
  }
});

test('an appointment is checked in once', async () => {
  const app = await launchAs('OPERATOR', 'venues');
  await app.click('[data-venue-check-in]');
  expect(await confirm(app)).toBe('预约已核销');
  // The row ends in a dash where the control was, so a second check-in is not on offer.
  expect(rowsOf(app, 'venue-appointment-table')).toEqual([expect.stringMatching(/已核销2026\/03\/11 10:00—$/)]);
});

test('an activity is created, edited without loss, paused, and given an eligible account', async () => {
  const app = await launchAs('OPERATOR', 'activities');
  await app.click('新建拍卖活动');
  // The proposed start is one hour ahead of the test clock, which stands at 10:00.
  expect(formField(app, 'startAt').value).toBe('2026-03-11T11:00');
  await submitForm(app, {
    activityId: 'A1',
    name: '春拍',
    participationMode: 'DIRECTIONAL',
    stockSource: '海外回流',
    sharePrice: '123.45',
  });
  await expectSavedUnchanged(app, '[data-edit-activity="A1"]');

  await app.click('[data-edit-activity="A1"]');
  expect(formField(app, 'stockSource').value).toBe('海外回流');
  await app.back();
  await app.click('新建拍卖活动');
  // The form for a new activity must not keep anything of A1, which was open in it just before.
  expect(formField(app, 'activityId').value).toBe('');
  await app.back();

  await app.click('[data-toggle-activity="A1"]');
  expect(await confirm(app)).toBe('活动已暂停');
  expect(app.text('[data-toggle-activity="A1"]')).toBe('恢复');

  await app.fill('#eligibility-activity', 'A1');
  await app.click('新增资格账户');
  await submitForm(app, { fundAccount: 'DEMOBUY2', maxQuantity: '4' });
  await app.click('[data-edit-eligibility]');
  await submitForm(app, { enabled: 'false' });
  // Disabling the account must keep its own limit of 4, although only the one field was edited.
  expect(rowsOf(app, 'eligibility-table')).toEqual([expect.stringMatching(/^春拍A1DEMOBUY2.*资格停用.*4 份（独立）/)]);
  await app.click('移除');
  expect(await confirm(app)).toBe('活动资格账户已移除');
  expect(app.text('#eligibility-count')).toBe('0 个资格账户');
});

test('a cancelled reservation returns its stock, and the export follows the filter', async () => {
  const app = await launchAs('OPERATOR', 'activities');
  await app.click('取消预约');
  expect(await submitForm(app)).toBe('预约已取消，3 份库存已恢复');
  expect(app.text('#activity-audit')).toContain('已核对 4 个活动、0 笔有效预约，共 0 份库存');

  await app.fill('#pre-auction-status', '5');
  await app.click('导出预约 CSV');
  expect(lastDownload(app).name).toBe('预拍预约-2026-03-11.csv');
  expect(lastDownload(app).text).not.toContain('DEMO1001');
});
