import {
  type ButtonHTMLAttributes,
  type FocusEvent,
  type InputHTMLAttributes,
  type ReactNode,
  type TextareaHTMLAttributes,
  useState,
} from 'react';
import type { DayRange } from './dates.ts';
import { isBlank } from './entries.ts';

interface ButtonProps extends Omit<ButtonHTMLAttributes<HTMLButtonElement>, 'onClick'> {
  tone?: 'primary' | 'secondary' | 'danger' | 'icon';
  onClick?: () => void;
}

/** A button that submits no form unless its `type` says so. */
export function Button({ tone = 'secondary', className, onClick, ...attributes }: ButtonProps) {
  const classes = className ? `${tone}-button ${className}` : `${tone}-button`;
  return <button type="button" className={classes} onClick={onClick && (() => onClick())} {...attributes} />;
}

interface Labelled {
  label: ReactNode;
  /** Every entry is reported as text, also that of a number or a date. */
  onChange: (value: string) => void;
}

interface InputProps extends Pick<Labelled, 'onChange'>, Omit<InputHTMLAttributes<HTMLInputElement>, 'onChange'> {
  /** Follows the entry, such as "%". */
  unit?: string;
  /** What the caller makes of the text, where it holds that as a number; see `numberEntry`. */
  read?: (text: string) => number;
}

/**
 * An entry without a label of its own: it needs an `aria-label`, or a label around it. A number's text stays as it was
 * typed while it reads as the caller's number, or "2.0" would become 2 on the way to "2.05".
 */
export function Input({ value, read, onChange, onBlur, unit, type = 'text', ...attributes }: InputProps) {
  const [typed, setTyped] = useState<string>();
  const isKept = typed !== undefined && read?.(typed) === value;
  if (typed !== undefined && !isKept) setTyped(undefined);

  function change(text: string): void {
    if (read) setTyped(text);
    onChange(text);
  }

  /** A field that is left shows what the caller made of the text: 21 for "20.5" in whole numbers. */
  function leave(event: FocusEvent<HTMLInputElement>): void {
    if (isKept && (isBlank(typed) || Number(typed) !== value)) setTyped(undefined);
    onBlur?.(event);
  }

  const input = (
    <input
      type={type}
      {...attributes}
      value={isKept ? typed : value}
      onChange={(event) => change(event.target.value)}
      onBlur={read ? leave : onBlur}
    />
  );
  if (!unit) return input;
  return (
    <span className="with-unit">
      {input}
      <span>{unit}</span>
    </span>
  );
}

export type FieldProps = Labelled & InputProps & { hint?: string };

// The host finds a control's name in the label around it, so each control lies inside its label.
export function Field({ label, hint, ...input }: FieldProps) {
  return (
    <label className="field">
      <span>{label}</span>
      <Input {...input} />
      {hint && <small>{hint}</small>}
    </label>
  );
}

export function Checkbox({
  label,
  value,
  onChange,
}: {
  label: string;
  value: boolean;
  onChange: (value: boolean) => void;
}) {
  return (
    <label className="checkbox">
      <input type="checkbox" checked={value} onChange={(event) => onChange(event.target.checked)} />
      <span>{label}</span>
    </label>
  );
}

type TextAreaProps = Labelled & Omit<TextareaHTMLAttributes<HTMLTextAreaElement>, 'onChange'>;

export function TextArea({ label, onChange, ...attributes }: TextAreaProps) {
  return (
    <label className="field wide">
      <span>{label}</span>
      <textarea {...attributes} onChange={(event) => onChange(event.target.value)} />
    </label>
  );
}

export interface Option<Value extends string = string> {
  value: Value;
  label: string;
}

/** The options of a table from value to label. */
export function optionsOf<Value extends string>(labels: Readonly<Record<Value, string>>): Option<Value>[] {
  return (Object.keys(labels) as Value[]).map((value) => ({ value, label: labels[value] }));
}

export function Options({ options }: { options: readonly Option[] }) {
  // A value may be offered twice, so an option is known by its place.
  return options.map((option, place) => (
    <option key={place} value={option.value}>
      {option.label}
    </option>
  ));
}

interface SelectProps<Value extends string> {
  label: ReactNode;
  value: Value;
  options: readonly Option<Value>[];
  onChange: (value: Value) => void;
  /** The text of a first option with the empty value, such as "请选择". */
  placeholder?: string;
  disabled?: boolean;
  'aria-label'?: string;
}

export function Select<Value extends string>(props: SelectProps<Value>) {
  const { label, options, onChange, placeholder, ...attributes } = props;
  return (
    <label className="field">
      <span>{label}</span>
      <select {...attributes} onChange={(event) => onChange(event.target.value as Value)}>
        {placeholder !== undefined && <option value="">{placeholder}</option>}
        <Options options={options} />
      </select>
    </label>
  );
}

export function Period({ value, onChange }: { value: DayRange; onChange: (value: DayRange) => void }) {
  return (
    <div className="period">
      <input type="date" value={value.start} onChange={(event) => onChange({ ...value, start: event.target.value })} />
      <span>至</span>
      <input type="date" value={value.end} onChange={(event) => onChange({ ...value, end: event.target.value })} />
    </div>
  );
}
