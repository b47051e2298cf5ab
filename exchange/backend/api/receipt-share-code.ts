/*
 * Serves a QR code as SVG for a link to one receipt. The route trims the link, checks it against
 * the request's own host and the rules for receipts, and only then encodes and draws it. A link
 * that fails raises an error before the encoder runs.
 */
import { encode } from 'uqr';
import { toBytes } from '#runtime/services/bytes.ts';
import { invariant } from '../domain/errors.ts';
import { trimmed } from '../domain/input.ts';
import { LOCAL_BASE_ORIGIN, type Router } from '../system/router.ts';

const RECEIPT_TYPES = ['ENTRUST', 'TRADE', 'EXECUTION_BATCH'];
const MAX_LINK_LENGTH = 1500;
const MAX_REFERENCE_LENGTH = 120;
/** What the largest QR code holds at error correction level M. */
const QR_CAPACITY_BYTES = 2331;
const IMAGE_SIZE = 280;

const IMAGE_HEADERS = {
  'Content-Type': 'image/svg+xml; charset=utf-8',
  'Cache-Control': 'no-store',
  'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'",
  'X-Content-Type-Options': 'nosniff',
};

/** Only a link back into this deployment's records view is drawn, so the route cannot vouch for other addresses. */
function isReceiptLink(link: string, ownHost: string | undefined): boolean {
  // The first limit counts UTF-16 units and the second bytes, so both are needed: 1500 Chinese
  // characters would pass the first but take 4500 bytes.
  if (link.length > MAX_LINK_LENGTH || toBytes(link).length > QR_CAPACITY_BYTES) return false;
  if (!/^https?:\/\//i.test(link)) return false;
  try {
    // URL.host includes a port that is not the default, so own.example:8443 does not equal
    // own.example. A missing Host header equals no host. Text that does not parse throws and ends
    // as false.
    const { host, pathname, hash } = new URL(link);
    return host === ownHost && pathname.startsWith('/h5') && hash.startsWith('#/records') && namesReceipt(hash);
  } catch {
    return false;
  }
}

function namesReceipt(hash: string): boolean {
  // The view's route sits in the fragment, so the part after # is parsed as a URL of its own.
  // "#/records?receipt=TRADE&ref=B1" gives the path /records and both parameters, while
  // "#/records/more" fails the exact comparison below.
  const { pathname, searchParams } = new URL(hash.slice(1), LOCAL_BASE_ORIGIN);
  const reference = searchParams.get('ref') ?? '';
  const isReceiptType = RECEIPT_TYPES.includes(searchParams.get('receipt') ?? '');
  return pathname === '/records' && isReceiptType && reference !== '' && reference.length <= MAX_REFERENCE_LENGTH;
}

/** One rectangle for each run of dark modules, which keeps the markup small enough for the render tree. */
function darkRuns(modules: boolean[], y: number): string[] {
  // In row 2, the modules false, true, true, false, true become "01101", which gives M1 2h2v1h-2z
  // and M4 2h1v1h-1z.
  const row = modules.map(Number).join('');
  return [...row.matchAll(/1+/g)].map(({ 0: run, index }) => `M${index} ${y}h${run.length}v1h-${run.length}z`);
}

function qrCodeSvg(text: string): string {
  // The border is already part of size and data, so the runs need no offset. flatMap passes the
  // row's index to darkRuns as y.
  const { size, data } = encode(text, { ecc: 'M', border: 2 });
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${IMAGE_SIZE}" height="${IMAGE_SIZE}"`,
    ` viewBox="0 0 ${size} ${size}" shape-rendering="crispEdges">`,
    `<path fill="#ffffff" d="M0 0h${size}v${size}H0z"/>`,
    `<path fill="#181712" d="${data.flatMap(darkRuns).join('')}"/>`,
    '</svg>',
  ].join('');
}

export function registerReceiptShareCode(router: Router): void {
  router.get('/api/mobile/receipt-share-qr', ({ query, headers }, reply) => {
    const link = trimmed(query.data);
    invariant(isReceiptLink(link, headers.host), 'INVALID_RECEIPT_SHARE_LINK', '凭证分享链接无效');
    const image = qrCodeSvg(link);
    reply.headers(IMAGE_HEADERS).send(image);
  });
}
