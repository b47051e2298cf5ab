/*
 * Shows which parties have a quality snapshot for an exact period and lets an editor add one or
 * prepare a new revision. The two dates are first turned into a period; the hook reads by that
 * period and supplies the lists, the form and the save action to the components below. Starting a
 * re-review fills the shared form from an existing snapshot, which switches that form from
 * choosing an uncovered party to a fixed one.
 */
import { Clock } from 'lucide-react';
import { partyName } from '../../domain/party.ts';
import type { QualitySnapshot } from '../../domain/policies.ts';
import type { Project } from '../../domain/project.ts';
import { partyOptions } from '../../kit/choices.ts';
import { Button, Field, Select } from '../../kit/controls.tsx';
import { isBlank } from '../../kit/entries.ts';
import { formatBps } from '../../kit/format.ts';
import { Chip, RecordRow } from '../../kit/layout.tsx';
import { Messages, NoticeLine } from '../../kit/messages.tsx';
import { untranslated } from '../../kit/untranslated.ts';
import { ActionButton, Block, Remark } from '../shared/blocks.tsx';
import { percentEntry } from '../shared/fields.tsx';
import { PlanData } from '../shared/figures.tsx';
import { exactPeriod, factorFields, factorsOf, finalFactorBps, reReviewForm } from './quality.ts';
import { type QualitySnapshots, useQualitySnapshots } from './use-quality-snapshots.ts';

interface Props {
  project: Project;
  /** Days as "YYYY-MM-DD". */
  periodStart: string;
  periodEnd: string;
  editable: boolean;
}

export function ModelQualitySnapshotManager({ project, periodStart, periodEnd, editable }: Props) {
  // Undefined while the dates don't form a valid range. The hook below is still called then,
  // because React needs the same hooks on every render; only the display depends on the period.
  const period = exactPeriod(periodStart, periodEnd);
  const quality = useQualitySnapshots(project, period);
  const { parties, snapshots, loading } = quality;
  // Without the first condition a project with no parties would count as complete, as 0 equals 0.
  const complete = parties.length > 0 && snapshots.length === parties.length;
  // The reminder, the loading line and the reviews exclude one another, while messages appear in
  // each of these states, so a failed read is seen too.
  return (
    <Block
      aria-label="模型B质量系数快照"
      title="模型 B · 质量系数快照"
      caption="五项因子逐项相乘；周期和复核证据冻结后不可覆盖。"
      aside={<Chip tone={complete ? 'live' : 'warning'}>{`${snapshots.length} / ${parties.length} 已复核`}</Chip>}
    >
      {!period && <Remark>请先选择有效的沙箱周期。</Remark>}
      <Messages of={quality.action} />
      {period && loading && <Remark icon={Clock}>正在读取本周期质量快照…</Remark>}
      {period && !loading && <PeriodReviews quality={quality} editable={editable} />}
    </Block>
  );
}

/**
 * The rate comes from the snapshot and is not worked out again from the two counts. With 18 of 24
 * customers kept, the text holds "18/24" followed by the stored rate.
 */
function detailOf(snapshot: QualitySnapshot): string {
  const retention = `${snapshot.retainedCustomers}/${snapshot.retentionEligibleCustomers}`;
  return `v${snapshot.revision} · ${snapshot.reviewer} · 留存 ${retention}（${formatBps(snapshot.observedRetentionRateBps)}）`;
}

function PeriodReviews({ quality, editable }: { quality: QualitySnapshots; editable: boolean }) {
  const { parties, snapshots, uncovered, form } = quality;
  // Once every party has a snapshot, no uncovered one is left, yet a re-review still needs the
  // form. The superseded id keeps it open in that case.
  const hasWork = uncovered.length > 0 || form.values.supersedesSnapshotId !== undefined;
  // Pressing the re-review button hands over a complete form, so a draft for another party is
  // overwritten, including its reviewer and evidence. The remarks cover the cases in which no form
  // is shown: no right to edit, no parties, or nothing left to do.
  return (
    <>
      {snapshots.length > 0 && (
        <div className="records">
          {snapshots.map((snapshot) => (
            <RecordRow
              key={snapshot.id}
              title={partyName(parties, snapshot.partyId)}
              detail={detailOf(snapshot)}
              {...untranslated}
            >
              <strong>{formatBps(snapshot.finalFactorBps)}</strong>
              {editable && <Button onClick={() => form.update(reReviewForm(snapshot))}>重新复核</Button>}
            </RecordRow>
          ))}
        </div>
      )}
      {editable && hasWork && <SnapshotForm {...quality} />}
      {!editable && snapshots.length === 0 && (
        <Remark>当前周期尚无质量快照；制度已进入审批后不可补录本次审批依据。</Remark>
      )}
      {editable && parties.length === 0 && <Remark>当前项目没有可参与质量复核的有效个人主体。</Remark>}
      {editable && parties.length > 0 && !hasWork && (
        <NoticeLine text="本周期所有有效个人主体均已有不可变快照；留存数据变化时可从原记录发起追加复核版本。" />
      )}
    </>
  );
}

function SnapshotForm({ parties, uncovered, form, action, save }: QualitySnapshots) {
  const { partyId, reviewer, evidenceRefs, supersedesSnapshotId } = form.values;
  // Decides the label of the select, its options and the text of the button, so the form has no
  // separate mode that could disagree with its values.
  const reReview = supersedesSnapshotId !== undefined;
  // A party under re-review already has a snapshot and is thus missing from the uncovered ones, so
  // its option is taken from all parties and the select is locked. The limit of 200 percent
  // matches the cap applied when the factors are read. The final factor is worked out from the
  // typed texts on each render and therefore follows every keystroke. Saving needs a party, a
  // reviewer and evidence.
  return (
    <>
      <div className="form-grid">
        <Select
          label={reReview ? '重新复核主体' : '待复核主体'}
          aria-label="质量快照主体"
          placeholder="请选择"
          options={partyOptions(reReview ? parties.filter(({ id }) => id === partyId) : uncovered)}
          disabled={reReview}
          {...form.bind('partyId')}
        />
        {factorFields.map(({ key, label }) => (
          <Field key={key} label={label} aria-label={label} {...percentEntry} max={200} {...form.bind(key)} />
        ))}
      </div>
      <Field label="复核人" aria-label="质量快照复核人" placeholder="姓名或工号" {...form.bind('reviewer')} />
      <Field
        label="证据引用"
        aria-label="质量快照证据引用"
        placeholder="报表编号或链接，多个用逗号分隔"
        {...form.bind('evidenceRefs')}
      />
      <PlanData cells={{ 最终系数: formatBps(finalFactorBps(factorsOf(form.values))) }} />
      <ActionButton
        action={action}
        label={reReview ? '冻结新版本' : '冻结快照'}
        progress={['save', '保存中…']}
        disabled={!partyId || isBlank(reviewer) || isBlank(evidenceRefs)}
        onClick={save}
      />
    </>
  );
}
