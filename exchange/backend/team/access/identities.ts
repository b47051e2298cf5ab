/*
 * Brings the stored leader identities in line with the configured keys at a start, and finds the
 * identity that a key belongs to. Seeding deactivates branch leaders that are not admitted, frees
 * the digests about to be used, and then writes the admitted identities, all in one savepoint.
 * Keys are stored and looked up as digests, and lookups see active rows alone. Once the identities
 * are settled, old read flags on announcements become receipts for the leaders who can sign in.
 */
import { TEAM_EAST_KEY, TEAM_LEADER_KEY, TEAM_NORTH_KEY, TEAM_SOUTH_KEY } from '../../../settings.ts';
import { insertMissing, queryAll, queryOne, updateRows, upsertRow } from '../../db/query.ts';
import { inSavepoint } from '../../db/transaction.ts';
import { nowIso } from '../../domain/dates.ts';
import { releasedDigest } from '../../domain/hashing.ts';
import type { TeamContext } from '../context.ts';
import type { AccessIdentityRow, LeaderRole } from '../schema/access.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import type { AnnouncementReadRow, TeamAnnouncementRow } from '../schema/records.ts';
import { DEFAULT_ROOT_ID, findMember, SUBTREE_IDS } from '../scope.ts';
import { hashAccessKey } from '../tokens.ts';

export type TeamIdentity = Omit<AccessIdentityRow, 'key_hash' | 'created_at' | 'updated_at'>;

interface IdentitySeed {
  id: string;
  memberId: string;
  name: string;
  key: string;
}

const BRANCH_LEADERS: IdentitySeed[] = [
  { id: 'TEAM-EAST', memberId: 'TL1100', name: '华东分支团队长', key: TEAM_EAST_KEY },
  { id: 'TEAM-SOUTH', memberId: 'TL1200', name: '华南分支团队长', key: TEAM_SOUTH_KEY },
  { id: 'TEAM-NORTH', memberId: 'TL1300', name: '华北分支团队长', key: TEAM_NORTH_KEY },
];

/**
 * The root's key is the one passed in, or else the one from the settings. A leader is admitted
 * only with a key and an existing member, and branch leaders also need demoIdentities.
 */
export function seedAccessIdentities(team: TeamContext, accessKey = '', demoIdentities = false): void {
  const root = { id: 'TEAM-ROOT', memberId: DEFAULT_ROOT_ID, name: '总团队长', key: accessKey || TEAM_LEADER_KEY };
  const seeds = [root, ...BRANCH_LEADERS];
  // Unset keys would all share one digest, and a provisioned team has none of the demo's branches.
  const admitted = (demoIdentities ? seeds : [root]).filter(({ key, memberId }) => key && findMember(team, memberId));

  inSavepoint(team.db, 'team_access_seed', () => {
    for (const leader of BRANCH_LEADERS) {
      if (!admitted.includes(leader)) deactivateIdentity(team, leader);
    }
    // All keys are released before any is written. If two leaders swapped keys, writing the first
    // would otherwise collide with the digest still held by the second.
    for (const { key } of admitted) releaseKey(team, key, seeds);
    for (const seed of admitted) writeIdentity(team, seed, seed === root ? 'TEAM_LEADER' : 'BRANCH_LEADER');
  });
  turnReadFlagsIntoReceipts(team);
}

/** Digests are unique, and an earlier start may have given the key to another of the seeded identities. */
function releaseKey({ db }: TeamContext, key: string, seeds: IdentitySeed[]): void {
  const sql = 'SELECT identity_id FROM team_access_identities WHERE key_hash = ?';
  const holder = queryOne<AccessIdentityRow>(db, sql, hashAccessKey(key))?.identity_id;
  // A holder outside the seeded identities keeps its digest, so writing that key for a seed then
  // fails on uniqueness.
  if (!holder || !seeds.some(({ id }) => id === holder)) return;
  // The former holder gets a digest made from its own id and becomes inactive. If it is admitted
  // itself, writeIdentity activates it again under its own key.
  const released = { key_hash: releasedDigest(holder), active: 0, updated_at: nowIso() } as const;
  updateRows<AccessIdentityRow>(db, 'team_access_identities', released, { identity_id: holder });
}

function writeIdentity(team: TeamContext, { id, memberId, name, key }: IdentitySeed, role: LeaderRole): void {
  const now = nowIso();
  const identity: AccessIdentityRow = {
    identity_id: id,
    member_id: memberId,
    display_name: name,
    access_role: role,
    key_hash: hashAccessKey(key),
    active: 1,
    created_at: now,
    updated_at: now,
  };
  upsertRow<AccessIdentityRow>(team.db, 'team_access_identities', identity, {
    key: ['identity_id'],
    keep: ['created_at'],
  });
}

function deactivateIdentity({ db }: TeamContext, { id }: IdentitySeed): void {
  // Matching active rows alone leaves updated_at untouched on an identity that was already
  // inactive.
  updateRows<AccessIdentityRow>(
    db,
    'team_access_identities',
    { active: 0, updated_at: nowIso() },
    { identity_id: id, active: 1 },
  );
}

/**
 * Runs after the seeding, since the readers are the active leaders within the announcement's
 * audience. The flags stay set here, so a later start builds these receipts again; the publication
 * time serves as the reading time.
 */
function turnReadFlagsIntoReceipts(team: TeamContext): void {
  const flagged = queryAll<TeamAnnouncementRow>(team.db, 'SELECT * FROM team_announcements WHERE is_read = 1');
  const receipts = flagged.flatMap(({ announcement_no, audience_root_id, published_at }) =>
    leadersWithin(team, audience_root_id).map((leader) => ({
      announcement_no,
      reader_member_id: leader.member_id,
      read_at: published_at,
    })),
  );
  insertMissing<AnnouncementReadRow>(team.db, 'team_announcement_reads', receipts);
}

/** The members of a scope who can sign in to the leader console. */
export function leadersWithin({ db }: TeamContext, scopeId: string): TeamMemberRow[] {
  return queryAll<TeamMemberRow>(
    db,
    `SELECT * FROM team_members
     WHERE member_id IN (SELECT member_id FROM team_access_identities WHERE active = 1)
       AND member_id IN (${SUBTREE_IDS})
     ORDER BY network_level, member_id`,
    scopeId,
  );
}

export function identityForKey({ db }: TeamContext, key: string): TeamIdentity | undefined {
  // An empty key stands for no identity and is turned away before any digest is computed.
  if (!key) return undefined;
  return queryOne<TeamIdentity>(
    db,
    `SELECT identity_id, member_id, display_name, access_role, active
     FROM team_access_identities WHERE key_hash = ? AND active = 1`,
    hashAccessKey(key),
  );
}
