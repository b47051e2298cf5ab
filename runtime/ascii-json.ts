const BEYOND_ASCII = /[\u0080-\uffff]/;
const RUNS_BEYOND_ASCII = /[\u0080-\uffff]+/g;

function escaped(run: string): string {
  let text = '';
  for (let index = 0; index < run.length; index++) text += `\\u${run.charCodeAt(index).toString(16).padStart(4, '0')}`;
  return text;
}

/**
 * JSON text with all that is not ASCII escaped. An engine keeps such a text in one byte a character and hands it to the
 * host as it is; one Chinese character would double the size of the whole text, and have it copied to be sent.
 */
export function asciiJson(value: object): string {
  const json = JSON.stringify(value);
  return BEYOND_ASCII.test(json) ? json.replace(RUNS_BEYOND_ASCII, escaped) : json;
}
