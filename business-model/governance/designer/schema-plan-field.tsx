/*
 * Draws one plan parameter with its label, description, input and, if there is one, its validation
 * issue. The field's type picks the input: a switch, a select, or a number box for everything
 * else. Nothing is stored here; each input reports its new value through `onChange`, and the
 * caller passes the result back as `value`.
 */
import { CircleAlert } from 'lucide-react';
import type { ConfigValue, TemplateField } from '../../domain/project.ts';
import { Input, Options } from '../../kit/controls.tsx';
import { numberEntry } from '../../kit/entries.ts';
import { Switch } from '../shared/blocks.tsx';

interface Props {
  field: TemplateField;
  value: ConfigValue | undefined;
  issue?: string;
  onChange: (value: ConfigValue) => void;
}

export function SchemaPlanField(props: Props) {
  const { field, issue } = props;
  const id = `plan-field-${field.key}`;
  return (
    <div className={issue ? 'plan-field invalid' : 'plan-field'}>
      <label htmlFor={id}>
        <span className="record-text">
          <strong>{field.label}</strong>
          <small>{field.description}</small>
        </span>
        <Control id={id} {...props} />
      </label>
      {issue && (
        <small className="field-issue">
          <CircleAlert size={14} />
          {issue}
        </small>
      )}
    </div>
  );
}

/**
 * A feature toggle is worded as joining or not joining the plan, any other boolean as enabled or
 * not enabled.
 */
function switchCaption({ featureToggle }: TemplateField, on: boolean): string {
  if (featureToggle) return on ? '已加入' : '不加入';
  return on ? '已启用' : '未启用';
}

function Control({ id, field, value, issue, onChange }: Props & { id: string }) {
  if (field.type === 'boolean') {
    // A value that was never set is undefined and shows as off.
    const on = Boolean(value);
    return <Switch id={id} on={on} caption={switchCaption(field, on)} onChange={onChange} />;
  }
  // The id must equal the label's `htmlFor`, or clicking the label would no longer reach the
  // control.
  const named = { id, 'aria-label': field.label, 'aria-invalid': Boolean(issue) };
  if (field.type === 'select') {
    return (
      <select {...named} value={String(value ?? '')} onChange={(event) => onChange(event.target.value)}>
        <Options options={field.options ?? []} />
      </select>
    );
  }
  return (
    <Input
      {...named}
      {...numberEntry(Number(value), onChange)}
      min={field.min}
      max={field.max}
      step={field.step}
      unit={field.type === 'percentage' ? '%' : undefined}
    />
  );
}
