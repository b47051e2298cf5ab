/*
 * Draws the drawer in which the dividend scheme is edited, and saves the result as a new version.
 * Opening it checks the right to edit, renders the form, attaches the listeners and starts a first
 * preview. Edits and presets both lead to a new preview, which in turn decides whether the submit
 * button is usable. On submit the fields are converted to stored units and sent with an
 * idempotency key, and a success opens the drawer again.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { byId, findById } from '../../../shared/elements.ts';
import { on, onClick, onSubmit } from '../../../shared/events.ts';
import { twoLines } from '../../../shared/pieces.ts';
import { newIdempotencyKey } from '../../../shared/requests.ts';
import { ratePercent } from '../../format.ts';
import { showDrawer } from '../../frame/drawer.ts';
import { toast } from '../../frame/shell.ts';
import { markActive } from '../../kit/controls.ts';
import { drawerForm, noteField } from '../../kit/fields.ts';
import { eyebrow, toneOf, waiting } from '../../kit/pieces.ts';
import { hero, section, type TimelineEntry, timeline } from '../../kit/sections.ts';
import { runCommand } from '../../session/commands.ts';
import { dividendCenter, state } from '../../state.ts';
import type { DividendCenter, DividendScheme } from '../../workspace.ts';
import { bonusRatesText } from './payout-pieces.ts';
import { dividendSchemePayload, schemeInputs } from './scheme-fields.ts';
import { requestDividendPreview, SAVE_LABEL, scheduleDividendPreview } from './scheme-preview.ts';

const FORM_ID = 'dividend-settings-form';

/** A preset's percentages, in the order of these fields. It leaves every other field as it is. */
const PRESET_FIELDS = ['generation_0', 'generation_1', 'generation_2', 'incremental_rate', 'payout_cap'];
/**
 * `percentages` is matched to `PRESET_FIELDS` by position, so both must change together. The
 * numbers are percents as typed, not basis points: 0.8 here fills the field with 0.80.
 */
const PRESETS = [
  { code: 'CONSERVATIVE', title: '稳健控制', note: '较低管理奖 · 封顶 8%', percentages: [0.5, 0.3, 0.2, 0.5, 8] },
  { code: 'BALANCED', title: '平衡增长', note: '级差＋有限代＋增量', percentages: [0.8, 0.5, 0.3, 1, 10] },
  { code: 'GROWTH', title: '增长激励', note: '提高增量奖 · 封顶 12%', percentages: [1.2, 0.8, 0.5, 2, 12] },
];

/**
 * The highlight is set here for the saved strategy. `applyPayoutPreset` later moves it by way of
 * the container's id and the `data-payout-preset` attribute, so these names must agree.
 */
function presetButtons(activeCode: string): Markup {
  const buttons = PRESETS.map(
    ({ code, title, note }) => html`<button type="button" class="${code === activeCode ? 'active' : ''}"
      data-payout-preset="${code}">${twoLines(title, note)}</button>`,
  );
  return html`<div id="payout-presets" class="payout-presets">${buttons}</div>`;
}

/**
 * The preview area starts out in its loading state because `openDividendSettings` schedules a
 * preview as soon as the form is drawn.
 */
function schemeForm(center: DividendCenter): Markup {
  const fields = [
    schemeInputs(center),
    html`<section class="record-card">
      <header class="card-head">
        <div>${eyebrow('SAVE-BEFORE SIMULATION')}<h4>保存前影响试算</h4></div>
        <button type="button" id="dividend-preview-button" class="row-button">重新试算</button>
      </header>
      <small>比例变化后自动重算，不写入资金、不生成版本。</small>
      <div id="dividend-preview" class="dividend-preview loading">${waiting('正在使用当前方案算法试算…')}</div>
    </section>`,
    noteField('调整依据', {
      name: 'reason',
      minlength: 4,
      required: true,
      placeholder: '说明经营规模、激励政策、成本约束或管理要求等调整依据',
    }),
  ];
  const hint = '比例按基点保存，金额按分计算。总拨出封顶不得低于0级职级比例，超出的代数奖与增量奖会按比例压缩。';
  // The label is shared with the preview code, which puts it back on the button once saving is
  // possible again.
  return drawerForm(FORM_ID, fields, SAVE_LABEL, hint);
}

function versionEntry(scheme: DividendScheme): TimelineEntry {
  const levelRates = scheme.rates.map((rate) => ratePercent(rate.rate_percent)).join(' / ');
  return {
    tone: toneOf(scheme.status),
    title: `V${scheme.scheme_version} · ${scheme.plan_config.strategy_label} · ${scheme.created_by_name}`,
    texts: [`职级 ${levelRates} · ${bonusRatesText(scheme.plan_config)}`, scheme.change_reason],
    time: scheme.created_at,
  };
}

function schemeSettings(center: DividendCenter): MarkupValue {
  return [
    hero({
      caption: `${center.period_label} · 当前 V${center.scheme.scheme_version}`,
      headline: '先选策略，再微调比例',
      text:
        '日常只需选择一个预设策略并确认核心比例；资格门槛与规则库模拟比例放在高级设置中。' +
        '保存生成新版本，但不会改写资金或正式结算。',
    }),
    section('快捷策略', presetButtons(center.scheme.plan_config.strategy_code)),
    section('核心分账比例', schemeForm(center)),
    section('不可覆盖的方案历史', timeline(center.scheme_history.map(versionEntry))),
  ];
}

export function openDividendSettings(): void {
  const center = dividendCenter();
  // A centre that is not there ends here too, with the same message as a missing right to edit.
  if (!center?.can_edit_scheme) {
    toast('当前范围仅可查看上级方案，请切回总网体后调整');
    return;
  }
  showDrawer({ eyebrow: 'DIVIDEND SCHEME CONTROL', title: '调整分账测算方案', body: schemeSettings(center) });

  // The form exists only once `showDrawer` has drawn the body, so the lookup and all the listeners
  // must come after it.
  const form = byId<HTMLFormElement>(FORM_ID);
  const previewEdit = ({ target }: Event) => {
    // The reason is not part of the preview request, so typing it does not trigger another
    // calculation.
    if ((target as Element).getAttribute('name') !== 'reason') scheduleDividendPreview(form);
  };
  // One edit can raise both events. They restart the same timer, so two that fall within the
  // typing pause make one request.
  on(form, 'input', previewEdit);
  on(form, 'change', previewEdit);
  onSubmit(form, updateDividendScheme);
  onClick('dividend-preview-button', () => requestDividendPreview(form));
  // With no delay, the saved values are previewed straight away, which also brings the submit
  // button into the right state.
  scheduleDividendPreview(form, 0);
}

export function applyPayoutPreset(code: string): void {
  const preset = PRESETS.find((offered) => offered.code === code);
  const form = findById<HTMLFormElement>(FORM_ID);
  // The drawer may have been closed, so a missing form is a normal case and ends the call quietly.
  if (!preset || !form) return;

  // A preset with too few numbers would give undefined, which the default turns into an empty
  // field. A name with no input is skipped.
  const fill = (name: string, value = '') => {
    const input = form.querySelector<HTMLInputElement>(`[name="${name}"]`);
    if (input) input.value = value;
  };
  // The code goes into the hidden field, so it is sent along with the rates.
  fill('strategy_code', code);
  for (const [index, name] of PRESET_FIELDS.entries()) fill(name, preset.percentages[index]?.toFixed(2));
  markActive('payout-presets', 'data-payout-preset', code);
  // Setting `value` from a script raises no input event, so the preview has to be asked for here.
  scheduleDividendPreview(form, 0);
}

function updateDividendScheme(form: HTMLFormElement): Promise<void> {
  const { data, rates, config } = dividendSchemePayload(form);
  // Kept on the form, which only a success replaces: a save whose answer was lost cannot make a second version.
  const key = form.getAttribute('data-idempotency-key') ?? newIdempotencyKey(`team-dividend-${state.scopeId}`);
  // Stored before the request starts, so that a second submit of this form finds the same key.
  form.setAttribute('data-idempotency-key', key);
  return runCommand('PATCH /api/team/dividend-scheme', {
    form,
    headers: { 'X-Idempotency-Key': key },
    body: { rates, config, reason: data.reason },
    fallback: '级差分红方案更新失败',
    reopen: openDividendSettings,
    notice: ({ scheme }) => `分账方案 V${scheme.scheme_version} 已生效并完成重算`,
  });
}
