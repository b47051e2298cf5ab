/*
 * Drives the operator's daily views for pickups, customer records, addresses and messages.
 * Requests come in through a member's call or a console form, and results are read back from the
 * table rows after each confirmation or submission. Several tests repeat an action with a second
 * record, to catch state that leaks from one form or confirmation into the next.
 */
import { expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { asMember } from '../requests.ts';
import { confirm, formField, launchAs, openView, rowsOf, submitForm } from './console.ts';

const REGION_FIELDS = ['provinceCode', 'cityCode', 'countyCode', 'districtCode'];

/**
 * The selects hold codes, so each chosen code is looked up among its options and the labels are
 * joined from province down to street. A level without a matching option adds nothing to the text.
 */
function regionOf(app: AppDriver): string {
  const fields = REGION_FIELDS.map((name) => formField(app, name));
  return fields.map(({ options, value }) => options?.find((option) => option.value === value)?.label).join('');
}

async function applyForDelivery(app: AppDriver): Promise<void> {
  asMember(app, '/619501.htm', {
    stock_code: 'KVTC',
    occur_amount: '6',
    picking_type: 'DISPATCH',
    picking_date: '20260320',
    picking_address: '杭州市文三路 1 号',
    picking_name: '收货人甲',
    phone_code: '13800000000',
  });
  // The application bypassed the console, so the view has to be refreshed before the search can
  // find it.
  await app.click('#refresh-button');
  await app.type('#pickup-search', 'KVTC');
}

test('a pickup is approved, shipped, delivered and completed, and only then leaves the position', async () => {
  const app = await launchAs('OPERATOR', 'pickups');
  await applyForDelivery(app);
  await app.type('#logistics-search', 'KVTC');
  // A function, because the buttons on offer are read anew after each step.
  const controls = () => app.texts('#pickup-table button, #logistics-table button');

  await app.click('[data-pickup-status="APPROVED"]');
  expect(await confirm(app)).toBe('提货申请已更新为“审核通过”');
  await app.click('创建运单');
  expect(await submitForm(app, { courierNo: 'SF-000001' })).toBe('运单已创建：SF-000001');
  expect(controls()).toEqual(['更新物流', '更新轨迹']);

  await app.click('更新物流');
  // The form already proposes the next status, so the test only fills in the later one.
  expect(formField(app, 'shippingStatus').value).toBe('IN_TRANSIT');
  expect(await submitForm(app, { shippingStatus: 'DELIVERED' })).toBe('物流轨迹已更新：SF-000001');
  expect(controls()).toEqual(['完成签收交割', '完成交割']);

  await app.click('[data-complete-shipment]');
  await confirm(app);
  expect(rowsOf(app, 'pickup-table')).toEqual([expect.stringMatching(/2026-03-20.*已完成仓库已完成实物交付—$/)]);
  await openView(app, 'positions');
  await app.type('#position-search', 'demo1001 kvtc');
  // What remains once the 6 units applied for have been taken off.
  expect(app.text('#position-table [data-label="当前持仓"]')).toBe('194');
});

test('a rejection needs a real reason, and a demanded note does not block the next confirmation', async () => {
  const app = await launchAs('OPERATOR', 'pickups');
  await applyForDelivery(app);
  await app.click('驳回');
  // With its blanks the note is four characters long, but only two remain once they are trimmed,
  // below the minimum of 4.
  expect(await confirm(app, ' 不符 ')).toBe('操作说明至少填写 4 个字');
  await confirm(app, '资料不符');
  expect(rowsOf(app, 'pickup-table')[0]).toContain('审核不通过资料不符');

  await openView(app, 'customers');
  await app.click('删除');
  // Confirmed without a note, so the demand made by the rejection must not linger.
  expect(await confirm(app)).toBe('收货地址已删除');
  expect(app.text('#customer-address-count')).toBe('2 个地址');
});

test('profiles and addresses keep their regions, and a new address starts afresh', async () => {
  const app = await launchAs('OPERATOR', 'customers');
  const withMaskedNumbers = rowsOf(app, 'customer-table')[0];
  await app.click('[data-edit-customer="DEMO1001"]');
  // Submitted untouched: the row must come out identical, masked numbers included.
  expect(await submitForm(app)).toBe('客户资料已更新：DEMO1001');
  expect(rowsOf(app, 'customer-table')[0]).toBe(withMaskedNumbers);

  await app.click('[data-edit-customer="DEMOSELL2"]');
  expect(regionOf(app)).toBe('广东省深圳市南山区粤海街道');
  expect(await submitForm(app, { personName: '陈女士' })).toBe('客户资料已更新：DEMOSELL2');
  expect(rowsOf(app, 'customer-table')[3]).toMatch(/陈女士.*粤海街道科苑路 66 号/);

  await app.click('[data-add-customer-address="DEMOBUY2"]');
  await app.fill('#delivery-province', '浙江省');
  // Only the province was chosen; the three lower levels must have filled themselves with matching
  // entries.
  const region = regionOf(app);
  expect(region).toMatch(/^浙江省杭州市.+区.+街道$/);
  await submitForm(app, { contactor: '周女士', tel: '13900000000', address: '测试路 1 号' });
  await app.fill('#customer-address-account', 'DEMOBUY2');
  await app.click('[data-edit-customer-address]');
  // Only the street line is sent anew, so the region in the row below shows that editing kept it.
  await submitForm(app, { address: '测试路 2 号' });
  expect(rowsOf(app, 'customer-address-table')).toEqual([expect.stringContaining(`${region}测试路 2 号`)]);

  await app.click('[data-edit-customer-address]');
  // The edit form is left without saving, and the blank contact below shows that its values did
  // not carry over.
  await app.back();
  await app.click('新增收货地址');
  expect([formField(app, 'fundAccount').value, formField(app, 'contactor').value]).toEqual(['DEMO1001', '']);
});

test('a published message is listed as plain words, and announcements never count as unread', async () => {
  const app = await launchAs('OPERATOR', 'messages');
  await app.click('发布消息');
  expect(await submitForm(app, { subject: '开拍提醒', text: '<p>今晚\n  八点</p><b>开拍</b>' })).toMatch(
    /^消息已发布：MSG/,
  );
  await app.type('#message-search', '开拍提醒');
  // The tags are gone, and both the line break and the boundary between the two elements have
  // become a single space.
  expect(rowsOf(app, 'message-table')).toEqual([expect.stringContaining('全部用户公共可见开拍提醒今晚 八点 开拍')]);
  await app.fill('#message-read', 'unread');
  expect(app.text('#message-count')).toBe('0 条消息');
});
