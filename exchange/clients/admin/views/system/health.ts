/*
 * Builds the system status card from data already in the store. Three helpers turn the service
 * state, the audits and the background operations into pairs of label and text, and the renderer
 * joins them into one list. Nothing is requested here, and much of the store may not be loaded
 * yet, so the helpers read optional parts with fallbacks.
 */
import { draw } from '../../../shared/elements.ts';
import { number } from '../../../shared/format.ts';
import { facts } from '../../../shared/pieces.ts';
import { auditStatus, isActive } from '../../frame/records.ts';
import type { Store } from '../../frame/store.ts';

type Line = [label: string, value: string];

/**
 * auditStatus returns a tuple; this card shows plain text, so only its first entry is kept.
 * Borrowing the parameter types keeps the wrapper in step with that function.
 */
const verdictOf = (...check: Parameters<typeof auditStatus>): string => auditStatus(...check)[0];

function serviceLines({ health, me, state }: Store): Line[] {
  // Undefined until health data is present. The switches below then read as off, while the session
  // hours show a dash.
  const control = health?.market_control;
  return [
    ['服务状态', health?.ok ? '在线' : '离线'],
    ['运行模式', '委托 / 主动摘牌'],
    ['当前管理身份', me ? `${me.display_name} · ${me.role}` : '—'],
    ['默认账户', health?.default_account || '—'],
    ['活动委托', `${state.entrusts.filter(isActive).length} 笔`],
    ['交易开关', control?.trading_enabled ? '允许交易' : '休市'],
    ['业务日状态', health?.trading_schedule?.businessDayClosed ? '已收市' : '开放'],
    ['交易时段', control ? `${control.session_start}-${control.session_end} · ${control.timezone}` : '—'],
    ['周末交易', control?.allow_weekends ? '允许' : '关闭'],
  ];
}

function auditLines(store: Store): Line[] {
  // The operating report is renamed because its audit is nested one level deeper than the others.
  const { audit, ledgerAudit, auctionAudit, logisticsAudit, returnAudit, operatingReport: report } = store;
  const chain = store.auditCenter?.integrity;
  return [
    ['审计结论', verdictOf(audit, '全部守恒')],
    ['流水完整性', verdictOf(ledgerAudit, `${number(ledgerAudit?.entryCount)} 条 · 哈希链正常`)],
    ['管理回执证据链', chain?.ok ? `${number(chain.eventCount)} 条 · 完整` : `断点 #${chain?.firstBrokenId ?? '—'}`],
    ['拍卖库存审计', verdictOf(auctionAudit, `${number(auctionAudit?.activityCount)} 个活动 · 一致`)],
    ['配送物流审计', verdictOf(logisticsAudit, `${number(logisticsAudit?.shipmentCount)} 张运单 · 一致`)],
    ['退货退款审计', verdictOf(returnAudit, `${number(returnAudit?.returnCount)} 笔退货 · 一致`)],
    ['经营报表口径', verdictOf(report?.audit, `${number(report?.range.dayCount)} 天 · 已核对`)],
  ];
}

function operationLines({ health }: Store): Line[] {
  // The empty object lets the destructuring succeed without health data; each part is then
  // undefined and its line falls back.
  const { operations: alerts, scheduler, integration_outbox: outbox } = health ?? {};
  return [
    ['运行告警', alerts ? `${alerts.criticalCount} 严重 / ${alerts.warningCount} 警告` : '—'],
    ['自动备份', scheduler?.auto_backup_enabled ? `每 ${scheduler.backup_interval_hours} 小时` : '关闭'],
    ['集成 Webhook', outbox?.enabled ? '已启用签名投递' : '未配置'],
    ['集成事件队列', outbox ? `${number(outbox.pending)} 待投递 / ${number(outbox.dead)} 死信` : '—'],
    ['API Host', location.origin],
  ];
}

/**
 * The order of the three spreads is the order of the lines on the card.
 */
export function renderHealth(store: Store): void {
  draw('system-health', facts([...serviceLines(store), ...auditLines(store), ...operationLines(store)]));
}
