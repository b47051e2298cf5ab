/*
 * Tests the trading records view: the timeline with its filters and figures, the CSV export, and
 * receipts shared as links. Filters act on records already loaded and are mirrored in the route,
 * which is also what a shared link carries. Changes made directly in the database or through the
 * backend therefore need a refresh, a restart or a polling interval before the client shows them.
 * Exports and links are checked against what the host was asked to save, copy or share.
 */
import { createHash } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { lastDownload, toastOf } from '../journeys.ts';
import { asMember, callAs, MEMBER } from '../requests.ts';
import {
  confirmSheet,
  hashOf,
  isSheetOpen,
  listAs,
  openClient,
  POLL_MS,
  requestCount,
  sheetRows,
  toastOnConfirm,
} from './member.ts';

const RECORDS = '/api/mobile/trading-records';

const visibleCount = (app: AppDriver) => app.text('[data-record-visible-count]');

describe('the timeline', () => {
  test('is searched and filtered without a request, and the route follows', async () => {
    const app = await openClient('#/records');
    listAs(app, MEMBER, 'SELL', 3, '103.00');
    await app.click('[data-refresh]');
    // Counted after the refresh, so the equal count at the end proves that searching, switching
    // tabs and filtering sent nothing.
    const loads = requestCount(app, RECORDS);
    expect(visibleCount(app)).toBe('13 条');

    const field = app.field('[data-record-search]').id;
    await app.type('[data-record-search]', ' ltx ');
    expect(app.texts('.timeline-record h3')).toEqual(['兰亭序', '兰亭序']);
    expect(visibleCount(app)).toBe('2 条');
    expect(app.field('[data-record-search]').id).toBe(field);
    // The route holds the trimmed search, without the spaces that were typed.
    expect(hashOf(app)).toBe('#/records?q=ltx');

    await app.click('[data-clear-record-search]');
    await app.click('[data-record-tab="ENTRUSTS"]');
    expect(app.text('.timeline-record')).toContain('活动中 · 已成交 0 份');
    expect(app.has('[data-record-chart-metric="AMOUNT"][disabled]')).toBe(true);

    await app.click('已撤单');
    expect(app.text('#record-timeline')).toContain('当前条件暂无交易记录');
    // With no record left to show, there is nothing to export and the insights disappear.
    expect(app.has('[data-export-records][disabled]')).toBe(true);
    expect(app.has('.record-insights')).toBe(false);
    expect(hashOf(app)).toBe('#/records?tab=ENTRUSTS&status=CANCELLED');
    expect(requestCount(app, RECORDS)).toBe(loads);
  });

  test('keeps its route when the search ends in half a character', async () => {
    // An emoji takes two UTF-16 units, so 119 letters plus one make 121, and a cut at 120 would
    // split it. The half that remains must go, because encodeURIComponent throws on a lone
    // surrogate.
    const kept = 'x'.repeat(119);
    const app = await openClient(`#/records?q=${kept}${encodeURIComponent('😀')}`);
    await app.click('[data-record-tab="TRADES"]');
    expect(hashOf(app)).toBe(`#/records?tab=TRADES&q=${kept}`);

    // A half typed into the field is kept as a search but written to the route as the replacement
    // character, %EF%BF%BD.
    await app.type('[data-record-search]', 'ltx\ud83d');
    await app.click('[data-record-tab="ALL"]');
    expect(hashOf(app)).toBe('#/records?q=ltx%EF%BF%BD');
  });

  test('is grouped by day, with a trend whose bars open the day', async () => {
    const app = await openClient();
    // Moves the two LTX trades to the day before, which splits the 12 records into 2 and 10. The
    // restart makes the client load them anew.
    openExchangeDatabase(app).exec("UPDATE trades SET init_date = '20260310' WHERE stock_code = 'LTX'");
    await app.restart({ hash: '#/records' });
    expect(app.texts('.timeline-day > header')).toEqual(['昨天2026-03-102 条', '今天2026-03-1110 条']);
    expect(app.texts('.trend-bar')).toEqual(['1,300.3203-10', '3,437.2803-11']);
    expect(app.text('.record-insights footer strong')).toBe('2026-03-11 · ¥3,437.28');

    await app.click('[data-record-insight-day="2026-03-11"]');
    expect(sheetRows(app)).toMatchObject({ '买入 / 卖出': '¥3,437.28 / ¥0.00', 凭证可核验: '10 / 10 条' });
    // The sheet does not list the whole day: 4 of its 10 records are only mentioned as a number.
    expect(app.text('#sheet-body')).toContain('另有 4 条记录');
  });

  test('counts a batch once: by its trades, or by itself in its own tab', async () => {
    const app = await openClient('#/records?q=wuhu1');
    const turnover = () => app.texts('.record-insights .figures strong')[1];
    expect(turnover()).toBe('¥504.00');

    const sweep = { stock_code: 'wuhu1', side: 'BUY', amount: 40, max_price: '102.00' };
    // The order must carry the hash of the plan it was checked under, so the preflight gets
    // exactly the same values.
    const { plan_hash } = asMember(app, '/api/mobile/trade/continuous/preflight', sweep).preflight;
    asMember(app, '/api/mobile/trade/continuous', { ...sweep, plan_hash });
    await app.click('[data-refresh]');
    // The 40 units trade at 100.00, so 504.00 grows by 4,000.00. Adding the batch on top of its
    // two trades would give 8,504.00.
    expect(turnover()).toBe('¥4,504.00');

    await app.click('[data-record-tab="BATCHES"]');
    // This tab has no single trades, so here the batch itself counts. Its total outlay of 4,012.10
    // lies 12.10 above the turnover.
    expect(turnover()).toBe('¥4,000.00');
    expect(app.text('.timeline-record')).toMatch(/指纹有效.*加权均价¥100.00.*总支出¥4,012.10.*2 笔成交 · 账本完整/);
  });

  test("follows a change of the market's time zone, and leaves a typed date alone", async () => {
    const app = await openClient('#/records');
    const times = () => app.texts('.timeline-record header small');
    const [before] = times();
    await app.click('自定义');
    // Typed but not applied, so the poll that brings the new time zone could easily overwrite it.
    await app.type('#record-end-date', '2026-03-01');

    callAs(app, 'SUPER_ADMIN', 'POST /api/admin/market-control', { body: { timezone: 'Pacific/Honolulu' } });
    await app.advance(POLL_MS);
    expect(before).toBe('03-11 10:00');
    // Honolulu is 18 hours behind the zone used before, which moves 10:00 to 16:00 on the previous
    // day.
    expect(times()[0]).toBe('03-10 16:00');
    expect(app.field('#record-end-date').value).toBe('2026-03-01');
  });

  test('loads a custom period only when its dates are applied and in order', async () => {
    const app = await openClient('#/records');
    await app.click('自定义');
    await app.fill('#record-end-date', '2026-02-01');
    await app.click('查询');
    expect(toastOf(app)).toBe('开始日期不能晚于结束日期');
    // The one request is the first load; dates in the wrong order send no second. The start,
    // untouched by the test, is 2026-02-10, as the route shows later.
    expect(requestCount(app, RECORDS)).toBe(1);

    await app.fill('#record-end-date', '2026-03-01');
    await app.click('查询');
    expect(visibleCount(app)).toBe('0 条');
    expect(hashOf(app)).toBe('#/records?range=CUSTOM&start=2026-02-10&end=2026-03-01');
  });
});

describe('an export', () => {
  test('is saved under a hash that verifies, and its receipt outlives the page', async () => {
    const app = await openClient('#/records?q=LTX');
    await app.click('导出 2 条');
    expect(await toastOnConfirm(app)).toBe('已导出 2 条，SHA-256 校验通过');
    expect(app.text('.record-export-panel + .record-export-receipt')).toContain('最近导出 · 已校验');

    const { name, text } = lastDownload(app);
    expect(text.match(/兰亭序/g)).toHaveLength(2);

    // The receipt has to come from storage that survives the page, since nothing is exported after
    // the restart.
    await app.restart();
    await app.click('[data-record-export-receipt]');
    expect(sheetRows(app)).toMatchObject({ 文件名称: name, '实际 / 查询': '2 / 2 条' });
    await app.click('[data-copy-export-hash]');
    // The digest is computed here from the saved text, independently of the client, so the copied
    // hash must belong to the actual file.
    expect(app.host.sent('clipboard')).toEqual([{ text: createHash('sha256').update(text).digest('hex') }]);
  });

  test('that the host cannot save leaves the sheet open and the previous receipt in place', async () => {
    const app = await openClient('#/records?q=LTX');
    await app.click('[data-export-records]');
    await confirmSheet(app);
    // Clearing the search makes the second export differ from the first, so a receipt that still
    // says 2 can only be the old one.
    await app.click('[data-clear-record-search]');
    await app.click('[data-export-records]');
    app.host.fail('download');
    expect(await toastOnConfirm(app)).toBe('Injected download failure');
    expect(app.text('#sheet-confirm')).toBe('下载 CSV');

    await app.back();
    await app.click('[data-refresh]');
    expect(app.text('.record-export-receipt')).toContain('已校验2 条');
    await app.restart();
    expect(app.text('.record-export-receipt')).toContain('已校验2 条');
  });

  test('is not saved when its hash differs', async () => {
    const app = await openClient('#/records');
    await app.click('[data-export-records]');
    // The server hashes the file first; the client's own digest of it is the second.
    const hashed = new Set<string>();
    // Goes by the data rather than by the number of calls: whatever is hashed for the first time
    // passes unchanged, and a repeat gets other data and so another digest.
    app.host.tamper('hash', (args) => {
      const isRepeat = hashed.has(args.data);
      hashed.add(args.data);
      return isRepeat ? { ...args, data: '' } : args;
    });
    expect(await toastOnConfirm(app)).toBe('导出文件完整性校验失败，已阻止保存');
    expect(app.text('#sheet-confirm')).toBe('下载 CSV');
    // The comparison comes before the save, so a mismatch leaves neither a file nor a receipt
    // behind.
    expect(app.host.sent('download')).toEqual([]);
    expect(app.has('[data-record-export-receipt]')).toBe(false);
  });
});

describe('a shared receipt', () => {
  test('is a link that reopens it with the same filters', async () => {
    const app = await openClient('#/records?range=7D');
    await app.click('分享凭证');
    expect(app.has('#receipt-share-qr.ready')).toBe(true);
    const reference = app.text('#receipt-share-reference');

    await app.click('系统分享');
    const [shared] = app.host.sent('share');
    expect(shared).toMatchObject({
      title: '成交账本凭证 · 兰亭序',
      text: `成交账本凭证 · 兰亭序\n业务编号：${reference}`,
    });
    const { hash } = new URL(shared?.url ?? '');
    // The link keeps the filter next to the receipt, so whoever opens it lands in the same list.
    expect(hash).toBe(`#/records?range=7D&receipt=TRADE&ref=${reference}`);

    await app.restart({ hash });
    expect(sheetRows(app).成交编号).toBe(reference);
    // The code is opened twice because it must be drawn again after the sheet was left; the empty
    // text shows that no error message took its place.
    for (const opening of ['first', 'second']) {
      await app.click('二维码 / 分享');
      expect([app.has('#receipt-share-qr.ready'), app.text('#receipt-share-qr')], opening).toEqual([true, '']);
      await app.back();
    }
    // Going back closes just the sharing sheet. The receipt beneath it stays until it is
    // confirmed, and then leaves the route while the filter remains.
    expect([app.has('#receipt-share-qr'), isSheetOpen(app)]).toEqual([false, true]);
    await confirmSheet(app);
    expect(hashOf(app)).toBe('#/records?range=7D');
  });

  test('is copied when neither the code nor the system can pass it on', async () => {
    const app = await openClient('#/records');
    // The search travels in the link, where each of these characters becomes nine once
    // percent-encoded, too much for the QR code. The instrument gets the same name so that the
    // search still finds its trades.
    const endlessName = '长'.repeat(200);
    openExchangeDatabase(app).prepare("UPDATE instruments SET otc_name = ? WHERE stock_code = 'LTX'").run(endlessName);
    await app.click('[data-refresh]');
    await app.type('[data-record-search]', endlessName);
    await app.click('分享凭证');
    expect(app.text('#receipt-share-qr')).toBe('二维码生成失败，请复制链接');

    // With the code already failed, refusing the system's share leaves the clipboard as the last
    // way out.
    app.host.fail('share');
    await app.click('系统分享');
    expect(toastOf(app)).toBe('系统分享不可用，链接已复制');
    expect(app.host.sent('clipboard')[0]?.text).toContain('receipt=TRADE');
  });
});
