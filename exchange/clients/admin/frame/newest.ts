/** One read can overtake another. What is shown is the answer to the newest question, and only to whoever asked it. */

import type { AdminContext } from './context.ts';
import type { Loaded } from './store.ts';

/** The kind of every read that ends in a dialog. Leaving the view overtakes it too. */
export const OPENED_DIALOG = 'dialog';

const questions = new Map<string, number>();

/** Makes a new question of a kind, so that the answers to the earlier ones are dropped. */
export function overtake(kind: string): number {
  const question = (questions.get(kind) ?? 0) + 1;
  questions.set(kind, question);
  return question;
}

/** Shows the answer of a read. An answer or failure that comes after a newer read of its kind, or a sign-out, is dropped. */
export async function showNewest<Answer>(
  admin: AdminContext,
  kind: string,
  read: Promise<Answer>,
  show: (answer: Answer) => void,
): Promise<void> {
  const { key } = admin;
  const question = overtake(kind);
  const isOvertaken = () => questions.get(kind) !== question || admin.key !== key;
  try {
    const answer = await read;
    if (!isOvertaken()) show(answer);
  } catch (error) {
    if (!isOvertaken()) throw error;
  }
}

/** Has the full loads under way leave a record alone, since their answers are older than what it holds now. */
export function keepFromLoads({ loads }: AdminContext, field: keyof Loaded): void {
  for (const load of loads) load.add(field);
}

/** As `showNewest`, for a view's own read of a record that full loads read too. */
export function readRecord<Field extends keyof Loaded>(
  admin: AdminContext,
  field: Field,
  read: Promise<NonNullable<Loaded[Field]>>,
  show: (record: NonNullable<Loaded[Field]>) => void,
): Promise<void> {
  return showNewest(admin, field, read, (record) => {
    const loaded: Loaded = admin.store;
    loaded[field] = record;
    keepFromLoads(admin, field);
    show(record);
  });
}
