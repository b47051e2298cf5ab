/*
 * Calculates on the server what an edited scheme would pay, and shows it beside the current one
 * before anything is saved. Edits go through a short delay, after which the form is converted and
 * sent; the answer, or the failure, is drawn into the preview area. The timer and a running
 * sequence number live in shared state, so a newer request makes the answers to older ones void.
 * Each redraw also sets the submit button, whose label names what stands in the way of saving.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { byId, draw, setDisabled, setText } from '../../../shared/elements.ts';
import { yuan } from '../../../shared/format.ts';
import { twoLines } from '../../../shared/pieces.ts';
import { messageOf } from '../../../shared/toast.ts';
import { dividendDelta, formatDateTime, ratePercent, signedPercent } from '../../format.ts';
import { submitButtonOf } from '../../kit/controls.ts';
import {
  avatar,
  badge,
  cells,
  listOr,
  listRow,
  mark,
  placeholder,
  splitLine,
  toned,
  toneOf,
  waiting,
} from '../../kit/pieces.ts';
import { sendTeamRequest } from '../../session/commands.ts';
import { state } from '../../state.ts';
import { roleAndLevel } from '../../wording.ts';
import type { SchemePreview } from '../../workspace.ts';
import { dividendSchemePayload } from './scheme-fields.ts';

export const SAVE_LABEL = '保存新版本并重新测算';

/**
 * Restarted by each edit: changes at 0 and 300 ms lead to one request, at about 720 ms.
 */
const TYPING_PAUSE_MS = 420;
const IMPACTS_SHOWN = 8;
/**
 * Indexed directly by a warning's severity, so a new severity needs a symbol here.
 */
const WARNING_SYMBOLS = { ACTION: '!', WATCH: '△', INFO: '✓' };

type MemberImpact = SchemePreview['member_impacts'][number];

function previewHead({ base_version, unchanged, strategy, summary }: SchemePreview): Markup {
  return html`<header class="card-head">
    <div>
      <span class="eyebrow">PREVIEW · V${base_version} 对比</span>
      <h4>${unchanged ? '当前参数没有变化' : `${strategy.strategy_label}试算结果`}</h4>
    </div>
    ${badge(unchanged ? '无需保存' : `${summary.changed_member_count} 人受影响`)}
  </header>`;
}

function comparison({ summary }: SchemePreview): Markup {
  const proposedRatio = `拨出 ${summary.proposed_payout_ratio}% / 封顶 ${ratePercent(summary.payout_cap_percent)}`;
  // The change is given twice, as an amount and as a percentage of its own field; neither is
  // worked out from the two payouts shown.
  const change = `${dividendDelta(summary.payout_delta)} · ${signedPercent(summary.payout_delta_percent)}`;
  // The delta is converted with `Number` before it is compared with zero. No change at all counts
  // as up.
  return html`<div class="payout-comparison">
      <div><span>当前完整奖励</span>${twoLines(yuan(summary.current_full_payout), `拨出 ${summary.current_payout_ratio}%`)}</div>
      <i>→</i>
      <div><span>试算完整奖励</span>${twoLines(yuan(summary.proposed_full_payout), proposedRatio)}</div>
      ${badge(change, Number(summary.payout_delta) >= 0 ? 'up' : 'down')}
    </div>
    <div class="tag-list">
      <small>有效活跃 ${summary.active_count_before} → ${summary.active_count_after} 人</small>
      <small>有效线 ${summary.qualified_legs_before} → ${summary.qualified_legs_after} 条</small>
      <small>封顶压缩 ${yuan(summary.cap_adjustment)}</small>
    </div>`;
}

function warningRow({ severity, title, message }: SchemePreview['warnings'][number]): Markup {
  return listRow({ className: toneOf(severity), lead: mark(WARNING_SYMBOLS[severity]), title, lines: [message] });
}

function componentCells({ components }: SchemePreview): Markup {
  return cells(
    components.map(({ name, proposed_amount, delta }) => [
      name,
      html`${yuan(proposed_amount)}<small>${dividendDelta(delta)}</small>`,
    ]),
  );
}

function impactRow(impact: MemberImpact): Markup {
  return listRow({
    className: `impact-row ${toneOf(impact.direction)}`,
    lead: avatar(impact),
    title: impact.member_name,
    lines: [roleAndLevel(impact) + (impact.qualification_changed ? ' · 资格变化' : '')],
    trail: toned(dividendDelta(impact.delta), toneOf(impact.direction)),
    foot: html`<div class="tag-list">
      <small>当前 ${yuan(impact.current_payout)}</small><small>→</small><small>试算 ${yuan(impact.proposed_payout)}</small>
    </div>`,
  });
}

function memberImpacts({ member_impacts }: SchemePreview): Markup {
  // A member whose payout stays the same is still listed if the qualification has changed.
  const changed = member_impacts.filter((impact) => impact.direction !== 'UNCHANGED' || impact.qualification_changed);
  // With 12 changed members the line says 8 of 12; with exactly 8 it gives the plain count. The
  // list is cut from the front without sorting, so it relies on the server sending the largest
  // changes first.
  const count =
    changed.length > IMPACTS_SHOWN
      ? `显示变化最大的 ${IMPACTS_SHOWN} 人 / 共 ${changed.length} 人`
      : `${changed.length} 人发生变化`;
  return html`${splitLine(html`<strong>成员影响明细</strong>`, count)}
    <div class="row-list">${listOr(changed.slice(0, IMPACTS_SHOWN), impactRow, '成员分账与当前方案完全一致')}</div>`;
}

function previewTone({ warnings }: SchemePreview): string {
  // The order of the array is the ranking: one ACTION outweighs any number of WATCH warnings. With
  // neither, the tone is that of CONTROLLED.
  const worst = ['ACTION', 'WATCH'].find((severity) => warnings.some((warning) => warning.severity === severity));
  return toneOf(worst ?? 'CONTROLLED');
}

/** Fills the preview area. Saving is possible only while no `obstacle` is named on the submit button. */
function showPreview(form: HTMLFormElement, tone: string, content: MarkupValue, obstacle?: string): void {
  const area = byId('dividend-preview');
  // Replaces the former tone, such as loading, instead of adding to it.
  area.className = `dividend-preview ${tone}`;
  draw(area, content);

  const button = submitButtonOf(form);
  // The area is already drawn by now, so a form without a submit button still gets its preview.
  if (!button) return;
  // One argument serves as both lock and label. Leaving it out unlocks the button and restores the
  // save text.
  setDisabled(button, obstacle !== undefined);
  setText(button, obstacle ?? SAVE_LABEL);
}

/**
 * Waiting counts as an obstacle, so the button is disabled when this is drawn.
 */
function showWaiting(form: HTMLFormElement, text: string): void {
  showPreview(form, 'loading', waiting(text), '等待试算完成');
}

function renderDividendPreview(preview: SchemePreview, form: HTMLFormElement): void {
  const content = [
    previewHead(preview),
    comparison(preview),
    preview.warnings.map(warningRow),
    componentCells(preview),
    memberImpacts(preview),
    html`<small>${formatDateTime(preview.generated_at)} 试算 · 使用正式分账算法 · 未写数据库 · 未生成方案版本</small>`,
  ];
  // An unchanged scheme is an obstacle too, which avoids a new version equal to the current one.
  showPreview(form, previewTone(preview), content, preview.unchanged ? '当前方案无需保存' : undefined);
}

export async function requestDividendPreview(form: HTMLFormElement): Promise<void> {
  // Drops a run that is still pending, so that pressing the button during the pause does not send
  // the same values twice.
  clearTimeout(state.dividendPreviewTimer);
  // A form that has left the page has no preview area of its own to fill.
  if (!form.isConnected) return;
  // If request 4 is under way when request 5 starts, the answer to 4 no longer matches the counter
  // and is dropped, even if it arrives last.
  state.dividendPreviewSequence += 1;
  const sequence = state.dividendPreviewSequence;
  const isWanted = () => sequence === state.dividendPreviewSequence && form.isConnected;

  showWaiting(form, '正在使用正式分账算法重算…');
  try {
    // Read inside the `try`, so an error while converting the fields is shown like a failed
    // request.
    const { rates, config } = dividendSchemePayload(form);
    const { preview } = await sendTeamRequest('POST /api/team/dividend-scheme/preview', {
      body: { rates, config },
      fallback: '方案试算失败',
    });
    if (isWanted()) renderDividendPreview(preview, form);
  } catch (error) {
    // A late failure is dropped as well, or it would cover the result of a newer request.
    if (!isWanted()) return;
    showPreview(form, 'error', placeholder('!', '当前参数暂时无法试算', messageOf(error)), '请先修正试算参数');
  }
}

/**
 * The waiting text appears at once, while the request waits for the delay. Each call replaces the
 * timer before it, so the last edit sets the moment.
 */
export function scheduleDividendPreview(form: HTMLFormElement, delay = TYPING_PAUSE_MS): void {
  clearTimeout(state.dividendPreviewTimer);
  if (!form.isConnected) return;
  showWaiting(form, '参数已变化，正在重新试算…');
  state.dividendPreviewTimer = setTimeout(() => requestDividendPreview(form), delay);
}
