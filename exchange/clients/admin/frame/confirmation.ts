import {
  byId,
  closeDialog,
  controlValue,
  draw,
  focusSoon,
  openDialog,
  setShown,
  setTexts,
} from '../../shared/elements.ts';
import { onDismiss, onSubmit } from '../../shared/events.ts';
import { facts } from '../../shared/pieces.ts';
import type { AdminContext } from './context.ts';
import { toastError } from './toast.ts';

export interface ConfirmationRequest {
  kicker?: string;
  title?: string;
  summary?: string;
  /** What the operation touches. */
  objects?: readonly (readonly [label: string, value: string | number])[];
  /** An empty text hides the line. */
  impact?: string;
  tone?: 'standard' | 'warning' | 'danger' | 'high-risk';
  confirmLabel?: string;
  noteLabel?: string;
  notePlaceholder?: string;
  defaultNote?: string;
  requireNote?: boolean;
  minNoteLength?: number;
}

interface Confirmed {
  note: string;
}

const DIALOG = 'operation-confirmation-dialog';
const NOTE = 'operation-confirmation-note';

const DEFAULTS: Required<ConfirmationRequest> = {
  kicker: 'OPERATION CONFIRMATION',
  title: '确认执行此操作',
  summary: '请核对操作对象与影响后继续。',
  objects: [],
  impact: '操作结果会写入管理审计日志。',
  tone: 'standard',
  confirmLabel: '确认执行',
  noteLabel: '操作说明',
  notePlaceholder: '填写本次操作的依据或处理结论',
  defaultNote: '',
  requireNote: false,
  minNoteLength: 2,
};

function withDefaults(request: ConfirmationRequest): Required<ConfirmationRequest> {
  const given = Object.entries(request).filter(([, value]) => value !== undefined);
  return { ...DEFAULTS, ...Object.fromEntries(given) };
}

function fillDialog(request: Required<ConfirmationRequest>): void {
  const minimum = String(Math.max(1, request.minNoteLength));
  const dialog = byId(DIALOG);
  dialog.setAttribute('data-tone', request.tone);
  dialog.setAttribute('data-require-note', String(request.requireNote));
  dialog.setAttribute('data-min-note-length', minimum);

  setTexts({
    'operation-confirmation-kicker': request.kicker,
    'operation-confirmation-title': request.title,
    'operation-confirmation-summary': request.summary,
    'operation-confirmation-impact': request.impact,
    'operation-confirmation-note-label': request.noteLabel,
    'operation-confirmation-submit': request.confirmLabel,
  });
  draw('operation-confirmation-objects', facts(request.objects));
  setShown('operation-confirmation-impact', request.impact !== '');
  setShown('operation-confirmation-note-field', request.requireNote);

  const note = byId<HTMLTextAreaElement>(NOTE);
  note.value = request.defaultNote;
  // The validity check does not skip a hidden box.
  note.required = request.requireNote;
  note.setAttribute('placeholder', request.notePlaceholder);
  note.setAttribute('minlength', request.requireNote ? minimum : '0');
}

export function settleOperationConfirmation(admin: AdminContext, result?: Confirmed): void {
  const answer = admin.pendingConfirmation;
  admin.pendingConfirmation = undefined;
  closeDialog(DIALOG);
  answer?.(result);
}

/** Answers nothing when the administrator backs out, or when a newer request takes the dialog. */
export function requestOperationConfirmation(
  admin: AdminContext,
  request: ConfirmationRequest,
): Promise<Confirmed | undefined> {
  settleOperationConfirmation(admin);
  fillDialog(withDefaults(request));
  openDialog(DIALOG);
  focusSoon(request.requireNote ? NOTE : 'operation-confirmation-submit');
  return new Promise((resolve) => {
    admin.pendingConfirmation = resolve;
  });
}

function submitOperationConfirmation(admin: AdminContext): void {
  const dialog = byId(DIALOG);
  const note = controlValue(NOTE).trim();
  const minimum = Number(dialog.getAttribute('data-min-note-length')) || 1;
  const isTooShort = dialog.getAttribute('data-require-note') === 'true' && note.length < minimum;
  if (isTooShort) toastError(`操作说明至少填写 ${minimum} 个字`);
  else settleOperationConfirmation(admin, { note });
}

export function bindConfirmationDialog(admin: AdminContext): void {
  onSubmit('operation-confirmation-form', () => submitOperationConfirmation(admin));
  onDismiss(DIALOG, ['operation-confirmation-close', 'operation-confirmation-cancel'], () =>
    settleOperationConfirmation(admin),
  );
}
