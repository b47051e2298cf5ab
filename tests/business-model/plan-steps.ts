/*
 * Shared steps for tests that work on the plan page: opening it, changing the member, filling in a
 * form and approving a version. The functions at the end read what the page currently shows and
 * change nothing, so a test calls them after the step it wants to judge.
 */
import type { UserId } from '#launcher/platform/context.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import type { Target } from '#launcher/testing/screen.ts';
import { continueAs, openAt } from './steps.ts';

const PLANS_PAGE = '制度版本';

export const openPlans = (project: string) => openAt(project, PLANS_PAGE);

export function reopenPlansAs(app: AppDriver, userId: UserId, project: string): Promise<void> {
  return continueAs(app, userId, project, PLANS_PAGE);
}

/** Fills the fields, given by their labels, and presses a button. */
export async function submit(app: AppDriver, entries: Record<string, string>, button: Target): Promise<void> {
  // The fields come first, because a button may stay disabled until its form is complete.
  await app.fillAll(entries);
  await app.click(button);
}

/** The finance reviewer and then the compliance reviewer approve the newest version; the operator comes back. */
export async function approveByTwo(app: AppDriver, project: string): Promise<void> {
  await reopenPlansAs(app, 'user-zhou', project);
  await submit(app, { 财务审批审批意见: '预算可控' }, '批准');
  await reopenPlansAs(app, 'user-chen', project);
  await submit(app, { 合规审批审批意见: '符合规定' }, '批准');
  // Whoever was signed in before, user-xu is afterwards; a test that needs another member must
  // switch again.
  await reopenPlansAs(app, 'user-xu', project);
}

/**
 * Looks for the whole label in the list of button texts, so a longer label that merely contains it
 * does not count.
 */
export const offers = (app: AppDriver, button: string) => app.texts('button').includes(button);
/**
 * Takes the last child of each current step, which leaves out whatever stands before it in the
 * step.
 */
export const currentSteps = (app: AppDriver) => app.texts('.progress-step.current > :last-child');
export const errorOf = (app: AppDriver) => app.text('.governance .form-error');
export const noticeOf = (app: AppDriver) => app.text('.governance .form-notice');
