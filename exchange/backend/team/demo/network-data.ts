/*
 * Holds the fixed data of the demo network: its members, the exchange accounts that stand for some
 * of them, and the alerts and events raised about them. The lists refer to each other by plain
 * text ids. A member is named by its id in parent, in the aliases and in the alerts and events,
 * and an event names its alert by number. Nothing here checks these links, so an id has to be
 * changed everywhere at once, including in the demo tasks and follow-ups.
 */
import type { KycStatus, MemberEventRow, MemberStatus, Severity } from '../schema/members.ts';
import type { TeamAlertRow } from '../schema/records.ts';

/**
 * Related values are grouped in labelled tuples to keep each entry short. The tuples are read by
 * position, so swapping two values of the same type compiles but gives the member wrong data. The
 * daily figures, for example, take the first element of standing as the status.
 */
export interface DemoMember {
  /**
   * Must be unique, because parents, aliases, alerts, events and demo records all find a member by
   * it. The digits follow the tree, as in TL1100, M1110, M1111, but the real link is parent.
   */
  id: string;
  /**
   * Null only for the root, TL1000. Every other entry names a member that stands earlier in the
   * list, so going through it in order meets each parent before its children. Keep that order when
   * adding a member, and add at the end where possible: an entry in the middle moves all later
   * ones to a new position and changes their generated figures.
   */
  parent: string | null;
  /**
   * Distance from the root, written out rather than computed: 0 for TL1000, and otherwise one more
   * than the parent's level. M1111 is at 3 because its parent M1110 is at 2. Moving a member means
   * changing this for its whole subtree as well.
   */
  level: number;
  /**
   * The mobile number is stored already masked, with its middle four digits starred, so no full
   * number exists to show. The avatar is a hex colour, not an image.
   */
  person: [name: string, role: string, region: string, city: string, mobile: string, avatar: string];
  /**
   * The three values are independent: M1311 is SUSPENDED yet VERIFIED, and M1320 is ACTIVE with a
   * HIGH risk. The status also scales the daily figures. At position 15 a suspended M1311 has a
   * recent base of 590,000 × 0.08 = 47,200, and even the strongest day stays below the 80,000
   * needed to count as active.
   */
  standing: [status: MemberStatus, kyc: KycStatus, risk: Severity];
  /**
   * Whole cents, which avoids fractions: the root's 26_800_000 available is 268,000.00. These
   * balances are set by hand and are not the sum of the generated daily inflow and outflow.
   */
  cents: [available: number, frozen: number, inflow: number, outflow: number, pending: number];
  /**
   * Several tags share one string, separated by an ASCII comma without a space.
   */
  tags: string;
}

/** A member's position in this list decides when they joined and how much they trade. */
export const TEAM_MEMBERS: DemoMember[] = [
  {
    id: 'TL1000',
    parent: null,
    level: 0,
    person: ['沈明远', '团队长', '华东', '上海', '138****3816', '#315b72'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [26_800_000, 3_200_000, 5_180_000, 1_640_000, 860_000],
    tags: '稳健经营,重点关注',
  },
  {
    id: 'TL1100',
    parent: 'TL1000',
    level: 1,
    person: ['林书瑶', '区域负责人', '华东', '杭州', '139****5195', '#8f4b41'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [18_600_000, 1_840_000, 4_260_000, 1_380_000, 620_000],
    tags: '核心骨干,书画专长',
  },
  {
    id: 'TL1200',
    parent: 'TL1000',
    level: 1,
    person: ['周景行', '区域负责人', '华南', '深圳', '137****6574', '#7b6550'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [15_900_000, 1_280_000, 3_890_000, 1_210_000, 540_000],
    tags: '增长团队,重点培养',
  },
  {
    id: 'TL1300',
    parent: 'TL1000',
    level: 1,
    person: ['许安然', '区域负责人', '华北', '北京', '136****7953', '#657a5e'],
    standing: ['ACTIVE', 'VERIFIED', 'MEDIUM'],
    cents: [12_800_000, 2_460_000, 3_040_000, 960_000, 480_000],
    tags: '高净值,复核关注',
  },
  {
    id: 'M1110',
    parent: 'TL1100',
    level: 2,
    person: ['顾清和', '组长', '华东', '杭州', '135****9332', '#526f8d'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [8_620_000, 720_000, 1_650_000, 410_000, 230_000],
    tags: '活跃,新客转化',
  },
  {
    id: 'M1120',
    parent: 'TL1100',
    level: 2,
    person: ['唐若溪', '组长', '华东', '南京', '158****1711', '#735f86'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [7_460_000, 580_000, 1_480_000, 360_000, 210_000],
    tags: '稳定贡献',
  },
  {
    id: 'M1130',
    parent: 'TL1100',
    level: 2,
    person: ['叶知秋', '成员', '华东', '苏州', '159****3090', '#9a6a55'],
    standing: ['PENDING', 'PENDING', 'MEDIUM'],
    cents: [2_380_000, 160_000, 620_000, 90_000, 120_000],
    tags: '待实名,新成员',
  },
  {
    id: 'M1210',
    parent: 'TL1200',
    level: 2,
    person: ['梁嘉树', '组长', '华南', '深圳', '186****4469', '#3d7c74'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [9_240_000, 630_000, 1_720_000, 510_000, 260_000],
    tags: '增长先锋',
  },
  {
    id: 'M1220',
    parent: 'TL1200',
    level: 2,
    person: ['苏晚晴', '成员', '华南', '广州', '188****5848', '#8e5d66'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [6_840_000, 920_000, 1_360_000, 440_000, 180_000],
    tags: '高活跃',
  },
  {
    id: 'M1230',
    parent: 'TL1200',
    level: 2,
    person: ['何思源', '成员', '西南', '成都', '189****7227', '#6c7288'],
    standing: ['DORMANT', 'VERIFIED', 'MEDIUM'],
    cents: [3_120_000, 410_000, 940_000, 270_000, 150_000],
    tags: '待唤醒',
  },
  {
    id: 'M1310',
    parent: 'TL1300',
    level: 2,
    person: ['韩慕白', '组长', '华北', '北京', '133****8606', '#936b48'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [10_400_000, 1_360_000, 2_180_000, 780_000, 310_000],
    tags: '高净值',
  },
  {
    id: 'M1320',
    parent: 'TL1300',
    level: 2,
    person: ['赵启航', '成员', '华北', '天津', '150****9985', '#6c5c55'],
    standing: ['ACTIVE', 'VERIFIED', 'HIGH'],
    cents: [4_980_000, 2_180_000, 2_680_000, 1_320_000, 390_000],
    tags: '资金异动,重点复核',
  },
  {
    id: 'M1111',
    parent: 'M1110',
    level: 3,
    person: ['温以宁', '成员', '华东', '宁波', '151****2364', '#577b84'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [4_680_000, 320_000, 980_000, 210_000, 130_000],
    tags: '潜力成员',
  },
  {
    id: 'M1112',
    parent: 'M1110',
    level: 3,
    person: ['陆星辰', '成员', '华东', '温州', '152****3743', '#87735b'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [3_860_000, 240_000, 820_000, 180_000, 90_000],
    tags: '稳定贡献',
  },
  {
    id: 'M1211',
    parent: 'M1210',
    level: 3,
    person: ['程一诺', '成员', '华南', '东莞', '176****5122', '#4c778c'],
    standing: ['ACTIVE', 'VERIFIED', 'LOW'],
    cents: [5_160_000, 380_000, 1_160_000, 260_000, 140_000],
    tags: '近30日新增',
  },
  {
    id: 'M1311',
    parent: 'M1310',
    level: 3,
    person: ['孟怀远', '成员', '华北', '石家庄', '177****6501', '#80645d'],
    standing: ['SUSPENDED', 'VERIFIED', 'HIGH'],
    cents: [1_940_000, 980_000, 740_000, 630_000, 260_000],
    tags: '账户受限,人工复核',
  },
];

/** The exchange's own demo accounts, each standing for a team member. */
export const DEMO_ALIASES = { DEMO1001: 'TL1000', DEMOSELL1: 'TL1100', DEMOSELL2: 'TL1200' };

/** Each was raised as many days ago as its position in this list. */
export const TEAM_ALERTS: Omit<TeamAlertRow, 'created_at'>[] = [
  {
    alert_no: 'TA-20260829-001',
    member_id: 'M1320',
    severity: 'HIGH',
    alert_type: 'FUND',
    title: '大额资金流出待确认',
    description: '近 24 小时累计流出超过团队阈值，请核对资金用途与凭证。',
    status: 'OPEN',
  },
  {
    alert_no: 'TA-20260829-002',
    member_id: 'M1311',
    severity: 'HIGH',
    alert_type: 'ACCOUNT',
    title: '成员账户已限制交易',
    description: '风控命中连续异常登录，账户处于暂停状态。',
    status: 'OPEN',
  },
  {
    alert_no: 'TA-20260829-003',
    member_id: 'M1130',
    severity: 'MEDIUM',
    alert_type: 'KYC',
    title: '实名资料待补充',
    description: '成员加入超过 48 小时，实名资料仍未完成。',
    status: 'OPEN',
  },
  {
    alert_no: 'TA-20260829-004',
    member_id: 'M1230',
    severity: 'MEDIUM',
    alert_type: 'ACTIVITY',
    title: '连续 14 日未活跃',
    description: '建议由直属组长完成回访并记录跟进结果。',
    status: 'OPEN',
  },
  {
    alert_no: 'TA-20260828-005',
    member_id: 'TL1300',
    severity: 'LOW',
    alert_type: 'CONCENTRATION',
    title: '分支资金集中度偏高',
    description: '华北一组资金占所在分支比例达到 41.8%。',
    status: 'ACKNOWLEDGED',
  },
];

/** `at` is in days from the first start. */
export const NOTABLE_EVENTS: (Omit<MemberEventRow, 'created_at'> & { at: number })[] = [
  {
    event_no: 'EVT-RISK-M1320',
    member_id: 'M1320',
    event_type: 'RISK',
    title: '触发大额资金流出提醒',
    description: '近 24 小时累计流出超过团队阈值，等待风险复核。',
    amount: 2_180_000,
    reference_no: 'TA-20260829-001',
    at: -0.08,
  },
  {
    event_no: 'EVT-RISK-M1311',
    member_id: 'M1311',
    event_type: 'RISK',
    title: '账户交易状态已限制',
    description: '连续异常登录触发安全策略，账户当前暂停交易。',
    amount: 0,
    reference_no: 'TA-20260829-002',
    at: -1.05,
  },
  {
    event_no: 'EVT-KYC-M1130',
    member_id: 'M1130',
    event_type: 'KYC',
    title: '实名资料等待补充',
    description: '实名资料缺少必要字段，已进入成员资料待办。',
    amount: 0,
    reference_no: 'TA-20260829-003',
    at: -2.05,
  },
];
