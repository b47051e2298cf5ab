/*
 * Builds the sheet that asks for a reason before something is cancelled or revoked. The reason is
 * picked from a list or, for the last option, typed into a note field that stays hidden until that
 * option is chosen. On confirming, the reason is read from the fields, checked for length and
 * passed to the caller's `onConfirm`.
 */
import { html } from '#runtime/markup.ts';
import { byId, fieldValue } from '../../shared/elements.ts';
import { type Row, rows, warning } from '../kit/blocks.ts';
import { field, input, optionList, select } from '../kit/fields.ts';
import { openSheet, type Sheet } from './sheet.ts';

const OTHER = 'OTHER';
const SHORTEST_REASON = 2;

/** A sheet that takes something back and records why: one of the listed reasons, or a note. */
interface ReasonSheet extends Omit<Sheet, 'body' | 'onConfirm'> {
  /** Begins the ids of the two fields. */
  subject: 'pickup' | 'pre-auction' | 'venue';
  verb: '取消' | '撤销';
  summary: Row[];
  reasons: string[];
  /** Where the reason will be recorded. */
  hint: string;
  notice: string;
  onConfirm(reason: string): unknown;
}

function cancellationReason(selectId: string, noteId: string): string {
  const chosen = fieldValue(selectId);
  // A listed reason is its own value, so only `OTHER` makes the note count. Text left in a note
  // that was hidden again is ignored.
  return chosen === OTHER ? fieldValue(noteId) : chosen;
}

export function openReasonSheet({ subject, verb, summary, reasons, hint, notice, onConfirm, ...sheet }: ReasonSheet) {
  const [selectId, noteId] = [`${subject}-cancel-reason`, `${subject}-cancel-note`];
  const options = [...reasons.map((reason) => ({ value: reason, label: reason })), { value: OTHER, label: '其他原因' }];
  const reasonField = field({ label: `${verb}原因`, hint, control: select({ id: selectId }, optionList(options)) });
  const noteField = field({
    label: '原因说明',
    hint: `至少 ${SHORTEST_REASON} 个字符`,
    control: input({ id: noteId, maxlength: 120, placeholder: `请输入${verb}原因` }),
    className: 'cancel-note-field',
    hidden: true,
  });

  openSheet({
    ...sheet,
    body: html`${rows(summary)}${reasonField}${noteField}${warning(notice)}`,
    onConfirm() {
      const reason = cancellationReason(selectId, noteId);
      // The throw reaches `confirmSheet`, which shows it as a toast and leaves the sheet open. A
      // one-character note stops here, before the caller's command is sent.
      if (reason.length < SHORTEST_REASON) throw new Error(`${verb}原因至少需要 ${SHORTEST_REASON} 个字符`);
      return onConfirm(reason);
    },
  });
}

export function showNoteForOtherReason(reason: string): void {
  // The change listener calls this after the sheet is built; without a note field in the sheet it
  // does nothing.
  byId('sheet-body')
    .querySelector('.cancel-note-field')
    ?.toggleAttribute('hidden', reason !== OTHER);
}
