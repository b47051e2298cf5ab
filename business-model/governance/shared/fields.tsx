import { Field, type FieldProps } from '../../kit/controls.tsx';

/** The attributes of an entry of percent with two decimals. */
export const percentEntry = { type: 'number', min: 0, step: 0.01, unit: '%' } as const;

type Bound = Pick<FieldProps, 'value' | 'onChange'>;

interface PeriodFieldsProps {
  /** Begins the accessible names of the two fields. */
  subject: string;
  start: Bound;
  end: Bound;
  disabled?: boolean;
}

/** A period that excludes its end day. */
export function PeriodFields({ subject, start, end, disabled }: PeriodFieldsProps) {
  return (
    <>
      <Field label="周期开始" aria-label={`${subject}周期开始`} type="date" disabled={disabled} {...start} />
      <Field label="周期结束（不含）" aria-label={`${subject}周期结束`} type="date" disabled={disabled} {...end} />
    </>
  );
}
