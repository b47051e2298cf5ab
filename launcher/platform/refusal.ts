import { HTTPException } from 'hono/http-exception';
import type { ContentfulStatusCode } from 'hono/utils/http-status';

/** Thrown anywhere below a route, it becomes the answer. The card service's errors carry a code; the others are texts. */
export function refusal(status: ContentfulStatusCode, error: string | { code: string; message: string }): Error {
  return new HTTPException(status, { res: Response.json({ error }, { status }) });
}

/** Refuses the request unless the condition holds. The message reaches the user as it stands. */
export function ensure(condition: unknown, message: string, status: ContentfulStatusCode = 409): asserts condition {
  if (!condition) throw refusal(status, message);
}
