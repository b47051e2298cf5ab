import type { AdminView } from '../frame/context.ts';

/** In the order in which a full load draws them. */
export const VIEWS: readonly AdminView[] = [];
