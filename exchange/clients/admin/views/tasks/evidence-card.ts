/** One snapshot of a work item's business source, with its signatures and its remediation chain. */

import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { number } from '../../../shared/format.ts';
import { labelOf } from '../../../shared/labels.ts';
import { attributes, facts, pill, rowButton } from '../../../shared/pieces.ts';
import { dateTime } from '../../frame/format.ts';
import type { Administrator } from '../../frame/store.ts';
import { isTerminal } from '../../frame/work-labels.ts';
import { trailRow } from './trail.ts';
import { assigneeName, priorityTag, type WorkItemDetail, workStatusName } from './work-item.ts';

/**
 * These types are indexed out of `WorkItemDetail`, so a change in the shape of its evidence shows
 * up here as a compile error instead of drifting from a second declaration.
 */
type Snapshot = WorkItemDetail['evidence'][number];
type Review = Snapshot['reviews'][number];
type Remediation = Snapshot['remediations'][number];

/**
 * The work item dialog labels the stage of a remediation context from this same table, so a
 * changed wording appears in both places.
 */
export const EVIDENCE_REMEDIATION_STATUS = { OPEN: '待整改', READY_FOR_REVIEW: '待复验', RESOLVED: '已闭环' };

const REMEDIATION_STEPS = ['异常签署', '超管整改', '原岗复验'];
/**
 * The number of finished steps is also the index of the current one. OPEN gives 1: step 0 is done
 * and step 1 is current. RESOLVED gives 3, which is past the last index, so all three are done and
 * none is current.
 */
const STEPS_DONE: Record<Remediation['status'], number> = { OPEN: 1, READY_FOR_REVIEW: 2, RESOLVED: 3 };

/**
 * The order of the checks is the order of severity. A snapshot whose own hash fails is shown as
 * broken even if `review_valid` is true, and a review with a failing hash is reported before its
 * decision is looked at.
 */
function stateOf({ hash_valid, latest_review, review_valid }: Snapshot): [tone: string, badge: string] {
  if (!hash_valid) return ['invalid', '内容完整性异常'];
  if (latest_review && !latest_review.hash_valid) return ['invalid', '签署完整性异常'];
  if (review_valid) return ['valid', '已核验'];
  // Reached only when no review counts as valid. A rejection shows as an anomaly; no review at
  // all, or an earlier VERIFIED that is not valid now, falls back to pending.
  return latest_review?.decision === 'REJECTED' ? ['invalid', '已标记异常'] : ['pending', '待核验'];
}

function reviewPanel({ latest_review: review, review_valid }: Snapshot): Markup {
  if (!review) {
    return html`
      <section class="evidence-review pending">
        <strong>该快照尚未核验</strong><small>核验时将记录当前内容哈希、处理人和不可覆盖签名。</small>
      </section>`;
  }
  // The colour follows `review_valid` while the wording follows the decision, so a review that
  // passed but is not valid reads 通过 in the invalid style.
  return html`
    <section class="evidence-review ${review_valid ? 'valid' : 'invalid'}">
      <header class="list-head">
        <span>最新核验</span><strong>${review.decision === 'VERIFIED' ? '通过' : '异常'}</strong>
        <small>${dateTime(review.reviewed_at)}</small>
      </header>
      <p>${review.note}</p>
      <small>签署人 ${review.reviewer} · 观察哈希 ${review.observed_hash.slice(0, 20)}…</small>
    </section>`;
}

/**
 * The two comparisons exclude each other, so a step is done, current or neither. READY_FOR_REVIEW
 * gives 2: steps 0 and 1 are done and step 2 is current.
 */
function remediationFlow({ status }: Remediation): MarkupValue {
  const done = STEPS_DONE[status];
  return REMEDIATION_STEPS.map(
    (step, index) => html`<li class="${index < done && 'done'} ${index === done && 'current'}">${step}</li>`,
  );
}

function remediationPanel({ active_remediation, remediations }: Snapshot, me: Administrator | undefined): MarkupValue {
  // Without an active remediation the first in the list stands in, so the choice depends on the
  // order in which the list arrives. With neither, the panel is left out.
  const remediation = active_remediation ?? remediations[0];
  if (!remediation) return null;
  const { status, remediation_work_no: workNo, resolved_at } = remediation;
  // A fallback for the paragraph below: it appears while `resolution` is empty and gives way to
  // the written conclusion.
  const nextStep =
    status === 'OPEN' ? '整改完成并填写结论后，才能由原处理人复验。' : '整改已提交，等待原任务处理人复验。';
  const fields = facts([
    ['整改任务', workNo],
    ['处理人', assigneeName(remediation.assignee)],
    ['任务状态', workStatusName(remediation.work_status)],
    ['整改时限', dateTime(remediation.due_at)],
  ]);
  // The button has no handler of its own. The tasks view catches clicks on the evidence list by
  // this attribute and takes the work number from its value. The footer includes the button just
  // for a SUPER_ADMIN.
  const openButton = html`<button type="button" class="text-button" data-open-remediation="${workNo}">打开整改任务</button>`;
  return html`
    <section class="remediation ${status.toLowerCase()}">
      <header class="list-head">
        <strong>异常整改链</strong>${pill(labelOf(EVIDENCE_REMEDIATION_STATUS, status))}
        ${priorityTag(remediation.remediation_priority || 'P0')}
      </header>
      <ol class="remediation-flow">${remediationFlow(remediation)}</ol>
      <div class="facts">${fields}</div>
      <p>${remediation.resolution || nextStep}</p>
      <footer class="list-head">
        <small>${number(remediations.length)} 个整改周期${resolved_at && ` · ${dateTime(resolved_at)} 闭环`}</small>
        ${me?.role === 'SUPER_ADMIN' && openButton}
      </footer>
    </section>`;
}

/**
 * Turns one review into a trail entry. A failing hash marks the row twice, by its tone and by a
 * suffix after the shortened signature, so the warning does not rest on colour alone.
 */
function reviewRow({ decision, reviewed_at, note, reviewer, review_hash, hash_valid }: Review): Markup {
  return trailRow({
    title: decision === 'VERIFIED' ? '核验通过' : '标记异常',
    time: reviewed_at,
    tone: hash_valid ? '' : 'invalid',
    note,
    signature: `${reviewer} · 核验签名 ${review_hash.slice(0, 16)}…${hash_valid ? '' : ' · 签名异常'}`,
  });
}

/**
 * `toReversed` returns a copy, so the last review in the array is listed first while the item in
 * the store keeps its order.
 */
function reviewHistory({ reviews }: Snapshot): MarkupValue {
  if (reviews.length === 0) return null;
  return html`
    <section class="trail">
      <h4>核验历史 · ${number(reviews.length)} 条</h4>${reviews.toReversed().map(reviewRow)}
    </section>`;
}

/** Why the snapshot cannot be signed as verified; empty when it can. */
function verificationBlock({ hash_valid, latest_review, active_remediation: remediation }: Snapshot): string {
  // The comparison with `false` matters: without a latest review the optional chain yields
  // undefined, which must not count as a broken signature.
  if (!hash_valid || latest_review?.hash_valid === false) return '完整性异常时不能签署通过';
  // Only an OPEN remediation blocks. At READY_FOR_REVIEW signing has to be possible, because that
  // signature is the repeat check which the remediation waits for.
  return remediation?.status === 'OPEN' ? `请先完成整改任务 ${remediation.remediation_work_no}` : '';
}

/**
 * The blocking reason affects the approve button alone; marking an anomaly stays possible when
 * hashes fail or a remediation is open.
 */
function reviewControls(snapshot: Snapshot): Markup {
  const block = verificationBlock(snapshot);
  // The tasks view reads both attributes on a click: the snapshot id from the first, the decision
  // from the second. Renaming either one breaks signing there.
  const markers = (decision: Review['decision']) => ({
    'data-review-evidence': snapshot.id,
    'data-review-decision': decision,
  });
  const verifyLabel = snapshot.active_remediation?.status === 'READY_FOR_REVIEW' ? '复验通过' : '核验通过';
  // The reason doubles as the tooltip, so a disabled button explains itself. An empty reason is
  // turned into null and leaves the button enabled.
  const verifyAttributes = attributes({ ...markers('VERIFIED'), disabled: block !== '', title: block || null });
  return html`
    <textarea rows="2" maxlength="1000" placeholder="填写核验依据、异常点或处理建议"
      data-evidence-review-note="${snapshot.id}"></textarea>
    <div class="button-row">
      ${rowButton('标记异常', markers('REJECTED'), 'danger')}
      <button type="button" class="row-button approve"${verifyAttributes}>${verifyLabel}</button>
    </div>`;
}

/** Why the administrator may not sign; empty when they may. */
function signingHint({ status, assignee }: WorkItemDetail, me: Administrator | undefined): string {
  // An ended task comes first, so it reads as closed even when nobody holds it. The unclaimed case
  // precedes the comparison, which therefore always has a real assignee; with `me` undefined it
  // fails and the hint appears.
  if (isTerminal(status)) return '任务已结束，核验记录只读。';
  if (!assignee) return '认领任务后可签署证据核验。';
  return assignee === me?.username ? '' : `当前由 ${assignee} 处理，仅处理人可签署。`;
}

/**
 * The right to sign depends on the item and not on the snapshot, so the hint is worked out once.
 * Each card then holds either that hint or the review controls, and the first card starts open.
 */
export function evidenceCards(item: WorkItemDetail, me: Administrator | undefined): Markup[] {
  const hint = signingHint(item, me);
  return item.evidence.map((snapshot, index) => {
    const [tone, badge] = stateOf(snapshot);
    const origin = facts([
      ['来源', snapshot.source_key],
      ['采集人', snapshot.captured_by],
    ]);
    // The badge uses the class `checking` for a pending snapshot, while the card itself keeps
    // `pending`; the other tones are the same on both.
    return html`
      <details class="evidence-card ${tone}" ${index === 0 && 'open'}>
        <summary>
          <span class="status-pill evidence-badge ${tone === 'pending' ? 'checking' : tone}">${badge}</span>
          <strong>${snapshot.source_type} · 快照 #${snapshot.id}</strong>
          <small>${dateTime(snapshot.captured_at)} · ${snapshot.payload_hash.slice(0, 16)}…</small>
        </summary>
        <div class="evidence-body">
          <div class="facts">${origin}</div>
          ${reviewPanel(snapshot)}${remediationPanel(snapshot, me)}${reviewHistory(snapshot)}
          ${hint ? html`<p class="field-hint">${hint}</p>` : reviewControls(snapshot)}
          <pre>${JSON.stringify(snapshot.payload, null, 2)}</pre>
          <code title="${snapshot.payload_hash}">SHA-256 ${snapshot.payload_hash}</code>
        </div>
      </details>`;
  });
}
