import type { ButtonHTMLAttributes, InputHTMLAttributes, ReactNode, TextareaHTMLAttributes } from 'react';
import type { DayRange } from './dates.ts';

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
}

/** An entry without a label of its own: it needs an `aria-label`, or a label around it. */
export function Input({ onChange, unit, type = 'text', ...attributes }: InputProps) {
  const input = <input type={type} {...attributes} onChange={(event) => onChange(event.target.value)} />;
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
