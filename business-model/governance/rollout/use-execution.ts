/*
 * Loads the records of one rollout authorization and provides the functions that control,
 * calculate, review and post its execution. Loading runs in two stages, because the earning drafts
 * can be fetched only once the latest execution is known. From the records it derives the control
 * state, the open window and the exposure, which the panel uses to choose its forms. The four
 * functions build a body from the project scope and a form, then give action.run the request and
 * the reload that follows it.
 */
import { useState } from 'react';
import { api } from '../../api/api.ts';
import type { ReviewDecision } from '../../domain/common-fields.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import type { ControlAction, RolloutAuthorization, RolloutEarningDraft } from '../../domain/rollouts.ts';
import { dayOf, localDate, periodBounds } from '../../kit/dates.ts';
import { refs } from '../../kit/entries.ts';
import { largestFirst, latestFirst } from '../../kit/lists.ts';
import { type Action, useAction } from '../../kit/use-action.ts';
import { useForm } from '../../kit/use-form.ts';
import { readAll, useLoader } from '../../kit/use-loader.ts';
import { exposureOf, isWindowOpen } from './authorization.ts';
import { useReviewForm } from './review-parts.tsx';

export interface ExecutionSubject {
  project: Project;
  authorization: RolloutAuthorization;
  /** ISO times: the period of the approved simulation. */
  defaultPeriod?: { start: string; end: string };
}

/**
 * Typed by ControlAction, so a new control action needs its notice here before the code compiles.
 */
const controlNotices: Record<ControlAction, string> = {
  PAUSE: '灰度执行已紧急暂停',
  RESUME: '灰度执行已恢复',
  STOP: '灰度授权已永久终止',
};

const reviewNotices: Record<ReviewDecision, string> = {
  APPROVED: '灰度放款复核已批准，仍需独立钱包发布',
  REJECTED: '灰度草稿已拒绝并释放风险敞口',
};

function useExecutionRecords({ project, authorization }: ExecutionSubject, action: Action) {
  // The constant tuple type lets the three ids be spread into the API calls, and their order must
  // match the parameters there. The same tuple serves as the loader's inputs.
  const subject = [project.tenantId, project.id, authorization.id] as const;
  const [drafts, setDrafts] = useState<RolloutEarningDraft[]>([]);
  const { data, reload } = useLoader({
    inputs: subject,
    initial: { events: [], executions: [], reviews: [], exposure: [] },
    read: () =>
      readAll({
        events: api.modelPolicyRolloutControlEvents(...subject),
        executions: api.modelPolicyRolloutExecutions(...subject).then(latestFirst),
        reviews: api.modelPolicyRolloutExecutionReviews(...subject),
        exposure: api.modelPolicyExposureLedger(...subject),
      }),
    // Takes the first execution of the sorted list and fetches its drafts, or uses an empty list
    // if there is none. The check after the await drops an answer that arrives when this load is
    // no longer current, which would otherwise overwrite newer drafts.
    async readMore({ executions: [latest] }, isCurrent) {
      const answer = latest ? await api.modelPolicyRolloutEarningDrafts(project.tenantId, project.id, latest.id) : [];
      if (isCurrent()) setDrafts(answer);
    },
    action,
    loadFailure: '灰度执行数据读取失败',
  });

  const [execution] = data.executions;
  // Drafts live in their own state, apart from the other records, so they may still belong to an
  // earlier execution. Matching on the id hides those, and it also finds the review for the
  // current execution. Without an execution the id is undefined and nothing matches.
  const ofExecution = ({ executionId }: { executionId: string }) => executionId === execution?.id;
  // The control state is what the last event in the list resulted in, so this relies on the events
  // arriving oldest first. With no events the rollout counts as ARMED.
  return {
    // Wrapped so that arguments given by a caller are not passed on to the loader.
    reload: () => reload(),
    controlState: data.events.at(-1)?.resultingState ?? 'ARMED',
    windowOpen: isWindowOpen(authorization),
    exposure: exposureOf(data.exposure, authorization.exposureCapMinor),
    execution,
    payoutReview: data.reviews.find(ofExecution),
    drafts: largestFirst(drafts.filter(ofExecution), ({ amountMinor }) => amountMinor),
  };
}

export type Execution = ReturnType<typeof useExecution>;

/** Carries one authorization from a frozen permission to money in wallets. */
export function useExecution(subject: ExecutionSubject) {
  // The period of the approved simulation is optional; without it the calculation starts from
  // dates near today.
  const { project, authorization, defaultPeriod } = subject;
  const scope = scopeOf(project);
  const action = useAction('execution', authorization);
  const { reload, ...records } = useExecutionRecords(subject, action);
  const { execution } = records;
  const controlForm = useForm({ reason: '', evidence: '' });
  // These are starting values that the user can change. The simulation's ISO times are cut to
  // days, and without them the period runs from localDate(-1) to localDate().
  const calculationForm = useForm(() => ({
    start: defaultPeriod ? dayOf(defaultPeriod.start) : localDate(-1),
    end: defaultPeriod ? dayOf(defaultPeriod.end) : localDate(),
    evidence: '',
  }));
  const reviewForm = useReviewForm();
  const postingForm = useForm({ evidence: '' });

  function control(change: ControlAction): void {
    const { reason, evidence } = controlForm.values;
    // In the body, action names the requested change, while the action that runs the task is the
    // object from useAction. The evidence text is sent as a list.
    const body = { ...scope, action: change, reason, evidenceRefs: refs(evidence) };
    const task = () => api.changeModelPolicyRolloutControl(authorization.id, body);
    // The key carries the change, giving control-PAUSE or control-STOP, so the three controls are
    // told apart.
    void action.run({
      key: `control-${change}`,
      task,
      reload,
      success: controlNotices[change],
      fallback: '停机控制失败',
    });
  }

  // Needs no existing execution, unlike review and post, because it is the request that creates
  // one. The entered days are widened to bounds by periodBounds.
  function calculate(): void {
    const { values } = calculationForm;
    const task = () =>
      api.calculateModelPolicyRolloutExecution(authorization.id, {
        ...scope,
        ...periodBounds(values),
        evidenceRefs: refs(values.evidence),
      });
    const success = '灰度草稿已完成双重重算和敞口预占，尚未写入正式钱包';
    void action.run({ key: 'calculate', task, reload, success, fallback: '灰度计算失败' });
  }

  function review(decision: ReviewDecision): void {
    // There is nothing to review before the first calculation, so no request is made. The check
    // also lets the task below use the id without a further test.
    if (!execution) return;
    const task = () => api.reviewModelPolicyRolloutExecution(execution.id, { ...scope, decision, ...reviewForm.body });
    void action.run({ key: 'review', task, reload, success: reviewNotices[decision], fallback: '灰度放款复核失败' });
  }

  // Posts the execution that was current in the render of the click. The reload afterwards brings
  // in its new status, on which the panel's posting record depends.
  function post(): void {
    if (!execution) return;
    const body = { ...scope, evidenceRefs: refs(postingForm.values.evidence) };
    const task = () => api.postModelPolicyRolloutExecution(execution.id, body);
    const success = '灰度收益已生成正式结算并完成钱包双分录入账';
    void action.run({ key: 'post', task, reload, success, fallback: '灰度钱包入账失败' });
  }

  // The records are spread in without reload, which stays inside the hook, so the forms refresh
  // the data by running one of the functions.
  return {
    ...records,
    action,
    controlForm,
    calculationForm,
    reviewForm,
    postingForm,
    control,
    calculate,
    review,
    post,
  };
}
