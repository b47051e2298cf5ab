/** The payout scheme of the shown scope's root network: edit, preview, publish as a new version. */

import { html, type Markup } from '#runtime/markup.ts';
import type { DividendSchemePreview } from '../../../../backend/team/commission/scheme-preview.ts';
import type { WorkspaceDividendCenter } from '../../../../backend/team/workspace/bootstrap.ts';
import {
  byId,
  controlValue,
  draw,
  queryAll,
  setControlValue,
  setDisabled,
  setText,
  whileBusy,
} from '../../../shared/elements.ts';
import { on, onClick, onSubmit } from '../../../shared/events.ts';
import { fixedPercent, number } from '../../../shared/format.ts';
import { toStoredUnits } from '../../../shared/numbers.ts';
import { figureTiles, tonedChange } from '../../../shared/pieces.ts';
import { api } from '../../frame/api.ts';
import { type ConfirmationRequest, requestOperationConfirmation } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';
import { can } from '../../frame/gating.ts';
import type { Store } from '../../frame/store.ts';
import { attempt, toast, toastError } from '../../frame/toast.ts';
import { dropPayoutDraft, PAYOUT_REASON, runTeamCommand } from './center.ts';
import { finding, placeholder, teamAdminMoney } from './pieces.ts';

const FORM = 'team-admin-dividend-form';
/**
 * A field's position in this list is its level: the payload keys the rates by it and fillForm
 * looks up the stored rates with it, so the order must hold.
 */
const RATES = ['team-admin-rate-0', 'team-admin-rate-1', 'team-admin-rate-2', 'team-admin-rate-3'];
const CAP = 'team-admin-payout-cap';
const STRATEGY = 'team-admin-strategy';

/**
 * Counted after trimming. The message for a shorter reason spells the 4 out, so the two change
 * together.
 */
const MIN_REASON_LENGTH = 4;

/**
 * The compensation's plan wins over the scheme's, and the result is undefined when neither has
 * one. The form is filled from this plan and the payload starts from it, so both must take it from
 * the same place.
 */
const planOf = (dividends: WorkspaceDividendCenter | undefined) =>
  dividends?.compensation.plan_config ?? dividends?.scheme?.plan_config;

/**
 * The way back from fillForm, which shows the stored cap divided by 100: a cap of 4550 reads 45.50
 * in its field.
 */
const basisPointsIn = (input: string) => toStoredUnits(controlValue(input));

/**
 * Reads the form as it stands for both the preview and the publish, so the two requests share one
 * shape. Rates come out keyed by level, 0 to 3. The loaded plan is spread first so that the
 * strategy and cap from the form override it.
 */
function teamAdminDividendPayload({ teamCenter }: Store) {
  return {
    root_member_id: teamCenter?.selected_root_id ?? '',
    rates: Object.fromEntries(RATES.map((input, level) => [level, basisPointsIn(input)])),
    // The plan's other settings go back as they came.
    config: {
      ...planOf(teamCenter?.selected?.dividend_center),
      strategy_code: controlValue(STRATEGY),
      payout_cap_bp: basisPointsIn(CAP),
    },
  };
}

function previewCard({ summary, warnings }: DividendSchemePreview): Markup {
  // Made a number so that its sign can be tested: zero and gains get a plus in front, a negative
  // amount gets nothing added.
  const delta = Number(summary.payout_delta);
  const tiles = figureTiles([
    ['当前拨出', fixedPercent(summary.current_payout_ratio, 2)],
    ['试算拨出', fixedPercent(summary.proposed_payout_ratio, 2)],
    ['分红变化', tonedChange(delta, (delta < 0 ? '' : '+') + teamAdminMoney(delta))],
    ['影响成员', `${number(summary.changed_member_count)} 人`],
  ]);
  const findings = warnings.map(({ severity, title, message }) => finding(severity, title, message));
  return html`
    <div class="figure-tiles">${tiles}</div>
    ${findings.length > 0 ? findings : finding('safe', '试算通过', '未发现额外拨出或封顶风险。')}`;
}

function renderTeamDividendPreview({ teamDividendPreview: preview }: Store): void {
  draw(
    'team-admin-dividend-preview',
    preview
      ? previewCard(preview)
      : placeholder('先试算，再保存', '系统会展示拨出比、成本变化、受影响成员和封顶风险。'),
  );
}

/**
 * A level without a stored rate leaves its field untouched, while a missing plan gives a cap of
 * 0.00 and the BALANCED strategy.
 */
function fillForm(dividends: WorkspaceDividendCenter): void {
  const plan = planOf(dividends);
  for (const [level, input] of RATES.entries()) {
    const rate = dividends.rates?.[level];
    // Tests the record, not its percentage, so a rate of 0 is still written, as 0.00.
    if (rate) setControlValue(input, rate.rate_percent.toFixed(2));
  }
  setControlValue(CAP, ((plan?.payout_cap_bp ?? 0) / 100).toFixed(2));
  setControlValue(STRATEGY, plan?.strategy_code ?? 'BALANCED');
}

export function renderPayoutScheme(admin: AdminContext, rootId: string, dividends: WorkspaceDividendCenter): void {
  const version = number(dividends.scheme?.scheme_version);
  const ratio = fixedPercent(dividends.compensation.summary.payout_ratio, 2);
  setText('team-admin-scheme-version', `${rootId} · V${version} · 拨出 ${ratio}`);

  // Otherwise a refresh would leave the preview standing for rates that the form no longer holds.
  if (!admin.store.teamDividendEdited) fillForm(dividends);
  const isReadOnly = !can(admin, 'CONFIG');
  // Set in both directions on each render, so the controls open again once the permission is
  // there.
  for (const control of queryAll('input, select, textarea, button', byId(FORM))) setDisabled(control, isReadOnly);
  renderTeamDividendPreview(admin.store);
}

/**
 * Marks the form as edited, which keeps later renders from overwriting it, and drops the preview
 * because it was worked out for the former values. Saving is then refused until a new preview
 * arrives.
 */
function noteEdit(store: Store): void {
  store.teamDividendEdited = true;
  store.teamDividendPreview = undefined;
  renderTeamDividendPreview(store);
}

function previewTeamDividendScheme(admin: AdminContext): void {
  const { store } = admin;
  whileBusy('team-admin-preview', '试算中…', () =>
    attempt(async () => {
      const body = teamAdminDividendPayload(store);
      store.teamDividendPreview = await api(admin, 'POST /api/admin/team-dividend/preview', { body });
      renderTeamDividendPreview(store);
      toast('分账影响试算已生成');
    }),
  );
}

/**
 * The ratio and the cap come from the preview's summary, not from the form's fields.
 */
function publishConfirmation(rootId: string, { summary }: DividendSchemePreview): ConfirmationRequest {
  return {
    kicker: 'DIVIDEND GOVERNANCE',
    title: '确认发布新的团队分账版本',
    summary: '新方案会替换当前自然月根网体的有效试算方案，并影响团队分红预测。',
    objects: [
      ['根网体', rootId],
      ['试算拨出比', fixedPercent(summary.proposed_payout_ratio, 2)],
      ['拨出封顶', fixedPercent(summary.payout_cap_percent, 2)],
    ],
    impact: '旧版本会归档；新版本、调整依据和管理身份都会进入操作审计。',
    tone: 'high-risk',
    confirmLabel: '发布新版本',
  };
}

async function saveTeamDividendScheme(admin: AdminContext): Promise<void> {
  const preview = admin.store.teamDividendPreview;
  const reason = controlValue(PAYOUT_REASON).trim();
  if (reason.length < MIN_REASON_LENGTH) return toastError('请填写至少 4 个字符的调整依据');
  // A missing preview and one that the server marked as not savable are refused alike.
  if (!preview?.can_save) return toastError('请先完成有效试算，再保存新版本');

  // Taken before the dialog opens, so what is sent is what the form held when the confirmation was
  // asked for.
  const payload = teamAdminDividendPayload(admin.store);
  const { root_member_id: rootId, rates, config } = payload;
  if (!(await requestOperationConfirmation(admin, publishConfirmation(rootId, preview)))) return;

  // The same change to the same version is the same command, however often it is sent.
  const idempotencyKey = [
    'team-dividend',
    rootId,
    preview.base_version,
    ...Object.values(rates),
    config.payout_cap_bp,
  ].join('-');
  await runTeamCommand(admin, async () => {
    await api(admin, 'POST /api/admin/team-dividend', { body: { ...payload, reason }, idempotencyKey });
    // A rejected request throws before this line, so the draft stays for another try.
    dropPayoutDraft(admin.store);
    renderTeamDividendPreview(admin.store);
    return '团队分账新版本已发布';
  });
}

export function bindPayoutScheme(admin: AdminContext): void {
  // The reason field is left out on purpose of the rule: typing a reason changes no figure and
  // keeps the preview. Values that a script sets fire no input event, so filling the form does not
  // count as an edit.
  for (const control of [...RATES, CAP, STRATEGY]) on(control, 'input', () => noteEdit(admin.store));
  onClick('team-admin-preview', () => previewTeamDividendScheme(admin));
  onSubmit(FORM, () => saveTeamDividendScheme(admin));
}
