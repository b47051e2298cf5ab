import type { ComponentProps, ReactNode } from 'react';
import { classes } from './classes.ts';
import type { CurrentApplication } from './use-current-application.ts';

// The runtime calls both `onChange` and `onInput` for one edit, so each field attaches only the first.
interface ValueProps {
  value: string;
  onValue(value: string): void;
}

interface FieldProps extends ValueProps {
  label: string;
}

interface Option {
  value: string;
  label: string;
}

/** The options of a table of labels, or of a list of values that are their own labels. */
export function optionsOf(source: readonly string[] | Readonly<Record<string, string>>): Option[] {
  const pairs = Array.isArray(source) ? source.map((value) => [value, value]) : Object.entries(source);
  return pairs.map(([value, label]) => ({ value, label }));
}

function Field({ label, hint, children }: { label: string; hint?: string; children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control is among the children
    <label className="field">
      <span className="field-label">{label}</span>
      {children}
      {hint && <small>{hint}</small>}
    </label>
  );
}

/** A text field without a visible label; give it an `aria-label`. */
export function TextInput({ onValue, ...props }: ValueProps & ComponentProps<'input'>) {
  return <input {...props} onChange={(event) => onValue(event.target.value)} />;
}

type TextFieldProps = FieldProps & ComponentProps<'input'> & { hint?: string; unit?: string };

export function TextField({ label, hint, unit, ...props }: TextFieldProps) {
  const input = <TextInput {...props} />;
  return (
    <Field label={label} hint={hint}>
      {unit ? (
        <span className="field-with-unit">
          {input}
          <b>{unit}</b>
        </span>
      ) : (
        input
      )}
    </Field>
  );
}

type TextAreaFieldProps = FieldProps & ComponentProps<'textarea'> & { counted?: boolean };

export function TextAreaField({ label, counted, onValue, ...props }: TextAreaFieldProps) {
  return (
    <Field label={label} hint={counted ? `${props.value.length}/${props.maxLength}` : undefined}>
      <textarea rows={3} {...props} onChange={(event) => onValue(event.target.value)} />
    </Field>
  );
}

type SelectProps = ValueProps & ComponentProps<'select'> & { options: readonly Option[] };

/** A list without a visible label; give it an `aria-label`. */
export function Select({ options, onValue, ...props }: SelectProps) {
  return (
    <select {...props} onChange={(event) => onValue(event.target.value)}>
      {options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.label}
        </option>
      ))}
    </select>
  );
}

export function SelectField({ label, ...props }: FieldProps & SelectProps) {
  return (
    <Field label={label}>
      <Select {...props} />
    </Field>
  );
}

interface ApplicationSelectProps {
  current: CurrentApplication;
  label: string;
  /** The only option while there is no application. */
  emptyLabel: string;
  disabledWhenEmpty?: boolean;
}

export function ApplicationSelect({ current, label, emptyLabel, disabledWhenEmpty = true }: ApplicationSelectProps) {
  const options = current.applications.map(({ id, brand, applicationCode }) => ({
    value: id,
    label: `${brand} · ${applicationCode}`,
  }));
  const empty = options.length === 0;
  return (
    <SelectField
      label={label}
      options={empty ? [{ value: '', label: emptyLabel }] : options}
      disabled={empty && disabledWhenEmpty}
      value={current.applicationId}
      onValue={current.selectApplication}
    />
  );
}

const toggleListItem = (list: readonly string[], value: string) =>
  list.includes(value) ? list.filter((item) => item !== value) : [...list, value];

interface ToggleGroupProps {
  label: string;
  options: readonly Option[];
  chosen: readonly string[];
  onChosen(chosen: string[]): void;
  /** Draws a toggle's mark and label; by default they are one text. */
  caption?(mark: string, label: string): ReactNode;
}

/** A multiple choice that keeps the order in which its values were chosen. */
export function ToggleGroup({ label, options, chosen, onChosen, caption }: ToggleGroupProps) {
  return (
    <fieldset className="field">
      <legend className="field-label">{label}</legend>
      <div className="row">
        {options.map((option) => {
          const active = chosen.includes(option.value);
          const mark = active ? '✓' : '+';
          return (
            <button
              key={option.value}
              type="button"
              className={classes('toggle', active && 'active')}
              onClick={() => onChosen(toggleListItem(chosen, option.value))}
            >
              {caption ? caption(mark, option.label) : `${mark} ${option.label}`}
            </button>
          );
        })}
      </div>
    </fieldset>
  );
}
