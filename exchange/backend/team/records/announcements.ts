/*
 * Publishes announcements to a member's network and tracks who has read them. An announcement is
 * addressed to the member at the root of its audience, and each reading is a separate row keyed by
 * announcement and reader. Listing gathers the visible announcements, loads their readings in one
 * query and combines them with the audience's leaders into receipt figures. Publishing and
 * acknowledging both write a reading for the actor, then return the entry from a freshly read
 * list.
 */
import { ascending, countBy, indexBy, sorted } from '../../../shared/lists.ts';
import { insertMissing, insertRow, placeholders, queryAll, queryNumber } from '../../db/query.ts';
import { rankSql } from '../../db/rank.ts';
import { inTransaction } from '../../db/transaction.ts';
import type { Input } from '../../domain/context.ts';
import { compactDate, isoDate, nowIso } from '../../domain/dates.ts';
import { trimmed } from '../../domain/input.ts';
import { leadersWithin } from '../access/identities.ts';
import type { TeamContext } from '../context.ts';
import { ensure } from '../errors.ts';
import { percentage } from '../figures.ts';
import { type CommandContext, isBetween, readCode, readCommandContext } from '../input.ts';
import type { TeamMemberRow } from '../schema/members.ts';
import {
  ANNOUNCEMENT_CATEGORIES,
  ANNOUNCEMENT_PRIORITIES,
  type AnnouncementReadRow,
  type TeamAnnouncementRow,
} from '../schema/records.ts';
import { canAccessScope, DEFAULT_ROOT_ID, findMember, LINEAGE_IDS, SUBTREE_IDS } from '../scope.ts';
import { randomHex } from '../tokens.ts';
import { recordActivity } from './activity.ts';
import { storedRecord } from './history.ts';

const DENIED = 'TEAM_ANNOUNCEMENT_DENIED';
const INVALID = 'TEAM_ANNOUNCEMENT_INVALID';

/**
 * The audience fields describe the member at the root of the addressed network, not the publisher.
 */
interface AddressedAnnouncementRow extends TeamAnnouncementRow {
  audience_name: string;
  audience_role: string;
  audience_region: string;
  audience_city: string;
}

interface AnnouncementReceipt extends Pick<TeamMemberRow, 'member_id' | 'member_name' | 'member_role'> {
  is_read: boolean;
  read_at: string | null;
}

/**
 * The stored is_read is left out of the base type because a number shared by everyone is replaced
 * by a boolean that depends on the viewer.
 */
export interface AnnouncementRecord extends Omit<AddressedAnnouncementRow, 'is_read'> {
  /** Whether the viewer has read it. */
  is_read: boolean;
  read_at: string | null;
  /** Published to a network above the scope. */
  is_inherited: boolean;
  audience_member_count: number;
  /** Only members who can sign in to the leader console count as recipients. */
  recipient_count: number;
  read_count: number;
  unread_count: number;
  receipt_rate: number;
  /**
   * Unread recipients come first, then members in order of their id.
   */
  receipts: AnnouncementReceipt[];
}

/** What was published to the scope, to a network above it or to one within it; never to a sibling's. */
function visibleAnnouncements({ db }: TeamContext, scopeId: string): AddressedAnnouncementRow[] {
  // The scope id is bound twice, once for the lineage query and once for the subtree query.
  // Removing either condition means removing its parameter too.
  return queryAll<AddressedAnnouncementRow>(
    db,
    `SELECT announcement.*, audience.member_name AS audience_name, audience.member_role AS audience_role,
       audience.region AS audience_region, audience.city AS audience_city
     FROM team_announcements announcement
     JOIN team_members audience ON audience.member_id = announcement.audience_root_id
     WHERE announcement.audience_root_id IN (${LINEAGE_IDS}) OR announcement.audience_root_id IN (${SUBTREE_IDS})
     ORDER BY ${rankSql('announcement.priority', ['PINNED'])},
       announcement.published_at DESC, announcement.announcement_no DESC`,
    scopeId,
    scopeId,
  );
}

/**
 * Returns a look-up instead of rows, so the caller can pick the readings of one announcement
 * without another query.
 */
function readsByAnnouncement(
  { db }: TeamContext,
  numbers: string[],
): (announcementNo: string) => AnnouncementReadRow[] {
  const reads = queryAll<AnnouncementReadRow>(
    db,
    `SELECT * FROM team_announcement_reads WHERE announcement_no IN (${placeholders(numbers)})`,
    ...numbers,
  );
  return indexBy(reads, (read) => read.announcement_no);
}

/**
 * Serves both the viewer and each recipient. A member without a reading gets false and null.
 */
function readState(reads: AnnouncementReadRow[], memberId: string) {
  const read = reads.find(({ reader_member_id }) => reader_member_id === memberId);
  return { is_read: Boolean(read), read_at: read?.read_at ?? null };
}

/**
 * Counts are taken over the recipients, not over the reading rows, so a reading by somebody
 * outside the recipients does not raise the rate. With 4 recipients and readings from one of them
 * and one outsider, read_count is 1 and unread_count is 3.
 */
function receiptFigures(recipients: TeamMemberRow[], reads: AnnouncementReadRow[]) {
  const receipts = recipients.map(({ member_id, member_name, member_role }) => ({
    member_id,
    member_name,
    member_role,
    ...readState(reads, member_id),
  }));
  const readCount = countBy(receipts, (receipt) => receipt.is_read);
  return {
    recipient_count: receipts.length,
    read_count: readCount,
    unread_count: receipts.length - readCount,
    receipt_rate: percentage(readCount, receipts.length),
    receipts: sorted(
      receipts,
      ascending((receipt) => Number(receipt.is_read)),
      ascending((receipt) => receipt.member_id),
    ),
  };
}

/**
 * The scope selects which announcements are listed, while the viewer decides is_read and read_at.
 * Without a viewer the scope's own member is taken as the reader.
 */
export function announcementRecords(
  team: TeamContext,
  scopeId = DEFAULT_ROOT_ID,
  viewerId = scopeId,
): AnnouncementRecord[] {
  const announcements = visibleAnnouncements(team, scopeId);
  const numbers = announcements.map(({ announcement_no }) => announcement_no);
  const readsOf = readsByAnnouncement(team, numbers);
  // Several announcements often share an audience, and working one out takes several look-ups, so
  // each is computed once per call. The audience id is a sufficient key because the scope stays
  // the same throughout the call.
  const audiences = new Map<string, ReturnType<typeof audienceOf>>();

  return announcements.map((announcement) => {
    const audienceId = announcement.audience_root_id;
    const audience = audiences.get(audienceId) ?? audienceOf(team, audienceId, scopeId);
    audiences.set(audienceId, audience);
    const reads = readsOf(announcement.announcement_no);
    // The order of the spreads matters: the viewer's reading state has to come after the
    // announcement to replace the stored is_read.
    return {
      ...announcement,
      ...readState(reads, viewerId),
      is_inherited: audience.isInherited,
      audience_member_count: audience.memberCount,
      ...receiptFigures(audience.recipients, reads),
    };
  });
}

/**
 * The list holds only audiences above the scope, at it or below it, so one that the scope cannot
 * reach must lie above it. The member count covers the whole network under the audience, whereas
 * the recipients are just its leaders.
 */
function audienceOf(team: TeamContext, audienceId: string, scopeId: string) {
  return {
    isInherited: !canAccessScope(team, scopeId, audienceId),
    memberCount: queryNumber(team.db, `SELECT COUNT(*) FROM (${SUBTREE_IDS})`, audienceId),
    recipients: leadersWithin(team, audienceId),
  };
}

/** The first reading counts: a later one changes nothing. */
function recordReceipt({ db }: TeamContext, announcementNo: string, readerId: string, readAt: string): void {
  insertMissing<AnnouncementReadRow>(db, 'team_announcement_reads', [
    { announcement_no: announcementNo, reader_member_id: readerId, read_at: readAt },
  ]);
}

type AnnouncementInput = Input<'category' | 'priority' | 'title' | 'summary'>;

/**
 * Returns only the checked fields, ready to be spread into the new row. A missing or empty
 * priority becomes NORMAL, but a missing category is rejected. Lengths are measured after
 * trimming, so padding cannot satisfy a minimum.
 */
function readAnnouncement(input: AnnouncementInput) {
  const category = readCode(input.category, ANNOUNCEMENT_CATEGORIES);
  const priority = readCode(input.priority || 'NORMAL', ANNOUNCEMENT_PRIORITIES);
  ensure(category && priority, INVALID, '公告分类或优先级无效');
  const title = trimmed(input.title);
  ensure(isBetween(title.length, 4, 80), INVALID, '公告标题需为 4 至 80 个字符');
  const summary = trimmed(input.summary);
  ensure(isBetween(summary.length, 8, 500), INVALID, '公告内容需为 8 至 500 个字符');
  return { category, priority, title, summary };
}

export function publishAnnouncement(
  team: TeamContext,
  input: AnnouncementInput,
  context: CommandContext,
): AnnouncementRecord {
  const { scopeId, actorId } = readCommandContext(context);
  // Reach runs from the actor to the scope: a leader may publish to a network they can access, and
  // the scope is the audience.
  ensure(canAccessScope(team, actorId, scopeId), DENIED, '当前团队长无权向该网体发布通知', 403);
  const content = readAnnouncement(input);
  const publisher = findMember(team, actorId);
  const audience = findMember(team, scopeId);
  // The names of both members go into the stored texts below, so both rows must exist before
  // anything is written.
  ensure(publisher && audience, DENIED, '公告发布身份或网体不存在', 403);

  const now = nowIso();
  const announcementNo = `ANN-${compactDate(isoDate(now))}-${randomHex(10).toUpperCase()}`;
  // The announcement, its first receipt and the activity are stored together or not at all.
  inTransaction(team.db, () => {
    insertRow<TeamAnnouncementRow>(team.db, 'team_announcements', {
      announcement_no: announcementNo,
      audience_root_id: scopeId,
      ...content,
      published_by: publisher.member_name,
      is_read: 0,
      published_at: now,
    });
    // Publishers count as having read their own announcement from the moment it is published.
    recordReceipt(team, announcementNo, actorId, now);
    const activity = {
      member_id: scopeId,
      title: '团队通知已发布',
      description: `${publisher.member_name}向${audience.member_name}网体发布《${content.title}》。`,
      reference_no: announcementNo,
      created_at: now,
    };
    // Passes its own event number, with a shorter random part than the default that recordActivity
    // would build.
    recordActivity(team, activity, `EVT-${announcementNo}-${randomHex(6)}`);
  });
  return storedRecord(announcementRecords(team, scopeId, actorId), 'announcement_no', announcementNo);
}

export function acknowledgeAnnouncement(
  team: TeamContext,
  announcementNo: string,
  context: CommandContext,
): AnnouncementRecord {
  const { scopeId, actorId } = readCommandContext(context);
  ensure(canAccessScope(team, actorId, scopeId), DENIED, '当前团队长无权确认该公告', 403);
  // Visibility is checked against the same query that builds the list, so storedRecord can find
  // the announcement afterwards.
  const isVisible = visibleAnnouncements(team, scopeId).some(
    ({ announcement_no }) => announcement_no === announcementNo,
  );
  ensure(isVisible, DENIED, '当前网体无权查看该公告', 403);
  // The reading is signed by the actor, not by the scope, so a leader who looks at a lower network
  // confirms for themselves.
  recordReceipt(team, announcementNo, actorId, nowIso());
  return storedRecord(announcementRecords(team, scopeId, actorId), 'announcement_no', announcementNo);
}
