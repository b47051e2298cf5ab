import { creative } from '../../domain/creative-state.ts';
import { insertMention } from '../../domain/mentions.ts';
import { translate } from '../../locale/locale.ts';
import { BLUR_EVENTS, FOCUS_EVENTS, listen } from '../elements.ts';

const HINT_FLAG = 'data-empty-prompt-hint';

/** The text area of the current purpose's outline. What it shows is stored, unless it is a hint or a notice. */
export class OutlineField {
  private notice = false;
  /** Where the app has put the caret. */
  private caret = 0;
  /** Where a host may still have it that was not told, until the user is back in the field. */
  private outdatedCaret?: number;

  constructor(private readonly field: HTMLTextAreaElement) {
    listen(field, ['input', ...FOCUS_EVENTS], () => {
      this.outdatedCaret = undefined;
    });
    listen(field, 'input', (event) => {
      // A host need not say where it has the caret.
      if (!('selectionStart' in event)) this.moveCaret();
      this.write(field.value);
    });
    listen(field, FOCUS_EVENTS, () => {
      if (this.showsHint) this.write('');
    });
    // A host may keep its caret while the app replaces the text, and report it once the field is left.
    listen(field, BLUR_EVENTS, () => {
      if (field.selectionStart === this.outdatedCaret) this.moveCaret(this.caret);
    });
    this.show(creative.easyVideoPrompt);
  }

  /** What the user sees as the outline; a hint is none, and a notice only covers the stored one. */
  get text(): string {
    if (this.notice) return creative.easyVideoPrompt;
    return this.showsHint ? '' : this.field.value;
  }

  /** The same, but an empty field stands for the stored outline. */
  get textOrStored(): string {
    return this.showsHint ? '' : this.text || creative.easyVideoPrompt;
  }

  set disabled(disabled: boolean) {
    this.field.disabled = disabled;
  }

  get showsNotice(): boolean {
    return this.notice;
  }

  private get showsHint(): boolean {
    return this.field.hasAttribute(HINT_FLAG);
  }

  write(outline: string): void {
    creative.setEasyVideoPrompt(outline);
    this.show(outline);
  }

  edit(change: (outline: string) => string): void {
    if (!this.showsHint && !this.notice) this.write(change(this.text));
  }

  /** Shows a text without storing it. A new one takes the caret behind it; one that was just typed is there already. */
  show(text: string): void {
    this.notice = false;
    this.field.removeAttribute(HINT_FLAG);
    this.field.classList.remove('is-hint');
    if (text !== this.field.value) {
      this.outdatedCaret = Math.min(this.outdatedCaret ?? this.field.selectionStart ?? 0, text.length);
      this.field.value = text;
      this.moveCaret();
    }
    this.field.style.height = `${this.field.scrollHeight}px`;
  }

  showHint(): void {
    creative.setEasyVideoPrompt('');
    this.show(translate('先写点题材吧，我才好帮你妙笔生花～'));
    this.field.setAttribute(HINT_FLAG, 'true');
    this.field.classList.add('is-hint');
  }

  /** Covers the outline and locks the field. */
  showNotice(text: string): void {
    this.show(text);
    this.notice = true;
    this.disabled = true;
  }

  private moveCaret(caret = this.field.value.length): void {
    this.caret = caret;
    this.field.setSelectionRange(caret, caret);
  }

  insertMention(mention: string): void {
    const { selectionStart, selectionEnd } = this.field;
    const { text, caret } = insertMention(this.text, mention, selectionStart ?? undefined, selectionEnd ?? undefined);
    this.write(text);
    this.moveCaret(caret);
    // Under a finger, the focus would raise the keyboard over the buttons.
    if (!matchMedia('(pointer: coarse)').matches) this.field.focus({ preventScroll: true });
  }
}
