/*
 * Holds what the seed sections share: the test for an empty table and the actor named in their
 * commands.
 */
import { queryNumber } from '../../db/query.ts';
import type { ExchangeService } from '../../exchange-service.ts';

export const hasRows = ({ db }: ExchangeService, table: string): boolean =>
  queryNumber(db, `SELECT EXISTS (SELECT 1 FROM ${table})`) === 1;

export const SEED_ACTOR = 'system-seed';
