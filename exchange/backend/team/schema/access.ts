/**
 * Defines the row types and tables for access to the team area: identities tied to a member, the
 * sessions opened for them, and a log of access events. A session refers to its identity, and an
 * identity to its member, while the log stands apart without foreign keys. The unions here are
 * repeated as CHECK lists in the SQL, so a new role or action has to be added in both places.
 */
export type LeaderRole = 'TEAM_LEADER' | 'BRANCH_LEADER';

export interface AccessIdentityRow {
  identity_id: string;
  member_id: string;
  display_name: string;
  access_role: LeaderRole;
  /**
   * Unique in the table, so one hash leads to at most one identity.
   */
  key_hash: string;
  /**
   * SQLite has no boolean type, so the flag is a number that the CHECK limits to 0 and 1.
   */
  active: 0 | 1;
  created_at: string;
  updated_at: string;
}

export interface AccessSessionRow {
  session_id: string;
  identity_id: string;
  token_hash: string;
  /**
   * Empty by default, and not a foreign key, so the database doesn't verify that the member
   * exists.
   */
  last_scope_member_id: string;
  created_at: string;
  last_seen_at: string;
  expires_at: string;
  /**
   * Null as long as the session has not been revoked.
   */
  revoked_at: string | null;
}

export type AccessAction = 'LOGIN_SUCCESS' | 'SCOPE_VIEW' | 'ACCESS_DENIED';

/**
 * The ids may be empty strings, so an event can be logged even when no identity or member is known
 * for it.
 */
export interface AccessEventRow {
  id: number;
  identity_id: string;
  member_id: string;
  action: AccessAction;
  scope_member_id: string;
  created_at: string;
}

/**
 * The indexes follow the expected lookups: sessions by token hash, and the sessions and events of
 * an identity from the newest down. IF NOT EXISTS leaves an existing table as it is, so an edited
 * CHECK or column here doesn't reach a database that already has the table.
 */
export const ACCESS_SCHEMA = `
  CREATE TABLE IF NOT EXISTS team_access_identities (
    identity_id TEXT PRIMARY KEY,
    member_id TEXT NOT NULL REFERENCES team_members(member_id),
    display_name TEXT NOT NULL,
    access_role TEXT NOT NULL CHECK (access_role IN ('TEAM_LEADER', 'BRANCH_LEADER')),
    key_hash TEXT NOT NULL UNIQUE,
    active INTEGER NOT NULL DEFAULT 1 CHECK (active IN (0, 1)),
    created_at TEXT NOT NULL,
    updated_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_access_identities_member
    ON team_access_identities(member_id, active, identity_id);

  CREATE TABLE IF NOT EXISTS team_access_sessions (
    session_id TEXT PRIMARY KEY,
    identity_id TEXT NOT NULL REFERENCES team_access_identities(identity_id),
    token_hash TEXT NOT NULL UNIQUE,
    last_scope_member_id TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL,
    last_seen_at TEXT NOT NULL,
    expires_at TEXT NOT NULL,
    revoked_at TEXT
  );
  CREATE INDEX IF NOT EXISTS idx_team_access_sessions_token
    ON team_access_sessions(token_hash, expires_at, revoked_at);
  CREATE INDEX IF NOT EXISTS idx_team_access_sessions_identity ON team_access_sessions(identity_id, created_at DESC);

  CREATE TABLE IF NOT EXISTS team_access_events (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    identity_id TEXT NOT NULL DEFAULT '',
    member_id TEXT NOT NULL DEFAULT '',
    action TEXT NOT NULL CHECK (action IN ('LOGIN_SUCCESS', 'SCOPE_VIEW', 'ACCESS_DENIED')),
    scope_member_id TEXT NOT NULL DEFAULT '',
    created_at TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS idx_team_access_events_identity_time
    ON team_access_events(identity_id, created_at DESC, id DESC);
`;
