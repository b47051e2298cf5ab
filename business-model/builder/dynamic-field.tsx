/*
 * Picks the input for one model parameter from its declared type and reports each edit through
 * `onChange`. It keeps no state, so what is shown follows the `value` prop. Booleans become a
 * toggle and selects a drop-down; any other type falls through to the number input.
 */
import { builderText } from '../domain/builder-locale.ts';
import type { ConfigValue, TemplateField } from '../domain/project.ts';
import { Input, Options } from '../kit/controls.tsx';
import { numberEntry } from '../kit/entries.ts';

interface Props {
  field: TemplateField;
  value: ConfigValue | undefined;
  onChange: (value: ConfigValue) => void;
}

/** The control of one model parameter. It checks nothing: the bounds only go to the input as its limits. */
export function DynamicField(props: Props) {
  const { field, value, onChange } = props;
  if (field.type === 'boolean') return <ToggleField {...props} />;

  // The drop-down reports the option as a string, whatever type the stored value had. A missing
  // value is shown as the empty string.
  if (field.type === 'select') {
    return (
      <label className="dynamic-field">
        <FieldCaption field={field} />
        <select value={String(value ?? '')} onChange={(event) => onChange(event.target.value)}>
          <Options options={field.options ?? []} />
        </select>
      </label>
    );
  }

  // Percentages are not scaled: a stored 22 is displayed as 22 with a % sign beside it. `Number`
  // also lets a value held as text, such as '12', reach the input as 12.
  return (
    <label className="dynamic-field">
      <FieldCaption field={field} />
      <span className="number-input">
        <Input {...numberEntry(Number(value), onChange)} min={field.min} max={field.max} step={field.step} />
        {field.type === 'percentage' && <span>%</span>}
      </span>
    </label>
  );
}

/**
 * Uses a `div` where the other controls use a `label`, because a label around the button would
 * make a click on the caption flip the toggle. The button has no text, so `aria-label` supplies
 * its name and status.
 */
function ToggleField({ field, value, onChange }: Props) {
  // An unset value counts as off, and the first click turns it to true.
  const isOn = value === true;
  const status = builderText(isOn ? '已加入' : '不加入');
  return (
    <div className="dynamic-field">
      <FieldCaption field={field} />
      <span className="toggle-control">
        {field.featureToggle && <small>{status}</small>}
        <button
          type="button"
          className={isOn ? 'toggle on' : 'toggle'}
          aria-pressed={isOn}
          aria-label={`${field.label}: ${status}`}
          onClick={() => onChange(!value)}
        />
      </span>
    </div>
  );
}

function FieldCaption({ field }: Pick<Props, 'field'>) {
  return (
    <span className="field-caption">
      <strong>{field.label}</strong>
      <small>{field.description}</small>
    </span>
  );
}
