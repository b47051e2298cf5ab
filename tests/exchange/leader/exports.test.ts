/*
 * Checks the two files that the console hands to the host, the member list as CSV and the report
 * as HTML. Names are first changed in the database to awkward text and loaded with a sync, then
 * the last download is compared with the screen it was made from. The final test makes the host
 * refuse downloads and expects its message in the toast.
 */
import { parseHTML } from 'linkedom';
import { expect, test } from 'vitest';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { launchLeader } from './console.ts';

const TOAST_MS = 2200;

test('the member list holds the rows on the screen, with formulas defused', async () => {
  const app = await launchLeader('members');
  // The name has everything that can break a CSV cell: a leading equals sign, quotes and a comma.
  openExchangeDatabase(app).exec(`UPDATE team_members SET member_name = '=A1&"周",' WHERE member_id = 'TL1200'`);
  await app.click('#sync-button');
  await app.fill('#member-level-filter', '1');
  await app.click('导出当前名单');

  const { name, text } = lastDownload(app);
  const [header, ...lines] = text.split('\n');
  expect([name, toastOf(app)]).toEqual(['团队成员名单-2026-03-11.csv', '已导出 3 位成员']);
  // The file begins with a byte order mark, by which spreadsheet programs recognise UTF-8.
  expect(header).toMatch(/^\uFEFF"成员编号","姓名","角色","层级","人员分层","15日动能",.*,"下级规模"$/);
  // Splitting a line at its quotes puts the first cell's text at index 1, so this compares the
  // member numbers and their order with the table.
  expect(lines.map((line) => line.split('"')[1])).toEqual(
    app.all('#member-table [data-member-id]').map((button) => button.getAttribute('data-member-id')),
  );
  // The name gets an apostrophe in front and its quotes doubled. The momentum of -1.8% also starts
  // with a sign, but stays as it is.
  expect(lines[1]).toContain(`"TL1200","'=A1&""周"",","区域负责人","1","成长潜力","-1.8%",`);
  expect(lines[1]).toMatch(/"正常","已实名","171800.00","[\d.]+","尚未安排","","","0","4"$/);
});

test('the report matches the screen, and writes the document’s texts as they are', async () => {
  const app = await launchLeader('dividends');
  // In a JavaScript replacement string, $& stands for the matched text, so a report filled in by
  // plain string replacement would garble this name. The tag checks escaping.
  openExchangeDatabase(app).exec(`
    UPDATE team_members SET member_name = '<i>$&沈' WHERE member_id = 'TL1000';
    UPDATE team_alerts SET status = 'RESOLVED' WHERE title = '大额资金流出待确认'`);
  await app.click('#sync-button');
  await app.click('#report-button');

  const { name, text } = lastDownload(app);
  const { document } = parseHTML(text);
  const texts = (selector: string) => [...document.querySelectorAll(selector)].map((element) => element.textContent);
  expect([name, toastOf(app)]).toEqual(['团队经营报告-2026-03-11.html', '经营报告已生成']);
  expect(texts('header > *')).toEqual(['<i>$&沈 · 团队经营报告', '数据范围：完整递归网体\u3000生成时间：03/11 10:00']);
  expect(texts('h2').map((heading) => heading?.split(' · ')[0])).toEqual([
    ...[
      '经营摘要',
      '十三项团队经营指标',
      '分账与激励测算',
      '自然月目标与预测',
      '直属分支目标拆解',
      '五维经营诊断',
      '诊断建议',
    ],
    ...['行动执行', '资金观察台账', '成员跟进台账', '信息触达与负责人回执', '分支贡献', '风险处置台账'],
  ]);
  expect(texts('table:nth-of-type(2) td:last-child')).toEqual(app.texts('[data-label="推荐分账"]'));
  expect(texts('table:last-of-type td:nth-child(2)')).toEqual(['待研判', '待研判', '待研判', '已知悉']);
});

test('a file that the host refuses is reported', async () => {
  const app = await launchLeader('members');
  app.host.fail('download');
  for (const button of ['#report-button', '导出当前名单']) {
    await app.click(button);
    expect(toastOf(app), button).toBe('Injected download failure');
    // Both buttons lead to the same message, so the first toast must run out or it could pass for
    // the second.
    await app.advance(TOAST_MS);
  }
});
