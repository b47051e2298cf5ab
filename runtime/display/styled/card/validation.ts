import { askToCheckInput, type Control, controlsOf, isOutOfRange } from '../../document/controls.ts';
import { isDisabled } from '../../document/nodes.ts';

const EMAIL_ADDRESS = /^[^@\s]+@[^@\s]+\.[^@\s]+$/;

function isMissing(control: Control): boolean {
  if (!control.hasAttribute('required')) return false;
  return control.getAttribute('type') === 'checkbox' ? !control.hasAttribute('checked') : !control.value.trim();
}

function isMalformed(control: Control): boolean {
  const { value } = control;
  const type = control.getAttribute('type');
  if (!value) return false;
  return (
    value.length < Number(control.getAttribute('minlength')) ||
    (type === 'email' && !EMAIL_ADDRESS.test(value)) ||
    (type === 'number' && isOutOfRange(control, Number(value)))
  );
}

/** Whether a form may be submitted. When it may not, the user is told, and taken to the first control at fault. */
export function validateForm(form: Element): boolean {
  const failing = controlsOf(form).find(
    (control) => !isDisabled(control) && (isMissing(control) || isMalformed(control)),
  );
  if (!failing) return true;
  askToCheckInput();
  failing.focus();
  return false;
}
