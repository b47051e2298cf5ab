/**
 * Request bodies that carry tens of megabytes of data URLs. As a text, such a body is copied several times on its way
 * to the host, and a single Chinese character doubles each copy. Here the data URLs are copied once.
 */
import { asciiJson } from '../ascii-json.ts';
import type { WebRequest } from '../protocol.ts';

const LONG_TEXT = 4096;
/** A quote, a backslash, or anything that is not printable ASCII. */
const NEEDS_ESCAPE = /[^ !#-[\]-~]/;

class JsonBody {
  /** The body's JSON, with `gap` in the place of each of `longTexts`. */
  readonly frame: string;
  /** Random, like a multipart boundary, so that no text of the body holds it. */
  readonly gap = `<${Math.random()}>`;
  readonly longTexts: string[] = [];

  constructor(value: object) {
    this.frame = JSON.stringify(value, (_key, member: unknown) => {
      if (typeof member !== 'string' || member.length < LONG_TEXT || NEEDS_ESCAPE.test(member)) return member;
      this.longTexts.push(member);
      return this.gap;
    });
  }
}

/** Reaches the host as `JSON.stringify(value)` would. Only a `fetch` that sends with `requestJson` takes it. */
export function jsonBody(value: object): BodyInit {
  return new JsonBody(value) as unknown as BodyInit;
}

/** The argument of the host's `fetch`, as JSON text. */
export function requestJson(request: Omit<WebRequest, 'body'> & { body: unknown }): string {
  const { body } = request;
  if (!(body instanceof JsonBody)) return JSON.stringify(request);

  const framed = asciiJson({ ...request, body: body.frame });
  // An engine can put off the copying of `+` until the whole length is known; `join` grows a buffer as it goes.
  return framed.split(body.gap).reduce((json, piece, index) => json + body.longTexts[index - 1] + piece);
}
