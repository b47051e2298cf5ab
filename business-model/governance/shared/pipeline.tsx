// What the release pipelines of binary plans and of policies show alike.

import { Check, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import type { ApprovalStatus, FrozenVersion, PlanState, PlanStatus } from '../../domain/plan-versions.ts';
import { formatDate } from '../../kit/format.ts';
import { Chip, type Tone } from '../../kit/layout.tsx';
import { EmptyState } from '../../kit/messages.tsx';
import { untranslated } from '../../kit/untranslated.ts';
import { NumberedPanel, Remark } from './blocks.tsx';

/**
 * The screens pass in their own wording. As a `Record` it must cover every status, so a status
 * added to the domain fails to compile until each screen has a text for it.
 */
export type StatusLabels = Record<PlanStatus, string>;
export type ApprovalLabels = Record<ApprovalStatus, string>;

/**
 * The two flags are independent: a step may be done, current, both or neither, and the caller
 * works them out.
 */
export interface ProgressStep {
  label: string;
  done: boolean;
  current: boolean;
}

/** Proposes the version after `created` under a name of its own, unless the user has typed one since. */
export function nextVersionName(created: { name: string }) {
  // Returns an updater, so the comparison uses the name at the time it is applied. After creating
  // "A", a field that still reads "A" becomes "A（新版本）", while a "B" typed meanwhile stays.
  return ({ name }: { name: string }) => ({ name: name === created.name ? `${name}（新版本）` : name });
}

const statusTones: Record<PlanStatus, Tone> = {
  draft: 'warning',
  validated: 'ready',
  active: 'live',
  retired: 'neutral',
};

interface HeadingProps {
  kicker: string;
  icon: LucideIcon;
  title: string;
  text: string;
  children: ReactNode;
}

export function GovernanceHeading({ kicker, icon: Icon, title, text, children }: HeadingProps) {
  return (
    <header className="governance-heading">
      <span className="eyebrow">
        <Icon size={14} />
        {kicker}
      </span>
      <h2>{title}</h2>
      <p>{text}</p>
      {children}
    </header>
  );
}

/**
 * The counts overlap and need not add up to the total: an active plan is also part of the history,
 * and approval is counted apart from status.
 */
export function VersionCounts({ plans, activeLabel }: { plans: readonly PlanState[]; activeLabel: string }) {
  // The labels serve as keys, so `activeLabel` must differ from the two fixed ones; with an equal
  // label one count would overwrite the other and only two would be shown.
  const counts = {
    历史版本: plans.length,
    [activeLabel]: plans.filter(({ status }) => status === 'active').length,
    待双审: plans.filter(({ approvalStatus }) => approvalStatus === 'pending').length,
  };
  return (
    <div className="fact-strip version-counts">
      {Object.entries(counts).map(([label, count]) => (
        <span key={label}>
          <strong>{count}</strong>
          {` ${label}`}
        </span>
      ))}
    </div>
  );
}

/**
 * An unset flag leaves `false` in the list, which the filter removes: done but not current gives
 * "progress-step done".
 */
function stepClass({ done, current }: ProgressStep): string {
  return ['progress-step', done && 'done', current && 'current'].filter(Boolean).join(' ');
}

/**
 * Numbers come from the position, counting done steps too: with the first of three done, the
 * markers read check, 2, 3. Labels are the React keys and must differ within one strip.
 */
export function ProgressStrip({ name, steps, empty }: { name: string; steps: ProgressStep[]; empty: string }) {
  return (
    <section className="card progress-strip" aria-label={name}>
      {steps.length === 0 && <Remark>{empty}</Remark>}
      {steps.map((step, index) => (
        <div key={step.label} className={stepClass(step)}>
          <span className="step-marker">{step.done ? <Check size={14} /> : index + 1}</span>
          <span>{step.label}</span>
        </div>
      ))}
    </section>
  );
}

interface HistoryProps {
  plans: readonly FrozenVersion[];
  /**
   * Without an id, or with one that is not in the list, no entry is marked as selected.
   */
  selectedId?: string;
  statusLabels: StatusLabels;
  empty: [title: string, text: string];
  onSelect: (id: string) => void;
}

/**
 * Holds no selection of its own: a click only reports the id, and the mark moves once the caller
 * passes a new `selectedId`. Entries appear in the order of `plans`, so sorting is up to the
 * caller.
 */
export function VersionHistory({ plans, selectedId, statusLabels, empty, onSelect }: HistoryProps) {
  return (
    <NumberedPanel number="02" title="版本历史" aside="不可覆盖，只能新增">
      {plans.length === 0 && (
        <EmptyState>
          <strong>{empty[0]}</strong>
          <p>{empty[1]}</p>
        </EmptyState>
      )}
      {plans.map((plan) => (
        <button
          key={plan.id}
          type="button"
          className={plan.id === selectedId ? 'version-entry selected' : 'version-entry'}
          aria-pressed={plan.id === selectedId}
          onClick={() => onSelect(plan.id)}
        >
          <VersionTitle plan={plan} detail={`修订 ${plan.projectRevision} · ${formatDate(plan.createdAt)}`} />
          <Chip tone={statusTones[plan.status]}>{statusLabels[plan.status]}</Chip>
        </button>
      ))}
    </NumberedPanel>
  );
}

/**
 * Shared by the history's entries and the header of the selected version, so a change here shows
 * in both; only `detail` differs between them.
 */
function VersionTitle({ plan, detail }: { plan: FrozenVersion; detail: string }) {
  return (
    <>
      <span className="version-number">{`v${plan.version}`}</span>
      <span className="record-text">
        <strong {...untranslated}>{plan.name}</strong>
        <small>{detail}</small>
      </span>
    </>
  );
}

interface SelectedVersionProps {
  plan: FrozenVersion;
  statusLabels: StatusLabels;
  approvalLabels: ApprovalLabels;
  /** The buttons of the steps that are on offer. */
  steps: ReactNode;
  children: ReactNode;
}

export function SelectedVersion({ plan, statusLabels, approvalLabels, steps, children }: SelectedVersionProps) {
  // Status and approval are separate facts of a version, so both are named, followed by the
  // planned start: three parts joined by " · ".
  const state = [statusLabels[plan.status], approvalLabels[plan.approvalStatus]];
  return (
    <section className="card selected-version">
      <header>
        <VersionTitle plan={plan} detail={[...state, `计划 ${formatDate(plan.validFrom)} 生效`].join(' · ')} />
        {steps}
      </header>
      {children}
    </section>
  );
}
