/** Purpose, duration, ratio and resolution, and the summary of them in the preview panel. */
import { html, type Markup } from '#runtime/markup.ts';
import { creative } from '../../domain/creative-state.ts';
import {
  type Choice,
  clampDuration,
  DURATION_SECONDS,
  easyVideoSpecializations,
  getEasyVideoModeLabel,
  getEasyVideoRatioLabel,
  getEasyVideoRatioOptions,
  isRatioLocked,
  resolveEasyVideoMode,
  SPECIALIZATIONS,
  type Specialization,
} from '../../domain/video-parameters.ts';
import { COMMIT_EVENTS, delegate, listen, part, parts } from '../elements.ts';
import { redraw } from '../redraw.ts';
import { showToast } from '../toast.ts';
import type { CreativeForm } from './creative-form.ts';

/**
 * Each hook serves as attribute in the markup and as selector or delegated name in the handlers,
 * so both sides must use these constants.
 */
const PURPOSE = 'data-creative-specialization';
const RATIO = 'data-creative-ratio';
const RESOLUTION = 'data-creative-resolution';

function purposeButton(specialization: Specialization): Markup {
  const { label, description } = easyVideoSpecializations[specialization];
  return html`<button class="choice purpose" type="button" ${PURPOSE}="${specialization}">
    <strong>${label}</strong><small>${description}</small>
  </button>`;
}

/**
 * The ratio and resolution rows start empty, because their buttons depend on the purpose and its
 * references; renderDynamicVideoParameters fills them. The purpose buttons are fixed and are
 * written here once.
 */
export function parametersMarkup(): Markup {
  // Slider and number field share one set of bounds. A number field still accepts typed values
  // outside them, which is why updateDuration clamps as well.
  const range = html`min="${DURATION_SECONDS.min}" max="${DURATION_SECONDS.max}" step="1"`;
  return html`<section class="form-card">
    <div class="parameter">
      <h2>生成用途</h2>
      <div class="purpose-options" role="group" aria-label="视频生成用途">${SPECIALIZATIONS.map(purposeButton)}</div>
    </div>
    <div class="parameter">
      <h2>视频时长</h2>
      <div class="duration-row">
        <input class="slider" type="range" ${range} aria-label="视频时长滑杆" data-creative-duration-range>
        <input class="text-field" type="number" ${range} aria-label="视频时长输入" data-creative-duration-input>
        <span>秒</span>
      </div>
      <small class="hint">可选择 4-15 秒。</small>
    </div>
    <div class="parameter">
      <h2>画幅适配</h2>
      <div class="choice-row" role="group" aria-label="画幅适配" data-creative-ratio-options></div>
    </div>
    <div class="parameter">
      <h2>分辨率选择</h2>
      <div class="choice-row" role="group" aria-label="分辨率选择" data-creative-resolution-options></div>
    </div>
  </section>`;
}

function choiceButton(hook: string, { value, label }: Choice, disabled = false): Markup {
  return html`<button class="choice" type="button" ${hook}="${value}" ${disabled && 'disabled'}>${label}</button>`;
}

/**
 * Compares the hook's attribute with the value as text. A value that matches no button leaves the
 * whole group unpressed.
 */
function markChosen(root: Element, hook: string, value: string): void {
  for (const button of parts(root, `[${hook}]`)) {
    const chosen = button.getAttribute(hook) === value;
    button.classList.toggle('active', chosen);
    button.setAttribute('aria-pressed', String(chosen));
  }
}

/**
 * Finds the buttons in the page, so it must run after any redraw of them. The ratio and resolution
 * handlers call it alone, since a choice changes the marks and the summary but not which buttons
 * are offered.
 */
function updateRenderMeta({ root, selected }: CreativeForm): void {
  markChosen(root, PURPOSE, creative.easyVideoSpecialization);
  markChosen(root, RATIO, creative.easyVideoRatio);
  markChosen(root, RESOLUTION, creative.easyVideoResolution);
  part(root, '[data-creative-render-meta]').textContent = [
    easyVideoSpecializations[creative.easyVideoSpecialization].label,
    getEasyVideoModeLabel(resolveEasyVideoMode(selected)),
    getEasyVideoRatioLabel(creative.easyVideoRatio),
    creative.resolutionLabel,
  ].join(' · ');
}

/** Offers the ratios and resolutions that suit the purpose and its references. */
export function renderDynamicVideoParameters(form: CreativeForm): void {
  const specialization = creative.easyVideoSpecialization;
  const mode = resolveEasyVideoMode(form.selected);
  // Lets the state adapt to the mode before anything below reads the ratio and resolution to mark
  // buttons and write the summary.
  creative.fitParameters(mode);

  // The lock applies to the whole group: when the ratio is locked, its options stay visible but
  // each one is disabled.
  const ratios = getEasyVideoRatioOptions(specialization, mode).map((value) =>
    choiceButton(RATIO, { value, label: getEasyVideoRatioLabel(value) }, isRatioLocked(specialization, mode)),
  );
  const resolutions = easyVideoSpecializations[specialization].resolutions.map((choice) =>
    choiceButton(RESOLUTION, choice),
  );
  redraw(part(form.root, '[data-creative-ratio-options]'), ratios);
  redraw(part(form.root, '[data-creative-resolution-options]'), resolutions);
  // Comes last because freshly drawn buttons carry no pressed state yet.
  updateRenderMeta(form);
}

/**
 * The order matters. The text is stored first, while the old purpose is still current; then the
 * purpose switches, and only then is the stored prompt read back, which by now is the one for the
 * new purpose.
 */
function changePurpose(form: CreativeForm, specialization: Specialization): void {
  creative.setEasyVideoPrompt(form.outline.textOrStored);
  // The mode comes from the references kept for the purpose being entered, not from those of the
  // purpose being left.
  creative.switchSpecialization(specialization, resolveEasyVideoMode(form.selectedBySpecialization[specialization]));
  form.outline.show(creative.easyVideoPrompt);
  // The field may have been disabled under the purpose just left, so it is opened again here.
  form.outline.disabled = false;
  form.referencesChanged();
  showToast(`已切换为${easyVideoSpecializations[specialization].label}。`);
}

/**
 * Keeps four places in step: the stored seconds, the slider, the number field and the title of the
 * preview. The slider and leaving the field go through showDuration, typing goes through
 * updateDuration.
 */
function bindDuration(root: Element): void {
  const slider = part<HTMLInputElement>(root, '[data-creative-duration-range]');
  const field = part<HTMLInputElement>(root, '[data-creative-duration-input]');

  /** Leaves the number field's own text alone: the "1" of "12" is no duration yet. */
  function updateDuration(entered: string | number): void {
    // Typing 12 comes through here twice, first as "1" and then as "12". State, slider and title
    // follow the clamped value both times, while the field keeps the typed digits.
    const seconds = clampDuration(entered);
    creative.easyVideoDurationSeconds = seconds;
    slider.value = String(seconds);
    part(root, '[data-creative-render-title]').textContent = `${creative.selectedIxuTemplate} · ${seconds} 秒`;
  }

  // Writes the clamped value back into the field, so an entry out of range is corrected once the
  // user has finished with it. It reads the stored value, so updateDuration has to run first.
  function showDuration(entered: string | number): void {
    updateDuration(entered);
    field.value = String(creative.easyVideoDurationSeconds);
  }

  listen(slider, 'input', () => showDuration(slider.value));
  listen(field, 'input', () => updateDuration(field.value));
  listen(field, COMMIT_EVENTS, () => showDuration(field.value));
  // Fills slider, field and title from the state, as the markup gives them no values.
  showDuration(creative.easyVideoDurationSeconds);
}

/**
 * Needs the markup to be under the root already, because the duration controls and purpose buttons
 * are looked up at once. Ratio and resolution clicks are delegated instead, since those buttons
 * are replaced with every redraw.
 */
export function bindParameters(form: CreativeForm): void {
  bindDuration(form.root);
  for (const specialization of SPECIALIZATIONS) {
    listen(part(form.root, `[${PURPOSE}="${specialization}"]`), 'click', () => changePurpose(form, specialization));
  }
  delegate(form.root, 'click', RATIO, (ratio) => {
    creative.easyVideoRatio = ratio;
    updateRenderMeta(form);
    showToast(`画幅已选择：${getEasyVideoRatioLabel(ratio)}`);
  });
  delegate(form.root, 'click', RESOLUTION, (resolution) => {
    creative.easyVideoResolution = resolution;
    updateRenderMeta(form);
    // The label is read after the assignment above, so that it names the new resolution.
    showToast(`分辨率已选择：${creative.resolutionLabel}`);
  });
}
