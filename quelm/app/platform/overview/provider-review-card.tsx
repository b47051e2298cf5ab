/*
 * Renders one provider entry as a card: its identity, profile facts, place on the stage ladder,
 * launch signals and checklist, and then either the next step to decide or a closing statement.
 * Small pure functions turn the entry into label and value pairs, with a placeholder for whatever
 * is missing. The card keeps no state of its own. Which reason panel is open and which decision is
 * being written come from the shared `reasons` object, keyed by application id, and the decision
 * itself is sent by the parent through `onAdvance`.
 */
import { type Fact, Facts, ProgressBar } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { Button } from '../../../kit/controls.tsx';
import { ReasonPanel, type Reasons } from '../../../kit/reasons.tsx';
import { Checklist } from '../../../kit/records.tsx';
import { integrationModeLabels } from '../../../lib/applications.ts';
import { initialOf } from '../../../lib/format.ts';
import { labelOf } from '../../../lib/labels.ts';
import type { ProviderControlEntry } from '../../../lib/platform-overview.ts';
import { stageLabelOf, stageLadder } from './stages.ts';

const healthLabels = { critical: '需要处理', ready: '链路健康', action_required: '继续准备' };

/**
 * Joining an empty wallet list gives an empty string, so `||` is needed here to reach the
 * placeholder; `??` would leave the value blank.
 */
const profileOf = ({ application, organization, memberCount }: ProviderControlEntry): Fact[] => [
  ['优势市场', application.market],
  ['连接模式', labelOf(integrationModeLabels, application.integrationMode)],
  ['移动钱包', application.wallets.join(' · ') || '待确认'],
  ['组织成员', organization ? `${memberCount} 人` : '未建立'],
];

/**
 * Failures take the place of the event count: with 2 failed and 30 recent events the last row
 * reads "2 失败", and the 30 appears only when nothing has failed. A connection that exists but
 * isn't `active` reads the same as none at all.
 */
const signalsOf = ({
  connection,
  mapping,
  activeKeys,
  failedEvents,
  recentEventCount,
}: ProviderControlEntry): Fact[] => [
  ['连接', connection?.status === 'active' ? '在线' : '未连接'],
  ['Adapter', mapping ? `v${mapping.version} · ${mapping.mappingCoverage}%` : '未发布'],
  ['有效密钥', activeKeys],
  ['最近事件', failedEvents > 0 ? `${failedEvents} 失败` : `${recentEventCount} 健康`],
];

function StageLadder({ status }: { status: string }) {
  // For `sandbox_ready` this is 2, so steps 0 and 1 get a tick, step 2 the dot and step 3 its
  // number, 4. A status that isn't on the ladder gives -1, which leaves every step numbered and
  // none marked as done.
  const reached = stageLadder.findIndex(({ stage }) => stage === status);

  function signOf(step: number): string {
    if (step > reached) return String(step + 1);
    return step === reached ? '•' : '✓';
  }

  return (
    <ol className="stage-ladder">
      {stageLadder.map(({ stage, short }, step) => (
        <li key={stage} className={classes(step <= reached && 'done')}>
          <i className="mark">{signOf(step)}</i>
          <small>{short}</small>
        </li>
      ))}
    </ol>
  );
}

interface Props {
  entry: ProviderControlEntry;
  /**
   * Comes from the operator's role and is separate from `entry.canAdvance`, which speaks of the
   * provider; the button needs both.
   */
  mayDecide: boolean;
  reasons: Reasons;
  onAdvance(): void;
}

/**
 * The order matters: a read-only role is named first, even when the provider also has open
 * blockers, because clearing those wouldn't enable the button for that operator.
 */
function toggleLabelOf({ entry, mayDecide }: Props, open: boolean): string {
  if (!mayDecide) return '当前角色只读';
  if (!entry.canAdvance) return '门槛未满足';
  return open ? '收起判断' : '审核这一步';
}

/**
 * Offers the decision in two steps: the footer button only toggles the reason panel, and the
 * button inside the panel calls `onAdvance`. The caller renders this only when there is a next
 * status, so `nextLabel` names a real target.
 */
function NextStep(props: Props & { nextLabel: string }) {
  const { entry, mayDecide, reasons, onAdvance, nextLabel } = props;
  const { application, canAdvance, nextBlockers } = entry;
  // `openId` is one value shared by the whole list, so opening the panel of one card closes that
  // of another. `writing` is matched by id in the same way, which disables the confirm button of
  // just the application being written.
  const open = reasons.openId === application.id;
  const writing = reasons.writingId === application.id;
  return (
    <>
      <footer className="review-verdict">
        <small>建议下一步</small>
        <strong>{canAdvance ? `推进到「${nextLabel}」` : `先完成 ${nextBlockers.length} 项门槛`}</strong>
        {nextBlockers.length > 0 && <p>{nextBlockers.join(' · ')}</p>}
        <Button disabled={!mayDecide || !canAdvance} onClick={() => reasons.togglePanel(application.id)}>
          {toggleLabelOf(props, open)}
        </Button>
      </footer>
      {open && (
        <ReasonPanel
          reasons={reasons}
          id={application.id}
          label="写下判断依据"
          placeholder="例如：能力资料已核对，连接与映射检查通过，可以进入下一阶段。"
        >
          <small>这段说明会永久写入平台审核历史，并同步到卡商组织审计记录。</small>
          <Button tone="primary" disabled={writing} onClick={onAdvance}>
            {writing ? '正在写入…' : `确认推进到「${nextLabel}」`}
          </Button>
        </ReasonPanel>
      )}
    </>
  );
}

export function ProviderReviewCard(props: Props) {
  const { entry } = props;
  // `nextStatus` picks the end of the card: with a value the next step is offered, without one the
  // card states that the provider is already in the live directory and offers no action.
  const { application, healthStatus, launchScore, checklist, nextStatus } = entry;
  return (
    <article className={`provider-review-card health-${healthStatus} card`}>
      <header className="stack">
        <div className="record-header">
          <i className="avatar">{initialOf(application.brand)}</i>
          <div>
            <small>{application.applicationCode}</small>
            <h3>{application.brand}</h3>
          </div>
        </div>
        <p>{application.advantage}</p>
        <div className="row">
          <span className={`${healthStatus} chip`}>
            <i className="dot" />
            {labelOf(healthLabels, healthStatus)}
          </span>
          <span className="chip">{stageLabelOf(application.status)}</span>
        </div>
      </header>
      <Facts className="wide" items={profileOf(entry)} />
      <StageLadder status={application.status} />
      <div className="well">
        <div className="spread">
          <span className="eyebrow">LAUNCH SIGNAL</span>
          <strong>{`${launchScore}%`}</strong>
        </div>
        <ProgressBar percent={launchScore} />
        <Facts className="wide" items={signalsOf(entry)} />
        <Checklist className="compact" checks={checklist.map(({ label, passed }) => ({ label, passed }))} />
      </div>
      {nextStatus ? (
        <NextStep {...props} nextLabel={stageLabelOf(nextStatus)} />
      ) : (
        <footer className="review-verdict">
          <small>当前结论</small>
          <strong>已进入正式连接目录</strong>
          <p>继续监控链路健康，不自动改变客户资产。</p>
        </footer>
      )}
    </article>
  );
}
