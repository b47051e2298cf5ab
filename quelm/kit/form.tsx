import { type ComponentProps, createContext, type SyntheticEvent, use } from 'react';
import { Button } from './controls.tsx';

const FormDisabled = createContext(false);

interface FormProps extends Omit<ComponentProps<'form'>, 'onSubmit'> {
  /** Stops the form itself as well as its `SubmitButton`: a host can submit a form without its button. */
  disabled: boolean;
  onSend(): unknown;
}

export function Form({ disabled, onSend, ...props }: FormProps) {
  function submit(event: SyntheticEvent): void {
    event.preventDefault();
    if (!disabled) onSend();
  }

  return (
    <FormDisabled value={disabled}>
      <form {...props} onSubmit={submit} />
    </FormDisabled>
  );
}

export function SubmitButton(props: Pick<ComponentProps<typeof Button>, 'className' | 'mark' | 'children'>) {
  return <Button {...props} type="submit" tone="primary" disabled={use(FormDisabled)} />;
}
