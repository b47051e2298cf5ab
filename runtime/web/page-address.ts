/** Page addresses come from outside, where a link may be cut off inside an escape. `URL` would raise on that. */
import { PLATFORM_ORIGIN } from '../settings.ts';

function isDecodable(text: string): boolean {
  try {
    decodeURIComponent(text);
    return true;
  } catch {
    return false;
  }
}

/** A query, given without its "?", less the parameters that cannot be decoded. */
export function readableQuery(query: string): string {
  return query.split('&').filter(isDecodable).join('&');
}

/** Parses the address of a page. A broken escape costs it only the parameter that holds it. */
export function parsePageAddress(address: string, base = PLATFORM_ORIGIN): URL {
  const readable = address.replace(/^([^?#]*\?)([^#]*)/, (_, path, query) => path + readableQuery(query));
  return new URL(readable, base);
}
