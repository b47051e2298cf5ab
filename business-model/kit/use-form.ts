import { useState } from 'react';

/** The entries of one form. `<Field label="姓名" {...form.bind('name')} />` ties a control to an entry. */
export function useForm<Values extends object>(initial: Values | (() => Values)) {
  const [values, setValues] = useState(initial);

  /** Give a function where the changes depend on entries that the user may have edited since this draw. */
  function update(changes: Partial<Values> | ((current: Values) => Partial<Values>)): void {
    setValues((current) => ({ ...current, ...(typeof changes === 'function' ? changes(current) : changes) }));
  }

  function bind<Name extends keyof Values>(name: Name) {
    return {
      value: values[name],
      onChange: (value: Values[Name]) => setValues((current) => ({ ...current, [name]: value })),
    };
  }

  /** Back to `initial` as the caller gives it now. */
  const reset = () => setValues(typeof initial === 'function' ? initial() : initial);

  /** Makes the changes that follow the sending of `sent`, unless the user has typed something else since. */
  function finish(sent: Values, changes: Partial<Values>): void {
    const names = Object.keys(sent) as (keyof Values)[];
    setValues((current) =>
      names.every((name) => current[name] === sent[name]) ? { ...current, ...changes } : current,
    );
  }

  return { values, bind, update, reset, finish };
}
