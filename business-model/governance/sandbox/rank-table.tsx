/*
 * Draws one editable row per rank. Cell builders produce the inputs for a column, and each row
 * carries a change function that turns a partial edit into a new list of ranks for the parent.
 * Numbers are passed on through the shared entry helpers, while generation rates are kept as local
 * text until the field is left. Columns that the current model doesn't use are disabled, not
 * removed.
 */
import { useState } from 'react';
import type { ExecutionRank } from '../../domain/policies.ts';
import { Input } from '../../kit/controls.tsx';
import { type Column, Table } from '../../kit/layout.tsx';
import { readGenerationRates } from './execution-profile.ts';
import { bpsEntry, wholeEntry } from './number-entries.ts';

interface Row {
  rank: ExecutionRank;
  position: number;
  change: (changes: Partial<ExecutionRank>) => void;
}

/**
 * The keys also define which fields numberCell accepts, so a new numeric column needs a name here
 * first.
 */
const entryNames = {
  personalRvMin: '个人RV',
  personalPvMin: '个人PV',
  groupPvMin: '团队PV',
  activeCustomerMin: '活跃客户',
  qualifiedMarketMin: '合格市场',
  poolWeight: '池权重',
  retentionRateMinBps: '留存率门槛',
  personalRateBps: '个人比例',
};

type NumberKey = keyof typeof entryNames;

/**
 * Returns a cell function that draws one input per key, so one column can hold two numbers. The
 * limits are spread last and win over those of the entry: the personal rate's own maximum replaces
 * the usual 100.
 */
function numberCell(entry: typeof wholeEntry, keys: NumberKey[], limits: { disabled?: boolean; max?: number } = {}) {
  return ({ rank, change }: Row) =>
    keys.map((key) => (
      <Input
        key={key}
        aria-label={rank.name + entryNames[key]}
        {...entry(rank[key], (value) => change({ [key]: value }))}
        {...limits}
      />
    ));
}

/**
 * Labels use the position because code and name are what is being edited here and would change
 * with each keystroke.
 */
function identityCell({ rank, position, change }: Row) {
  return (
    <>
      <Input aria-label={`第${position}级代码`} value={rank.code} onChange={(code) => change({ code })} />
      <Input aria-label={`第${position}级名称`} value={rank.name} onChange={(name) => change({ name })} />
    </>
  );
}

/** Free text while it is being typed, since a list that is half written reads as other rates. */
function GenerationRates({ rank, change, disabled }: Row & { disabled: boolean }) {
  // Undefined means that nobody is typing and the stored rates are shown, so changes from outside,
  // such as a regenerated baseline, appear at once.
  const [typed, setTyped] = useState<string>();
  const text = typed ?? rank.generationRatesBps.map((bps) => bps / 100).join(', ');
  return (
    <Input
      aria-label={`${rank.name}合格代比例`}
      placeholder="3, 2, 1"
      disabled={disabled}
      value={text}
      onChange={setTyped}
      onBlur={(event) => {
        // Leaving the field is the only moment at which the text is read and handed up.
        change({ generationRatesBps: readGenerationRates(event.target.value) });
        // Goes back to the stored rates, which also tidies the text: "3,x,1" is shown as "3, 1".
        setTyped(undefined);
      }}
    />
  );
}

interface Props {
  ranks: ExecutionRank[];
  isModelA: boolean;
  /**
   * In percent, like the entries, and not in basis points like the stored rates.
   */
  maximumPersonalPercent: number;
  onChange: (ranks: ExecutionRank[]) => void;
}

export function RankTable({ ranks, isModelA, maximumPersonalPercent, onChange }: Props) {
  const modelAOnly = { disabled: !isModelA };
  const modelBOnly = { disabled: isModelA };
  const columns: Column<Row>[] = [
    { label: '职级', cell: identityCell },
    { label: '个人 RV / PV', cell: numberCell(wholeEntry, ['personalRvMin', 'personalPvMin']) },
    { label: '团队 PV', cell: numberCell(wholeEntry, ['groupPvMin']) },
    { label: '客户 / 市场', cell: numberCell(wholeEntry, ['activeCustomerMin', 'qualifiedMarketMin']) },
    { label: '留存率门槛', cell: numberCell(bpsEntry, ['retentionRateMinBps'], modelBOnly) },
    {
      label: '个人比例',
      cell: numberCell(bpsEntry, ['personalRateBps'], { ...modelAOnly, max: maximumPersonalPercent }),
    },
    { label: '池权重', cell: numberCell(wholeEntry, ['poolWeight'], modelBOnly) },
    { label: '合格代比例', cell: (row) => <GenerationRates {...row} {...modelAOnly} /> },
  ];
  const rows = ranks.map<Row>((rank, index) => ({
    rank,
    position: index + 1,
    // Finds the rank by identity, so two ranks with the same code are still told apart. The other
    // ranks are passed on as the same objects, and the list itself is new.
    change: (changes) => onChange(ranks.map((other) => (other === rank ? { ...rank, ...changes } : other))),
  }));
  // Keyed by position, since a key taken from the code would change while it is typed and make
  // React rebuild the row, losing the focus.
  return <Table columns={columns} rows={rows} rowKey={({ position }) => String(position)} />;
}
