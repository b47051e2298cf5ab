/** Moves a member, with the whole branch, under another parent: choose, preview, confirm. */

import type { AdminMemberOption } from '../../../../backend/team/admin/center.ts';
import {
  byId,
  controlValue,
  controlValues,
  draw,
  setControlValue,
  setDisabled,
  setShown,
  setText,
  whileBusy,
} from '../../../shared/elements.ts';
import { delegateClicks, on, onClick } from '../../../shared/events.ts';
import { number } from '../../../shared/format.ts';
import { newIdempotencyKey } from '../../../shared/requests.ts';
import { type Choice, refillSelect } from '../../../shared/select.ts';
import { api } from '../../frame/api.ts';
import { requestOperationConfirmation } from '../../frame/confirmation.ts';
import type { AdminContext } from '../../frame/context.ts';
import { can } from '../../frame/gating.ts';
import { scrollToCard } from '../../frame/navigation.ts';
import type { Store } from '../../frame/store.ts';
import { attempt, toast, toastError } from '../../frame/toast.ts';
import { runTeamCommand } from './center.ts';
import { moveConfirmation, movePreviewCard, renderTeamNetworkHistory } from './move-cards.ts';
import { renderTeamNetworkMap } from './network-map.ts';

const MEMBER = 'team-admin-network-member';
const PARENT = 'team-admin-network-parent';
const MOVE_REASON = 'team-admin-network-reason';
const ACKNOWLEDGEMENT = 'team-admin-network-risk-ack';
const PREVIEW_BUTTON = 'team-admin-network-preview';
const APPLY_BUTTON = 'team-admin-network-apply';

const MIN_REASON_LENGTH = 8;

const teamNetworkAdjustmentPayload = () => controlValues({ member_id: MEMBER, new_parent_id: PARENT });

const acknowledgementBox = () => byId<HTMLInputElement>(ACKNOWLEDGEMENT);

const allMembers = (store: Store) => store.teamCenter?.all_member_options ?? [];

function memberChoice(member: AdminMemberOption): Choice {
  const level = member.parent_id ? `L${member.network_level}` : '根网体';
  const size = `${number(member.branch_member_count)} 人`;
  return [member.member_id, [level, member.member_name, member.member_role, size].join(' · ')];
}

/** Everybody is offered, also those whom the preview will refuse, since it says why. */
function parentChoice(parent: AdminMemberOption, moved: AdminMemberOption): Choice {
  const prefix = parent.root_member_id === moved.root_member_id ? '' : '跨根 · ';
  const suffix = parent.member_id === moved.parent_id ? '（当前上级）' : '';
  return [
    parent.member_id,
    `${prefix}L${parent.network_level} · ${parent.member_name} · ${parent.member_role}${suffix}`,
  ];
}

function syncTeamNetworkParentOptions(store: Store): void {
  const members = allMembers(store);
  const movedId = controlValue(MEMBER);
  const moved = members.find(({ member_id }) => member_id === movedId);
  store.teamNetworkSelectedMemberId = moved?.member_id;

  setDisabled(PARENT, !moved);
  if (moved) {
    const size = `${number(moved.branch_member_count)} 人随分支调整`;
    refillSelect(PARENT, [['', '请选择新的直属上级'], ...members.map((parent) => parentChoice(parent, moved))]);
    setText('team-admin-network-member-note', `${moved.member_role} · 当前 L${moved.network_level} · ${size}`);
  } else {
    refillSelect(PARENT, [['', '请先选择成员']]);
    setText('team-admin-network-member-note', '点击左侧网体节点也可快速选择');
  }
  renderTeamNetworkMap(store);
}

function renderTeamNetworkPreview(admin: AdminContext): void {
  const preview = admin.store.teamNetworkPreview;
  const isHighRisk = preview?.risk_level === 'HIGH';
  const box = acknowledgementBox();
  if (!isHighRisk) box.checked = false;

  const isAccepted = !isHighRisk || box.checked;
  setShown('team-admin-network-risk-ack-row', isHighRisk);
  setDisabled(APPLY_BUTTON, !(preview?.can_execute && can(admin, 'CONFIG') && isAccepted));
  draw('team-admin-network-preview-result', movePreviewCard(preview));
}

export function renderTeamNetworkWorkspace(admin: AdminContext): void {
  const { store } = admin;
  const choices = allMembers(store).map(memberChoice);
  refillSelect(MEMBER, [['', '请选择成员 / 分支'], ...choices], store.teamNetworkSelectedMemberId ?? '');
  syncTeamNetworkParentOptions(store);
  renderTeamNetworkPreview(admin);
  renderTeamNetworkHistory(store.teamCenter?.network_changes ?? []);
}

function dropPreview(admin: AdminContext): void {
  admin.store.teamNetworkPreview = undefined;
  renderTeamNetworkPreview(admin);
}

function followChosenMember(admin: AdminContext): void {
  syncTeamNetworkParentOptions(admin.store);
  dropPreview(admin);
}

async function previewTeamNetworkAdjustment(admin: AdminContext): Promise<void> {
  const body = teamNetworkAdjustmentPayload();
  if (!body.member_id || !body.new_parent_id) return toastError('请先选择需要调整的成员和新的直属上级');

  const wasAnswered = await whileBusy(PREVIEW_BUTTON, '分析中…', () =>
    attempt(async () => {
      const preview = await api(admin, 'POST /api/admin/team-network/preview', { body });
      // The token alone would not do: it recurs whenever the hierarchy returns to an earlier shape.
      const idempotencyKey = newIdempotencyKey(`team-network-${preview.preview_token}`);
      admin.store.teamNetworkPreview = { ...preview, idempotencyKey };
      renderTeamNetworkPreview(admin);
      if (preview.can_execute) toast('网体调整风险试算已生成');
      else toastError('系统发现阻断风险，请按建议修改方案');
    }),
  );
  if (!wasAnswered) dropPreview(admin);
}

async function applyTeamNetworkAdjustment(admin: AdminContext): Promise<void> {
  const { store } = admin;
  const preview = store.teamNetworkPreview;
  const reason = controlValue(MOVE_REASON).trim();
  if (!preview?.can_execute) return toastError('请先完成有效试算并处理阻断风险');
  if (reason.length < MIN_REASON_LENGTH) return toastError('请填写至少 8 个字符的网体调整依据');
  if (preview.risk_level === 'HIGH' && !acknowledgementBox().checked) return toastError('高风险调整需要勾选风险确认');
  // Nothing is missing, so a move is already under way or the role may make none.
  if (byId(APPLY_BUTTON).hasAttribute('disabled')) return;
  if (!(await requestOperationConfirmation(admin, moveConfirmation(preview)))) return;

  const { preview_token, idempotencyKey } = preview;
  const body = {
    ...teamNetworkAdjustmentPayload(),
    preview_token,
    acknowledge_risk: acknowledgementBox().checked,
    reason,
  };
  await whileBusy(APPLY_BUTTON, '调整中…', () =>
    runTeamCommand(admin, async () => {
      const result = await api(admin, 'POST /api/admin/team-network/adjust', { body, idempotencyKey });
      store.teamNetworkPreview = undefined;
      store.teamNetworkSelectedMemberId = result.member?.member_id ?? preview.change.member_id;
      setControlValue(MOVE_REASON, '');
      return `网体调整已完成，${number(result.reassigned_record_count)} 项责任范围已同步`;
    }),
  );
  renderTeamNetworkPreview(admin);
}

export function bindMoveWizard(admin: AdminContext): void {
  delegateClicks('team-admin-tree', {
    'data-team-network-node': (memberId) => {
      setControlValue(MEMBER, memberId);
      followChosenMember(admin);
      scrollToCard('team-admin-adjustment-card');
    },
  });
  on(MEMBER, 'change', () => followChosenMember(admin));
  on(PARENT, 'change', () => dropPreview(admin));
  on(ACKNOWLEDGEMENT, 'change', () => renderTeamNetworkPreview(admin));
  onClick(PREVIEW_BUTTON, () => previewTeamNetworkAdjustment(admin));
  // A submission that gets past the disabled button is told what is missing, rather than dropped.
  on('team-admin-network-form', 'submit', (event) => {
    event.preventDefault();
    applyTeamNetworkAdjustment(admin);
  });
}
