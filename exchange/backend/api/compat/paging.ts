import { clampInteger, type Page, readNumberedPage } from '../../domain/paging.ts';
import { first } from '../request-fields.ts';
import type { MemberCall } from './member-call.ts';

interface PageSizes {
  standard: number;
  cap: number;
}

/** A size of 0, or one that is not a number, is the standard size. */
export const pageWindow = (currentPage: unknown, pageSize: unknown, { standard, cap }: PageSizes): Page =>
  readNumberedPage({ currentPage, pageSize }, standard, cap);

/** The oldest endpoints differ: a size of 0 is 1, and one that is not a number leaves the paging to the service. */
export function legacyPageWindow(page: unknown, size: unknown, sizes: PageSizes): Partial<Page> {
  const wanted = Number(first(size, sizes.standard));
  return Number.isNaN(wanted) ? {} : pageWindow(page, Math.max(wanted, 1), sizes);
}

/** The row limit of the lists that have no pages. */
export const rowLimit = ({ field }: MemberCall) => clampInteger(field('request_num', 'page_size'), 1000, 1, 1000);
