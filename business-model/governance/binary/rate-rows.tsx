/*
 * Renders the rows of a rate ladder and the button that lengthens it, for callers that own the
 * list. Rows are numbered by position but keyed and edited by id, so when the first of three is
 * deleted, the old second row becomes 第 1 代 and keeps its input element.
 */
import { Plus, Trash2 } from 'lucide-react';
import { Button, Input } from '../../kit/controls.tsx';
import { percentEntry } from '../shared/fields.tsx';
import { withChange, without } from './draft-lists.ts';
import { LADDER_LIMIT, type RateDraft } from './reward-drafts.ts';

interface RateRowsProps {
  rates: RateDraft[];
  /** What the accessible names call a generation, such as "第 2 培育代". */
  nameOf: (generation: number) => string;
  onChange: (rates: RateDraft[]) => void;
}

export function RateRows({ rates, nameOf, onChange }: RateRowsProps) {
  return rates.map(({ id, ratePercent }, index) => (
    <div key={id} className="rate-row">
      <span>{`第 ${index + 1} 代`}</span>
      <Input
        {...percentEntry}
        max={100}
        aria-label={`${nameOf(index + 1)}比例`}
        value={ratePercent}
        onChange={(typed) => onChange(withChange(rates, id, { ratePercent: typed }))}
      />
      <Button tone="icon" aria-label={`删除${nameOf(index + 1)}`} onClick={() => onChange(without(rates, id))}>
        <Trash2 size={16} />
      </Button>
    </div>
  ));
}

/** Lengthens a ladder that has `count` drafts. */
export function AddButton({ label, count, onClick }: { label: string; count: number; onClick: () => void }) {
  // With 20 drafts the button is disabled, so the 20th is the last it can add. Appending the draft
  // is left to onClick.
  return (
    <Button disabled={count >= LADDER_LIMIT} onClick={onClick}>
      <Plus size={14} />
      {label}
    </Button>
  );
}
