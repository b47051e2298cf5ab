/*
 * Checks the share code route on a router that holds nothing else. Accepted links must give an SVG
 * that covers exactly the dark modules, and refused links must give status 400. The expected grid
 * comes from the same encoder with the same settings, so the drawing and the link rules are tested
 * here, not the QR encoding.
 */
import { encode } from 'uqr';
import { expect, it } from 'vitest';
import { Router } from '../system/router.ts';
import { registerReceiptShareCode } from './receipt-share-code.ts';

const LINK = 'https://own.example/h5/#/records?tab=TRADES&receipt=TRADE&ref=B1';

function draw(link: string) {
  const router = new Router();
  registerReceiptShareCode(router);
  const url = `/api/mobile/receipt-share-qr?data=${encodeURIComponent(link)}`;
  return router.inject({ url, headers: { host: 'own.example' } });
}

// The second link is padded to 1500 characters, the longest that is accepted.
it.each([LINK, `${LINK}&q=`.padEnd(1500, 'x')])('draws exactly the modules of link %#', async (link) => {
  const { body, headers } = await draw(` ${link} `);
  const { size, data } = encode(link, { ecc: 'M', border: 2 });
  const drawn = data.map(() => Array(size).fill(false));
  // Paints each run back into an empty grid. The white background does not match, because its
  // height is the full size and not 1.
  for (const [, x, y, length] of body.matchAll(/M(\d+) (\d+)h(\d+)v1h/g)) {
    drawn[Number(y)]?.fill(true, Number(x), Number(x) + Number(length));
  }
  expect(drawn).toEqual(data);
  expect(headers['content-type']).toBe('image/svg+xml; charset=utf-8');
});

// The last two links test separate limits: 1501 characters is one too many, while 1500 characters
// that are mostly three bytes long make 4366 bytes.
it.each([
  '',
  '/h5/#/records?receipt=TRADE&ref=B1',
  LINK.replace('https', 'ftp'),
  LINK.replace('own.example', 'own.example:8443'),
  LINK.replace('/h5/', '/admin/'),
  LINK.replace('records', 'records/more'),
  LINK.replace('receipt=TRADE', 'receipt=OTHER'),
  LINK.replace('B1', 'B'.repeat(121)),
  `${LINK}&q=`.padEnd(1501, 'x'),
  `${LINK}&q=`.padEnd(1500, '字'),
])('refuses link %#', async (link) => {
  expect(await draw(link)).toMatchObject({ status: 400, body: expect.stringContaining('INVALID_RECEIPT_SHARE_LINK') });
});
