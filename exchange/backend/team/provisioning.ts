/*
 * Builds a small team from exchange accounts that already exist: one root and, directly below it,
 * the other accounts. The configuration and the accounts are checked first, and only then does a
 * single transaction write members, account links and access identities. A refusal therefore
 * leaves the store as it was.
 */
import { insertRow, queryNumber } from '../db/query.ts';
import { inTransaction } from '../db/transaction.ts';
import { nowIso } from '../domain/dates.ts';
import { seedAccessIdentities } from './access/identities.ts';
import type { TeamContext } from './context.ts';
import type { AccountLinkRow, TeamMemberRow } from './schema/members.ts';
import { DEFAULT_ROOT_ID } from './scope.ts';

/**
 * QA plus 2 to 40 capitals, digits, underscores or hyphens: QA_ROOT1 fits, DEMO1001 does not.
 */
const QA_ACCOUNT = /^QA[A-Z0-9_-]{2,40}$/;
const MIN_KEY_LENGTH = 32;

interface IndependentTeam {
  fundAccounts: string[];
  rootFundAccount: string;
  accessKey: string;
}

function isExplicit({ fundAccounts, rootFundAccount, accessKey }: IndependentTeam): boolean {
  // A set drops duplicates, so a smaller size reveals an account listed twice. Without this check
  // the same member would be inserted twice.
  const hasRootOnce =
    Array.isArray(fundAccounts) &&
    new Set(fundAccounts).size === fundAccounts.length &&
    fundAccounts.includes(rootFundAccount);
  return hasRootOnce && typeof accessKey === 'string' && accessKey.length >= MIN_KEY_LENGTH;
}

/** Builds a two-level test team out of existing exchange accounts. It runs once, on a store without demo data. */
export function provisionIndependentTeam(team: TeamContext, setup: IndependentTeam): void {
  if (!team.independent || !isExplicit(setup)) throw new Error('Explicit independent QA team configuration required');
  if (queryNumber(team.db, 'SELECT COUNT(*) FROM team_members'))
    throw new Error('Existing team must not be overwritten');

  const { fundAccounts, rootFundAccount, accessKey } = setup;
  // The root comes first so that the parent exists before its members do. Sorting the rest makes
  // the result independent of the order given.
  const accounts = [rootFundAccount, ...fundAccounts.filter((account) => account !== rootFundAccount).sort()];
  for (const account of accounts) {
    if (!QA_ACCOUNT.test(account)) throw new Error('QA accounts only');
    if (!queryNumber(team.db, 'SELECT COUNT(*) FROM accounts WHERE fund_account = ?', account)) {
      throw new Error('QA trading account must be provisioned first');
    }
  }

  // One time for all rows, so the whole team joins at the same moment.
  const now = nowIso();
  inTransaction(team.db, () => {
    for (const account of accounts) addMember(team, account, account === rootFundAccount, now);
    // Inside the transaction, so that a failure here also takes back the members.
    seedAccessIdentities(team, accessKey);
  });
}

function addMember({ db }: TeamContext, fundAccount: string, isRoot: boolean, now: string): void {
  // The root takes the fixed root id whatever its account is called; the others use their fund
  // account as member id. QA_ROOT1 is stored as TL1000, QA_MEMBER1 under its own name.
  const place = isRoot
    ? { member_id: DEFAULT_ROOT_ID, parent_id: null, member_role: 'QA 团队长', network_level: 0 }
    : { member_id: fundAccount, parent_id: DEFAULT_ROOT_ID, member_role: 'QA 成员', network_level: 1 };
  insertRow<TeamMemberRow>(db, 'team_members', {
    ...place,
    member_name: `${fundAccount} · QA`,
    fund_account: fundAccount,
    member_status: 'ACTIVE',
    kyc_status: 'PENDING',
    risk_level: 'LOW',
    tags: '独立测试 / Test only',
    joined_at: now,
    last_active_at: now,
    created_at: now,
  });
  insertRow<AccountLinkRow>(db, 'team_account_links', {
    fund_account: fundAccount,
    member_id: place.member_id,
    link_type: 'PRIMARY',
    created_at: now,
  });
}
