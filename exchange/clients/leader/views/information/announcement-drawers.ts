/*
 * Shows one announcement in the drawer with its reach and receipts, lets the reader confirm it,
 * and offers a form for publishing a new one. Confirming and publishing both go through runCommand
 * with a reopen callback that leads to openAnnouncement. That function looks the record up in the
 * workspace by number, so the drawer is built from current data and not from an object held since
 * before the command.
 */
import { html, type Markup, type MarkupValue } from '#runtime/markup.ts';
import { onSubmit } from '../../../shared/events.ts';
import { announcementCategoryLabels, labelOf } from '../../../shared/labels.ts';
import { formatDateTime } from '../../format.ts';
import { showDrawer } from '../../frame/drawer.ts';
import { formFields } from '../../kit/controls.ts';
import { drawerForm, inputField, noteField, selectField } from '../../kit/fields.ts';
import { cells, listOr, listRow, mark, toneOf } from '../../kit/pieces.ts';
import { hero, section } from '../../kit/sections.ts';
import { runCommand } from '../../session/commands.ts';
import { workspace } from '../../state.ts';
import { readStateLabel } from '../../wording.ts';
import type { Announcement } from '../../workspace.ts';

/**
 * The keys are the codes and the values the text beside them. Object.entries keeps this order, so
 * NOTICE and NORMAL come first in their lists.
 */
const CATEGORY_CHOICES = { NOTICE: '团队通知', CAMPAIGN: '经营活动', TRAINING: '培训安排', POLICY: '制度口径' };
const PRIORITY_CHOICES = { NORMAL: '普通', PINNED: '置顶' };

function reachCells(announcement: Announcement): Markup {
  return cells([
    ['发布人', announcement.published_by],
    ['当前确认', readStateLabel(announcement)],
    ['目标网体', `${announcement.audience_name}网体`],
    ['覆盖成员', `${announcement.audience_member_count} 人`],
    ['通知来源', announcement.is_inherited ? '上级网体下发' : '当前网体发布'],
    ['负责人回执率', `${announcement.receipt_rate}%`],
  ]);
}

/**
 * Shows either the finished receipt or the button that creates it. read_at is formatted only on
 * the read branch, so an unread announcement needs no time. The button carries just the
 * announcement number, which is what acknowledgeAnnouncement takes as its argument.
 */
function ownReceipt({ is_read, read_at, announcement_no }: Announcement): Markup {
  if (is_read) return html`<section class="record-result">✓ 已于 ${formatDateTime(read_at)} 完成阅读确认</section>`;
  return section(
    '确认已阅读本通知',
    html`<p class="muted">确认后会以当前团队长身份和时间形成独立回执。</p>
      <button type="button" class="primary-button" data-announcement-read="${announcement_no}">确认已读</button>`,
  );
}

/**
 * Works on one leader's receipt, so is_read and read_at here belong to that person and not to the
 * viewer, whose own state ownReceipt shows.
 */
function receiptRow({ is_read, read_at, member_name, member_role }: Announcement['receipts'][number]): Markup {
  return listRow({
    className: `receipt-row ${is_read ? 'read' : 'unread'}`,
    lead: mark(is_read ? '✓' : '·'),
    title: member_name,
    lines: [member_role],
    trail: html`<small>${is_read ? formatDateTime(read_at) : '等待确认'}</small>`,
  });
}

/**
 * The confirmed count comes from the announcement's own totals and is not counted from the
 * receipts listed below it. Priorities other than PINNED share the plain 团队通知 tag.
 */
function announcementDetail(announcement: Announcement): MarkupValue {
  return [
    hero({
      tone: toneOf(announcement.category),
      caption: labelOf(announcementCategoryLabels, announcement.category),
      tag: announcement.priority === 'PINNED' ? '置顶通知' : '团队通知',
      headline: announcement.title,
      text: announcement.summary,
      foot: `${announcement.announcement_no} · ${formatDateTime(announcement.published_at)}`,
    }),
    section('发布与触达范围', reachCells(announcement)),
    ownReceipt(announcement),
    section(
      '负责人回执明细',
      listOr(announcement.receipts, receiptRow, '当前范围尚未配置可回执负责人'),
      `${announcement.read_count}/${announcement.recipient_count} 已确认`,
    ),
  ];
}

/**
 * An unknown number returns without touching the drawer. After publishing, the new announcement
 * must therefore be in the workspace before this runs, or its detail will not appear.
 */
export function openAnnouncement(announcementNo: string): void {
  const announcement = workspace().announcements.find(({ announcement_no }) => announcement_no === announcementNo);
  if (!announcement) return;
  showDrawer({ eyebrow: 'INFORMATION RECEIPT', title: announcement.title, body: announcementDetail(announcement) });
}

export function acknowledgeAnnouncement(announcementNo: string): Promise<void> {
  return runCommand('PATCH /api/team/announcements/:announcementNo/read', {
    id: announcementNo,
    fallback: '公告确认失败',
    reopen: () => openAnnouncement(announcementNo),
    notice: '阅读回执已保存',
  });
}

/**
 * The inputs have names and no ids because publishAnnouncement collects them together through
 * formFields(form). Renaming one changes what is collected for the request. The audience is used
 * just for the label of the submit button; it is not a field of the form.
 */
function composerForm(audience: string): Markup {
  const fields = [
    selectField('通知类型', { name: 'category' }, Object.entries(CATEGORY_CHOICES)),
    selectField('显示优先级', { name: 'priority' }, Object.entries(PRIORITY_CHOICES)),
    inputField('通知标题', {
      name: 'title',
      minlength: 4,
      maxlength: 80,
      required: true,
      placeholder: '例如：本周重点客户复盘安排',
    }),
    noteField('通知正文', {
      name: 'summary',
      minlength: 8,
      required: true,
      placeholder: '说明执行要求、负责人、时间节点和需要反馈的结果',
    }),
  ];
  const hint = '发布后不可直接覆盖原内容；如需调整，请另行发布补充通知，确保信息责任可追溯。';
  return drawerForm('announcement-form', fields, `发布到${audience}`, hint);
}

function publishAnnouncement(form: HTMLFormElement): Promise<void> {
  return runCommand('POST /api/team/announcements', {
    form,
    fields: formFields(form),
    fallback: '团队通知发布失败',
    // The number of a new announcement is not known until the command has returned its result, so
    // it is taken from there and not from the form.
    reopen: ({ announcement }) => openAnnouncement(announcement.announcement_no),
    notice: '团队通知已发布并开始统计回执',
  });
}

export function openAnnouncementComposer(): void {
  // Name and member count both come from the viewer's current scope, so the reach stated in the
  // hero matches the audience named on the button.
  const { member_name, branch_member_count } = workspace().scope;
  const audience = `${member_name}网体`;
  const reach = `本通知将发布到当前网体，覆盖 ${branch_member_count} 位递归成员；其他平级分支不可见。`;
  showDrawer({
    eyebrow: 'PUBLISH INFORMATION',
    title: '发布团队通知',
    body: [
      hero({ caption: 'DELIVERY SCOPE', headline: audience, text: reach }),
      section('通知内容', composerForm(audience)),
    ],
  });
  // The form is created by the showDrawer call above, so the submit handler has to be attached
  // after it.
  onSubmit('announcement-form', publishAnnouncement);
}
