/** An ORDER BY term that puts the listed values first, in their order. Both come from code. */
export function rankSql(column: string, values: readonly string[]): string {
  const ranks = values.map((value, rank) => `WHEN '${value}' THEN ${rank}`);
  return `CASE ${column} ${ranks.join(' ')} ELSE ${values.length} END`;
}
