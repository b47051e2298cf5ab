import type { Handler, Router } from '../system/router.ts';

/** Registers a table whose keys read "METHOD path", each row through the table's interpreter. */
export function registerTable<Row>(router: Router, table: Record<string, Row>, interpret: (row: Row) => Handler): void {
  for (const [key, row] of Object.entries(table)) {
    const [method = '', url = ''] = key.split(' ');
    router.route({ method, url, handler: interpret(row) });
  }
}
