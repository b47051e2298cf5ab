/**
 * What each route answers when it succeeds, derived from the route tables. The front ends compile against these, so a
 * field that is renamed here fails their build. This module holds types only.
 */

import type { adminRoutes } from './admin/admin-routes.ts';
import type { compatRoutes } from './compat/compat-routes.ts';
import type { Decoded, JsonText } from './json-text.ts';
import type { teamRoutes } from './team-routes.ts';

type CompatTable = typeof compatRoutes;
type AdminTable = typeof adminRoutes;
type TeamTable = typeof teamRoutes;

/** A handler's result as a client reads it: one that is JSON text already arrives as what it holds. */
type Received<Result> = Result extends JsonText<infer Value> ? Value : Result;

/** By path, as in `MemberAnswers['/619014.htm']`: the numbered endpoints and their kin under /api/mobile/. */
export type MemberAnswers = { [Path in keyof CompatTable]: ReturnType<CompatTable[Path]> };

/** What an answer's `data` text holds, for the endpoints that have one. Some leave `data` out when there is no row. */
export type MemberData<Path extends keyof MemberAnswers> = MemberAnswers[Path] extends { data?: infer Text }
  ? Decoded<Text>
  : never;

/** One element of an answer's `data` list, as in `MemberRow<'/310981.htm'>`. */
export type MemberRow<Path extends keyof MemberAnswers> = MemberData<Path> extends readonly (infer Row)[] ? Row : never;

/** By method and pattern, as in `AdminAnswers['GET /api/admin/work-items/:workNo']`. A file is a `string`. */
export type AdminAnswers = { [Route in keyof AdminTable]: Received<Awaited<ReturnType<AdminTable[Route]['handle']>>> };

/** By method and pattern: the leaders' routes under /api/team/ and the member's under /api/mobile/team-. */
export type TeamAnswers = { [Route in keyof TeamTable]: NonNullable<ReturnType<TeamTable[Route]>> };
