import { setMarkup } from '#runtime/markup.ts';
import { byId, closeDialog, openDialog, queryAll, setTexts, whileBusy } from '../../shared/elements.ts';
import { on, onClick, onDismiss, onSubmit } from '../../shared/events.ts';
import { newIdempotencyKey } from '../../shared/requests.ts';
import { runCommand } from '../frame/commands.ts';
import type { AdminContext } from '../frame/context.ts';
import { can } from '../frame/gating.ts';
import { ACTION_PERMISSIONS } from '../frame/roles.ts';
import type { Store } from '../frame/store.ts';
import { toastError } from '../frame/toast.ts';
import { type FormType, formDefinitions } from './catalogue.ts';
import type { Selection } from './definition.ts';

const DIALOG = 'form-dialog';

/** Opens a form on the store's selection as it stands. */
export function openForm(admin: AdminContext, type: FormType): void {
  const permission = ACTION_PERMISSIONS[type];
  if (permission && !can(admin, permission)) {
    toastError(`当前角色无权执行 ${permission} 操作`);
    return;
  }

  const { store } = admin;
  const form = formDefinitions[type];
  store.formType = type;
  setTexts({
    'dialog-kicker': form.kicker,
    'dialog-title': form.heading?.(store) ?? form.title,
    'dialog-submit': form.submit,
  });
  setMarkup(byId('dialog-body'), form.fields(store));
  form.bind?.(store);
  openDialog(DIALOG);
}

function clearSelections({ store }: AdminContext, type: FormType): void {
  for (const selection of formDefinitions[type].selections ?? []) store[selection] = undefined;
}

/** Opens a form for a new record, whatever was edited before. */
export function openNewForm(admin: AdminContext, type: FormType): void {
  clearSelections(admin, type);
  openForm(admin, type);
}

/** Opens a form on a row's record, as it was just looked up in the store; without one, shows the refusal. */
export function openRecordForm<Name extends Selection>(
  admin: AdminContext,
  type: FormType,
  selection: Name,
  record: Store[Name],
  refusal: string,
): void {
  if (!record) {
    toastError(refusal);
    return;
  }
  admin.store[selection] = record;
  openForm(admin, type);
}

async function submitForm(admin: AdminContext, element: HTMLFormElement): Promise<void> {
  const type = admin.store.formType;
  if (!type) return;
  const form = formDefinitions[type];
  const request = { body: Object.fromEntries(new FormData(element)), idempotencyKey: newIdempotencyKey(type) };

  await runCommand(admin, async () => {
    const result = await whileBusy('dialog-submit', '处理中…', () => form.send(admin, request));
    closeDialog(DIALOG);
    clearSelections(admin, type);
    return result;
  });
}

export function bindFormDialog(admin: AdminContext): void {
  for (const button of queryAll('[data-action]')) {
    onClick(button, () => openNewForm(admin, button.dataset.action as FormType));
  }
  onSubmit('action-form', (form) => submitForm(admin, form));
  onDismiss(DIALOG, ['dialog-close', 'dialog-cancel']);
  // What was typed may include a key, which must not outlive the form however that ends.
  on(DIALOG, 'close', () => byId('dialog-body').replaceChildren());
}
