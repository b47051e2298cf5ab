const FIRST_ROW = 0xb0;
const LAST_ROW = 0xd7;
const [FIRST_CELL, LAST_CELL] = [0xa1, 0xfe];

/** The 3755 characters in everyday use, which the Chinese character standard lists first. */
function commonCharacters(): string[] {
  const decoder = new TextDecoder('gb2312');
  const characters: string[] = [];
  for (let row = FIRST_ROW; row <= LAST_ROW; row++) {
    for (let cell = FIRST_CELL; cell <= LAST_CELL; cell++) characters.push(decoder.decode(Uint8Array.of(row, cell)));
  }
  return characters.filter((character) => /^\p{Script=Han}$/u.test(character));
}

/** These characters as zh-CN sorts them. Script engines have no collation of their own. */
export const CHARACTER_ORDER = commonCharacters().sort(new Intl.Collator('zh-CN').compare).join('');
