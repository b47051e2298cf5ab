/**
 * Defines the members of the network and the tables closest to them: linked fund accounts, member
 * events and changes of position. Members form a tree through parent_id, and network_level stores
 * the depth beside it, so a move has to keep the two in step. The constant lists supply both the
 * runtime values and the types, but the SQL repeats them by hand in its CHECK clauses. A new value
 * therefore has to be added in both places, and tables that already exist keep their old CHECK.
 */
export const MEMBER_STATUSES = ['ACTIVE', 'PENDING', 'DORMANT', 'SUSPENDED'] as const;
export type MemberStatus = (typeof MEMBER_STATUSES)[number];

/** The scale shared by risk levels, alert severities and task priorities, most pressing first. */
export const SEVERITIES = ['HIGH', 'MEDIUM', 'LOW'] as const;
export type Severity = (typeof SEVERITIES)[number];

export type KycStatus = 'VERIFIED' | 'PENDING' | 'REJECTED';

export interface TeamMemberRow {
  member_id: string;
  /**
   * Null for a member without anyone above, the top of a tree.
   */
  parent_id: string | null;
  member_name: string;
  member_role: string;
  network_level: number;
  region: string;
  city: string;
  mobile_masked: string;
  fund_account: string;
  member_status: MemberStatus;
  kyc_status: KycStatus;
  risk_level: Severity;
  /**
   * The balances and totals are whole numbers, and the table refuses negative ones, so a booking
   * that would go below zero fails.
   */
  available_balance: number;
  frozen_balance: number;
  cumulative_inflow: number;
  cumulative_outflow: number;
  pending_settlement: number;
  avatar_color: string;
  /**
   * One plain text column, empty when there are no tags.
   */
  tags: string;
  joined_at: string;
  last_active_at: string;
  created_at: string;
}

/**
 * The parent refers to the same table, so with foreign keys enforced a parent must be present
 * before its children, and can't be deleted while it has any. The first index serves the walk from
 * a parent down to its children.
 */
export const MEMBERS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_members (
    member_id TEXT PRIMARY KEY,
    parent_id TEXT REFERENCES team_members(member_id),
    member_name TEXT NOT NULL,
    member_role TEXT NOT NULL,
    network_level INTEGER NOT NULL CHECK (network_level >= 0),
    region TEXT NOT NULL DEFAULT '',
    city TEXT NOT NULL DEFAULT '',
    mobile_masked TEXT NOT NULL DEFAULT '',
    fund_account TEXT NOT NULL DEFAULT '',
    member_status TEXT NOT NULL CHECK (member_status IN ('ACTIVE', 'PENDING', 'DORMANT', 'SUSPENDED')),
    kyc_status TEXT NOT NULL CHECK (kyc_status IN ('VERIFIED', 'PENDING', 'REJECTED')),
    risk_level TEXT NOT NULL CHECK (risk_level IN ('LOW', 'MEDIUM', 'HIGH')),
    available_balance INTEGER NOT NULL DEFAULT 0 CHECK (available_balance >= 0),
    frozen_balance INTEGER NOT NULL DEFAULT 0 CHECK (frozen_balance >= 0),
    cumulative_inflow INTEGER NOT NULL DEFAULT 0 CHECK (cumulative_inflow >= 0),
    cumulative_outflow INTEGER NOT NULL DEFAULT 0 CHECK (cumulative_outflow >= 0),
    pending_settlement INTEGER NOT NULL DEFAULT 0 CHECK (pending_settlement >= 0),
    avatar_color TEXT NOT NULL DEFAULT '#315b72',
    tags TEXT NOT NULL DEFAULT '',
    joined_at TEXT NOT NULL,
    last_active_at TEXT NOT NULL,
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_members_parent ON team_members(parent_id, member_status, member_id);
  CREATE INDEX IF NOT EXISTS idx_team_members_region ON team_members(region, city, member_id);
`;

export type LinkType = 'PRIMARY' | 'DEMO_ALIAS';

/**
 * The account is the primary key, so it leads to exactly one member, while a member may have
 * several accounts.
 */
export interface AccountLinkRow {
  fund_account: string;
  member_id: string;
  link_type: LinkType;
  created_at: string;
}

/**
 * Links go with their member: deleting the member deletes them too, provided foreign keys are
 * enforced.
 */
export const ACCOUNT_LINKS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_account_links (
    fund_account TEXT PRIMARY KEY,
    member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
    link_type TEXT NOT NULL DEFAULT 'PRIMARY' CHECK (link_type IN ('PRIMARY', 'DEMO_ALIAS')),
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_account_links_member ON team_account_links(member_id, fund_account);
`;

type MemberEventType = 'JOIN' | 'ACTIVE' | 'TRADE' | 'FUND_IN' | 'FUND_OUT' | 'KYC' | 'RISK' | 'TEAM_UPDATE';

/**
 * An entry in a member's activity list. Records elsewhere in the team, such as fund observations,
 * put their own number in reference_no.
 */
export interface MemberEventRow {
  event_no: string;
  member_id: string;
  event_type: MemberEventType;
  title: string;
  description: string;
  /**
   * Zero for events without money. Unlike the balances it has no CHECK, so the table would also
   * take a negative amount.
   */
  amount: number;
  reference_no: string;
  created_at: string;
}

/**
 * The index matches a member's list from the newest down, with event_no deciding between events of
 * the same time.
 */
export const MEMBER_EVENTS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_member_events (
    event_no TEXT PRIMARY KEY,
    member_id TEXT NOT NULL REFERENCES team_members(member_id) ON DELETE CASCADE,
    event_type TEXT NOT NULL
      CHECK (event_type IN ('JOIN', 'ACTIVE', 'TRADE', 'FUND_IN', 'FUND_OUT', 'KYC', 'RISK', 'TEAM_UPDATE')),
    title TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    amount INTEGER NOT NULL DEFAULT 0,
    reference_no TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_member_events_member_time
    ON team_member_events(member_id, created_at DESC, event_no DESC);
`;

/**
 * One move of a member to a new parent, with the figures as they stood then; later moves add rows
 * and don't alter this one's meaning.
 */
export interface NetworkChangeRow {
  change_no: string;
  member_id: string;
  /**
   * May be null, as a member without a parent can be moved under one. The new parent is required,
   * so a move can't be recorded that makes a member a root.
   */
  old_parent_id: string | null;
  new_parent_id: string;
  old_level: number;
  new_level: number;
  /**
   * Has no lower bound, because a move up the tree is negative: from level 4 to level 2 gives -2.
   */
  level_delta: number;
  /**
   * Must be at least 1, so a member who moves without anyone below still has to be counted.
   */
  subtree_member_count: number;
  risk_level: Severity;
  reassigned_record_count: number;
  reason: string;
  preview_hash: string;
  changed_by: string;
  changed_at: string;
}

/**
 * There is no cascade here: with foreign keys enforced, a member with recorded moves can't be
 * deleted. changed_by is plain text without a reference, so the database doesn't check it.
 */
export const NETWORK_CHANGES_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_network_changes (
    change_no TEXT PRIMARY KEY,
    member_id TEXT NOT NULL REFERENCES team_members(member_id),
    old_parent_id TEXT REFERENCES team_members(member_id),
    new_parent_id TEXT NOT NULL REFERENCES team_members(member_id),
    old_level INTEGER NOT NULL CHECK (old_level >= 0),
    new_level INTEGER NOT NULL CHECK (new_level >= 0),
    level_delta INTEGER NOT NULL,
    subtree_member_count INTEGER NOT NULL CHECK (subtree_member_count > 0),
    risk_level TEXT NOT NULL CHECK (risk_level IN ('LOW', 'MEDIUM', 'HIGH')),
    reassigned_record_count INTEGER NOT NULL DEFAULT 0 CHECK (reassigned_record_count >= 0),
    reason TEXT NOT NULL,
    preview_hash TEXT NOT NULL,
    changed_by TEXT NOT NULL,
    changed_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_network_changes_member_time
    ON team_network_changes(member_id, changed_at DESC, change_no DESC);
`;
