import { cutText } from '#runtime/text.ts';
import { booleanFlag, isBlank, toFlag, trimmed } from '../domain/input.ts';
import type { SqlArgument } from '../system/node-services/database.ts';
import { placeholders } from './query.ts';

/** SQLite refuses a pattern of more than 50,000 bytes. */
const MAX_KEYWORD_LENGTH = 10_000;

/** Collects the conditions of a WHERE clause with their arguments. Columns and conditions come from code only. */
export class Filter {
  readonly args: SqlArgument[] = [];
  private readonly conditions: string[] = [];

  /** The clause with its "WHERE", or the empty text when nothing is filtered. */
  get sql(): string {
    return this.conditions.length ? `WHERE ${this.conditions.join(' AND ')}` : '';
  }

  where(condition: string, ...args: SqlArgument[]): this {
    this.conditions.push(`(${condition})`);
    this.args.push(...args);
    return this;
  }

  /** Adds the condition only when `wanted` is truthy. */
  when(wanted: unknown, condition: string, ...args: SqlArgument[]): this {
    return wanted ? this.where(condition, ...args) : this;
  }

  /** An exact match; a blank value filters nothing. */
  equals(column: string, value: SqlArgument): this {
    return this.when(!isBlank(value), `${column} = ?`, value);
  }

  /** As `equals`, whatever the letter case, which is how stock codes compare. */
  equalsIgnoringCase(column: string, value: SqlArgument): this {
    return this.when(!isBlank(value), `${column} = ? COLLATE NOCASE`, value);
  }

  /** A 0 or 1 column against a flag from a request; a blank value filters nothing. */
  flag(column: string, value: unknown): this {
    return this.when(!isBlank(value), `${column} = ?`, toFlag(booleanFlag(value)));
  }

  /** An empty list matches no row. */
  oneOf(column: string, values: readonly SqlArgument[]): this {
    return this.where(`${column} IN (${placeholders(values)})`, ...values);
  }

  /** Any of the columns contains the trimmed keyword, in which "%" and "_" are wildcards. */
  search(columns: readonly string[], query: unknown): this {
    const keyword = cutText(trimmed(query), MAX_KEYWORD_LENGTH);
    const condition = columns.map((column) => `${column} LIKE ?`).join(' OR ');
    return this.when(keyword, condition, ...columns.map(() => `%${keyword}%`));
  }

  /** The columns, read as one lower-cased text, contain the keyword, in which "%" and "_" are wildcards. */
  searchJoined(columns: readonly string[], keyword: string): this {
    return this.when(keyword, `LOWER(${columns.join(" || ' ' || ")}) LIKE ?`, `%${keyword}%`);
  }
}
