/*
 * Turns shortlisted demand signals into opportunity briefs and lists the briefs already saved.
 * Each signal is looked up among the workspace's briefs, and the match decides whether its button
 * creates, refreshes or is locked. The target product picked in the toolbar lives in the shared
 * demand state, so it applies to whichever signal is generated next. After generating, the
 * workspace is loaded again and the new brief comes back through props.
 */
import { EmptyState, Facts, SectionHeading } from '../../../kit/blocks.tsx';
import { Button } from '../../../kit/controls.tsx';
import { SelectField } from '../../../kit/fields.tsx';
import { type Step, Steps } from '../../../kit/steps.tsx';
import type { ShortlistedSignal } from '../../../lib/demand.ts';
import type { OpportunityBrief, OpportunityWorkspace } from '../../../lib/opportunities.ts';
import { BriefCard, statusWordsOf } from './brief-card.tsx';
import { type Demand, signalMarker } from './use-demand.ts';

const steps: Step[] = [
  { number: '1', title: '匿名需求', note: '已达5人' },
  { number: '2', title: '机会简报', note: '系统生成' },
  { number: '3', title: '组织评审', note: '人来确认' },
  { number: '4', title: '产品目录', note: '另行审核' },
];

/**
 * The workspace is passed beside demand because demand.records can be undefined, while these
 * sections are drawn only once it has been loaded.
 */
interface Props {
  demand: Demand;
  workspace: OpportunityWorkspace;
}

/**
 * The running request is checked first, so it wins over the brief's status. With no brief the
 * signal can be generated; a draft or archived brief can be refreshed; every other status locks
 * the button. An archived brief thus gives an enabled 刷新方案, and one past draft gives a disabled
 * 方案已锁定.
 */
function generateButtonOf(brief: OpportunityBrief | undefined, generating: boolean) {
  if (generating) return { label: '生成中…', disabled: true };
  if (!brief) return { label: '生成机会方案', disabled: false };
  const locked = brief.status !== 'draft' && brief.status !== 'archived';
  return { label: locked ? '方案已锁定' : '刷新方案', disabled: locked };
}

function SignalCard({ demand, workspace, signal }: Props & { signal: ShortlistedSignal }) {
  // Both type and key must match, because a key identifies a signal only within its type. The
  // result is undefined when nothing has been saved for this signal yet.
  const brief = workspace.briefs.find(
    ({ signalType, signalKey }) => signalType === signal.type && signalKey === signal.key,
  );
  // This is the same marker that generateOpportunityBrief hands to actions.run, so the progress
  // label appears on the card being generated and not on its neighbours.
  const { label, disabled } = generateButtonOf(brief, demand.actions.busy === signalMarker(signal));
  return (
    <article className="signal-card">
      <header>
        <span className="eyebrow">{signal.typeLabel}</span>
        <h3>{signal.label}</h3>
      </header>
      <Facts
        className="pair"
        items={[
          ['匿名人群', signal.count],
          ['需求占比', `${signal.share}%`],
        ]}
      />
      {brief && <span className={`status-${brief.status} chip`}>{statusWordsOf(brief.status).label}</span>}
      <Button disabled={disabled} onClick={() => demand.generateOpportunityBrief(signal)}>
        {label}
      </Button>
    </article>
  );
}

/**
 * The option with an empty value means that no product is bound; generateOpportunityBrief turns it
 * into null before posting.
 */
function Toolbar({ demand, workspace: { products, briefs, actorRole } }: Props) {
  const targets = products.map(({ id, name, productCode }) => ({ value: id, label: `${name} · ${productCode}` }));
  return (
    <div className="card">
      <SelectField
        label="目标产品"
        options={[{ value: '', label: '新产品 / 暂不绑定' }, ...targets]}
        value={demand.targetProductId}
        onValue={demand.setTargetProductId}
      />
      <Facts
        items={[
          ['已保存机会', briefs.length],
          ['当前权限', actorRole.toUpperCase()],
        ]}
      />
    </div>
  );
}

/**
 * Lists the workspace's briefs without regard to the shortlist, so a brief stays reachable after
 * its signal has dropped off.
 */
function SavedBriefs({ demand, workspace: { briefs, boundary, actorRole } }: Props) {
  return (
    <section className="saved-briefs stack">
      <SectionHeading eyebrow="SAVED BRIEFS" title="从市场信号，到团队共识。" text={boundary} />
      {briefs.map((brief) => (
        <BriefCard key={brief.id} demand={demand} brief={brief} actorRole={actorRole} />
      ))}
      {briefs.length === 0 && (
        <EmptyState mark="→" title="还没有保存的机会方案" text="需求达到匿名门槛后，从上方选择信号生成。" />
      )}
    </section>
  );
}

/**
 * Separates the shortlist from the props that the sections share. An empty shortlist replaces only
 * the signal cards; the toolbar and the saved briefs are still drawn.
 */
export function OpportunityStudio({ shortlist, ...props }: Props & { shortlist: ShortlistedSignal[] }) {
  return (
    <section className="opportunity-studio stack">
      <div className="card">
        <SectionHeading
          eyebrow="PAMU OPPORTUNITY · ACTION LAYER"
          title={['不只告诉卡商有需求。', '把需求变成下一个产品。']}
          text="仅用已达5人门槛的匿名信号生成方案。方案可以送团队评审，但不会自动修改、上架或宣传任何产品。"
        />
        <Steps steps={steps} arrows />
      </div>
      <Toolbar {...props} />
      {shortlist.length > 0 ? (
        <div className="signal-shortlist">
          {shortlist.map((signal, place) => (
            <SignalCard key={place} {...props} signal={signal} />
          ))}
        </div>
      ) : (
        <EmptyState
          mark="5"
          eyebrow="WAITING FOR SAFE SIGNAL"
          title="不为了演示，制造一个假机会。"
          text="当某个场景、地区、钱包或偏好达到5个独立用户时，这里才会出现可生成的产品机会。"
        />
      )}
      <SavedBriefs {...props} />
    </section>
  );
}
