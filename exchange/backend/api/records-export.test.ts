/*
 * Sends export requests to a seeded test app. One export is checked down to its cells and
 * recomputed hashes, one goes past the row limit, and several filters must be refused.
 */
import { createHash } from 'node:crypto';
import { expect, it, vi } from 'vitest';
import { createTestApp, MEMBER } from './testing/test-app.ts';

const EXPORT = 'POST /api/mobile/trading-records/export';
const sha256 = (text: string) => createHash('sha256').update(text).digest('hex');

it('exports the filtered records with the hashes of file and filter', async () => {
  const { app, send } = await createTestApp();
  // The name starts with an equals sign and contains a quote, so one cell shows both treatments:
  // an apostrophe is put in front, and the quote is doubled.
  app.db.exec(`UPDATE instruments SET otc_name = '=长"城' WHERE stock_code = 'DDD'`);
  const { body, headers } = await send(EXPORT, {
    tab: 'trades',
    status: 'filled',
    query: ' ddd ',
    end_date: '2026-03-31',
  });

  const lines = body.split('\r\n');
  // The heading, two trades and the empty text after the last line break make four.
  expect(lines).toHaveLength(4);
  expect(lines[0]).toMatch(/^\uFEFF"业务日期","发生时间",/);
  // The later of the two seeded purchases: 2 per cent above 88 yuan is 89.76, and two pieces cost
  // 179.52.
  expect(lines[1]).toMatch(
    /"成交","B\d+","","DDD","'=长""城","买入","已成交","89.76","2","2","179.52","","","可核验"$/,
  );
  // Written out as text because the hash depends on key order and on the normalised values:
  // "trades" became TRADES, the query lost its spaces, and the missing side and proof became ALL.
  const filter = `{"fund_account":"${MEMBER}","start_date":"","end_date":"2026-03-31","tab":"TRADES","side":"ALL","proof":"ALL","status":"FILLED","query":"ddd"}`;
  expect(headers).toMatchObject({
    'x-record-count': '2',
    'x-record-total': '2',
    'x-record-truncated': 'false',
    'x-export-sha256': sha256(body),
    'x-export-filter-sha256': sha256(filter),
    'content-disposition': expect.stringContaining(`UTF-8''${encodeURIComponent('交易记录_最早_2026-03-31.csv')}`),
  });
});

it('writes at most 5,000 rows and says so', async () => {
  const { app, send } = await createTestApp();
  // The real result supplies the other fields. Only the timeline is replaced, by one record
  // repeated 5001 times, which is one more than may be written.
  const { timeline, ...records } = app.service.tradingRecordsForAccount({ fundAccount: MEMBER });
  const longTimeline = Array(5001).fill(timeline[0]);
  vi.spyOn(app.service, 'tradingRecordsForAccount').mockReturnValue({ ...records, timeline: longTimeline });

  const { body, headers } = await send(EXPORT);
  expect(body.trimEnd().split('\r\n')).toHaveLength(1 + 5000);
  expect(headers).toMatchObject({ 'x-record-count': '5000', 'x-record-total': '5001', 'x-record-truncated': 'true' });
});

it('refuses a filter that it does not know', async () => {
  const { send } = await createTestApp();
  // Each filter breaks a different rule: an unknown tab, a date without dashes, and a start after
  // the end.
  for (const filter of [
    { tab: 'OTHER' },
    { start_date: '20260301' },
    { start_date: '2026-03-02', end_date: '2026-03-01' },
  ]) {
    expect(await send(EXPORT, filter)).toMatchObject({
      status: 400,
      json: { error_code: 'INVALID_TRADING_RECORD_EXPORT_FILTER' },
    });
  }
});
