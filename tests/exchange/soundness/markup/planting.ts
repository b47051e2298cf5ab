import type Database from 'better-sqlite3';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { openExchangeDatabase } from '#launcher/testing/launch.ts';
import { requestOf } from '../hostile-input/attacks.ts';
import { COMMAND_SAMPLES } from '../hostile-input/samples.ts';
import { Target } from '../hostile-input/target.ts';

/** Leaves a quoted attribute of either kind, a text area and an option, adds an element, and tempts `replace`. */
export const PAYLOAD = `«" injected="1' injected='1></textarea></option><x-injected>$&$'&lt;»`;

/**
 * How the payload may be shown. The middle is open, because a message body loses its tags and an audit detail is
 * shown as JSON; the ends betray a text that was escaped twice or used as a replacement pattern.
 */
export const INTACT = /^«\\?" injected=.*\$&\$'(&lt;|<)»$/;

export const INJECTED = 'x-injected, [injected]';

const WRITTEN_BY_PEOPLE =
  /(name|label|title|subject|note|notes|remark|reason|description|address|summary|resolution|conclusion|objective|location|tel|phone|mobile|url|image)$/;
const KEY_NAME = /(username|period_label)$/;
const JSON_TEXT = /^(\{"|\[["{])/;
const CHINESE = /\p{Script=Han}/u;

/** A text is free when its field is named so, or when it is Chinese, as no code is. */
function planted(name: string, text: string): string {
  if (JSON_TEXT.test(text)) return JSON.stringify(JSON.parse(text), plantInJson);
  const isFree = CHINESE.test(text) || (WRITTEN_BY_PEOPLE.test(name) && !KEY_NAME.test(name));
  return isFree ? PAYLOAD + text : text;
}

const plantInJson = (name: string, value: unknown) => (typeof value === 'string' ? planted(name, value) : value);

function plantInEveryTable(database: Database.Database): void {
  database.function('planted', (name, text) => planted(String(name), String(text)));
  const columns = database.prepare<[], { owner: string; name: string }>(`
    SELECT tables.name AS owner, columns.name
    FROM sqlite_master AS tables, pragma_table_info(tables.name) AS columns
    WHERE tables.type = 'table' AND columns.type = 'TEXT'`);
  for (const { owner, name } of columns.all()) {
    // A column with a list of allowed values is passed over.
    database.exec(`UPDATE OR IGNORE ${owner} SET ${name} = planted('${name}', ${name}) WHERE ${name} IS NOT NULL`);
  }
}

/** Sends every command once, so that each kind of record exists, and then puts the payload into every free text. */
export function plantMarkup(app: AppDriver): void {
  const target = new Target(app);
  const commands = Object.values(COMMAND_SAMPLES).flatMap(Object.entries);
  // The second round leaves open records beside the cancelled and completed ones of the first.
  const openings = commands.filter(([route]) => !/cancel|status|reject|PATCH/.test(route));
  for (const [route, sample] of [...commands, ...openings])
    target.send(route, requestOf(route, target.slotsOf(sample)));
  plantInEveryTable(openExchangeDatabase(app));
}
