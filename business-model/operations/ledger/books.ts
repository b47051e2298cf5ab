import { api } from '../../api/api.ts';
import type { Project } from '../../domain/project.ts';
import { newestFirst } from '../../kit/lists.ts';
import { readAll } from '../../kit/use-loader.ts';

export function loadBooks({ tenantId, id, modelType }: Project) {
  return readAll({
    parties: api.parties(tenantId, id),
    orders: api.commerceOrders(tenantId, id).then(newestFirst),
    volumes: api.volumeLedger(tenantId, id).then(newestFirst),
    earnings: api.earningLedger(tenantId, id).then(newestFirst),
    positions: modelType === 'binary_network' ? api.binaryPositions(tenantId, id) : [],
  });
}

export type LedgerBooks = Awaited<ReturnType<typeof loadBooks>>;

export const emptyBooks: LedgerBooks = { parties: [], orders: [], volumes: [], earnings: [], positions: [] };
