import { cutText } from '#runtime/text.ts';

const SENSITIVE_NAME = /password|token|secret|key|cert|id.?card|bank.?account|mobile|tel|phone|address/i;

const LIMITS = { text: 500, items: 30, entries: 60 };
const NO_LIMITS = { text: Infinity, items: Infinity, entries: Infinity };
const SHORTENED_LEVELS = 5;

/** A request body as the audit may keep it: shortened near the top, and without secrets at any depth. */
export function sanitizedAuditDetail(value: unknown, level = 0): unknown {
  const limits = level < SHORTENED_LEVELS ? LIMITS : NO_LIMITS;
  const sanitized = (inner: unknown) => sanitizedAuditDetail(inner, level + 1);
  if (typeof value === 'string') return cutText(value, limits.text);
  if (Array.isArray(value)) return value.slice(0, limits.items).map(sanitized);
  if (typeof value !== 'object' || value === null) return value;
  const entries = Object.entries(value).slice(0, limits.entries);
  return Object.fromEntries(
    entries.map(([name, inner]) => [name, SENSITIVE_NAME.test(name) ? '[REDACTED]' : sanitized(inner)]),
  );
}
