import type { Context } from 'hono';

/** A request's JSON object, whose members are unknown until a reader has checked them. */
export type Body = Partial<Record<string, unknown>>;

export const asBody = (value: unknown): Body => (typeof value === 'object' && value !== null ? value : {});

export const bodyOf = async (c: Context): Promise<Body> => asBody(await c.req.json().catch(() => null));
