/*
 * Shows one rank of the management ladder as an editable card. The card keeps no state: an edit
 * builds a new list of all ranks and hands it to onChange, and the change appears once the owner
 * passes that list back as props. The fields and the generation rates change the rank by its id,
 * and the header moves it by its index. The place in the list matters, because it becomes the
 * rank's order in the terms.
 */
import { ArrowDown, ArrowUp, Trash2 } from 'lucide-react';
import { Button, Field } from '../../kit/controls.tsx';
import { untranslated } from '../../kit/untranslated.ts';
import { Remark } from '../shared/blocks.tsx';
import { withChange, withMove, without } from './draft-lists.ts';
import { AddButton, RateRows } from './rate-rows.tsx';
import { type RankDraft, rateDraft, type Threshold } from './reward-drafts.ts';

/**
 * `label` is the visible caption. `name` is put after the rank's own name to form the accessible
 * one, so the same threshold can be told apart from card to card.
 */
const thresholdFields: { key: Threshold; label: string; name: string }[] = [
  { key: 'personalPvMin', label: '个人 PV ≥', name: '个人 PV 门槛' },
  { key: 'directQualifiedMin', label: '有效直推 ≥', name: '有效直推门槛' },
  { key: 'teamPairingMinorMin', label: '团队碰对金额 ≥', name: '团队碰对门槛' },
];

interface Props {
  rank: RankDraft;
  /**
   * The zero-based place of `rank` in `ranks`. The two must agree, since moves go by the index and
   * the other edits by the id.
   */
  index: number;
  ranks: RankDraft[];
  onChange: (ranks: RankDraft[]) => void;
}

export function RankCard(props: Props) {
  const { rank, index, ranks, onChange } = props;
  const { generationRates } = rank;
  // Starts from the list of the current render, so changes that belong together go into one call;
  // a second call before the next render would hand over a list without the first change.
  const change = (changes: Partial<RankDraft>) => onChange(withChange(ranks, rank.id, changes));
  return (
    <article className="block rank-card">
      <RankHeader {...props} />
      <div className="form-grid">
        <Field
          label="职级代码"
          aria-label={`第 ${index + 1} 级职级代码`}
          value={rank.code}
          onChange={(code) => change({ code: code.toUpperCase() })}
        />
        <Field
          label="职级名称"
          aria-label={`第 ${index + 1} 级职级名称`}
          value={rank.name}
          onChange={(name) => change({ name })}
        />
        {thresholdFields.map(({ key, label, name }) => (
          <Field
            key={key}
            label={label}
            aria-label={rank.name + name}
            type="number"
            min={0}
            value={rank[key]}
            onChange={(typed) => change({ [key]: typed })}
          />
        ))}
      </div>
      <div className="toolbar">
        <strong>管理代比例</strong>
        <AddButton
          label="添加管理代"
          count={generationRates.length}
          onClick={() => change({ generationRates: [...generationRates, rateDraft()] })}
        />
      </div>
      <RateRows
        rates={generationRates}
        nameOf={(generation) => `${rank.name}第 ${generation} 管理代`}
        onChange={(rates) => change({ generationRates: rates })}
      />
      {generationRates.length === 0 && <Remark>当前职级只参与资格评定，不发放管理代奖励。</Remark>}
    </article>
  );
}

function RankHeader({ rank, index, ranks, onChange }: Props) {
  // An offset of -1 moves the rank up, towards the start of the ladder. The buttons are disabled
  // at the two ends, where withMove would return the list unchanged.
  const move = (offset: -1 | 1) => onChange(withMove(ranks, index, offset));
  return (
    <header>
      <span className="block-number">{index + 1}</span>
      <span className="record-text" {...untranslated}>
        <strong>{rank.name.trim() || '未命名职级'}</strong>
        <small>{rank.code.trim() || '尚未填写代码'}</small>
      </span>
      <Button tone="icon" aria-label={`上移${rank.name}`} disabled={index === 0} onClick={() => move(-1)}>
        <ArrowUp size={16} />
      </Button>
      <Button tone="icon" aria-label={`下移${rank.name}`} disabled={index === ranks.length - 1} onClick={() => move(1)}>
        <ArrowDown size={16} />
      </Button>
      <Button tone="icon" aria-label={`删除${rank.name}`} onClick={() => onChange(without(ranks, rank.id))}>
        <Trash2 size={16} />
      </Button>
    </header>
  );
}
