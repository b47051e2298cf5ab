import type { MarkupValue } from '#runtime/markup.ts';
import { type Answer, api, type RequestOptions, type Route } from '../frame/api.ts';
import type { AdminContext } from '../frame/context.ts';
import type { FormSelections, Store } from '../frame/store.ts';

export type Selection = keyof FormSelections;

interface FormLayout {
  kicker: string;
  title: string;
  submit: string;
  /** Replaces the title in the dialog's head. */
  heading?(store: Store): string;
  fields(store: Store): MarkupValue;
  /** Adds the listeners of the fields, at every opening. */
  bind?(store: Store): void;
  /** The selections that are cleared for a new record, and after a save. */
  selections?: readonly Selection[];
}

interface FormTarget<Name extends Route> {
  route: Name | ((store: Store) => Name);
  /** The route's path parameters, read from the selection when the form is sent. */
  params?(store: Store): readonly (string | number)[];
  /** Without this, the title followed by "成功". */
  success?(answer: Answer<Name>): string;
}

interface FormDefinition extends FormLayout {
  /** Answers the text that reports the result. */
  send(admin: AdminContext, request: RequestOptions): Promise<string>;
}

export function defineForm<Name extends Route>(form: FormLayout & FormTarget<Name>): FormDefinition {
  const { route, params, success, ...layout } = form;
  return {
    ...layout,
    async send(admin, request) {
      const target = typeof route === 'function' ? route(admin.store) : route;
      const answer = await api(admin, target, { ...request, params: params?.(admin.store) });
      return success?.(answer) ?? `${layout.title}成功`;
    },
  };
}

/** The record of a form that only a row can open. */
export function selected<Name extends Selection>(store: Store, selection: Name): NonNullable<Store[Name]> {
  const record = store[selection];
  if (!record) throw new Error(`The form was opened without ${selection}`);
  return record;
}

/** The result of a form whose route only files a request for a second administrator. */
export const requestFiled = ({ request_no }: { request_no: string }): string => `复核申请已提交：${request_no}`;
