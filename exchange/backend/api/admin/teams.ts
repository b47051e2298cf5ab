/*
 * Connects administrator requests to the team network: viewing and exporting the team center,
 * previewing and applying changes to the network and the dividend scheme, and handling alerts and
 * members. Handlers read the call, build a command and pass it to `teamNetwork`; changes carry the
 * caller's display name, or the user name if that is empty.
 */
import type { TeamNetwork } from '../../team/team-network.ts';
import type { JsonText } from '../json-text.ts';
import { type AdminCall, type AdminRoutes, audited, datedCsv, firstInBody, inPath, read } from './route-kinds.ts';

/** The team network writes this name into its notes. */
const adminName = ({ caller }: AdminCall) => caller.display_name || caller.username;

const scopeOf = ({ query }: AdminCall) => query('scope').scope ?? '';

/**
 * Shared by the preview and the update, so both hand over the same three values under the same
 * names. Nothing is checked here.
 */
const schemeOf = ({ body }: AdminCall) => ({
  rootMemberId: body.root_member_id,
  rates: body.rates,
  config: body.config,
});

/** The document is large, so the network caches its text and that text is sent as it is. */
function teamCenter(call: AdminCall) {
  const { cache_hit, body } = call.teamNetwork.adminCenterPayload(scopeOf(call));
  call.reply.type('application/json; charset=utf-8').header('X-Team-Center-Cache', cache_hit ? 'HIT' : 'MISS');
  // The cast changes only the type. At run time the body stays text, while `JsonText` records what
  // it holds so that `AdminAnswers` can show clients the decoded shape.
  return body as JsonText<ReturnType<TeamNetwork['adminCenter']>>;
}

function adjustNetwork(call: AdminCall) {
  // `requestKey` accepts a key from the header or the body, and stands after the spread so that
  // the header's wins.
  return call.teamNetwork.adminApplyNetworkAdjustment(
    { ...call.body, idempotencyKey: call.requestKey },
    adminName(call),
  );
}

function updateAlert(call: AdminCall) {
  return call.teamNetwork.adminUpdateRiskAlert(call.param('alertNo'), call.fields('status', 'note'), adminName(call));
}

function updateScheme(call: AdminCall) {
  const command = { ...schemeOf(call), reason: call.body.reason, idempotencyKey: call.requestKey };
  return call.teamNetwork.adminUpdateDividendScheme(command, adminName(call));
}

function controlMember(call: AdminCall) {
  return call.teamNetwork.adminUpdateMemberControl(call.param('memberId'), call.body, adminName(call));
}

/**
 * Both previews are POST routes that take their input from the body, yet they use `read` and so
 * leave no audit event. The network preview needs only `READ`; the dividend preview needs
 * `CONFIG`, like the update it precedes.
 */
export const teamRoutes = {
  'GET /api/admin/team-center': read(teamCenter),
  'GET /api/admin/team-center.csv': audited(
    'READ',
    'TEAM_CENTER_EXPORT',
    ({ query }) => query.scope || 'all-team-networks',
    datedCsv('team-center', (call) => call.teamNetwork.adminCenterCsv(scopeOf(call))),
  ),

  'POST /api/admin/team-network/preview': read((call) =>
    call.teamNetwork.adminPreviewNetworkAdjustment(call.body, adminName(call)),
  ),
  'POST /api/admin/team-network/adjust': audited(
    'CONFIG',
    'TEAM_NETWORK_RESTRUCTURE',
    firstInBody(['member_id', 'memberId'], 'team-network'),
    adjustNetwork,
  ),

  'POST /api/admin/team-dividend/preview': read(
    (call) => call.teamNetwork.adminPreviewDividendScheme(schemeOf(call)),
    'CONFIG',
  ),
  'POST /api/admin/team-dividend': audited(
    'CONFIG',
    'TEAM_DIVIDEND_SCHEME_UPDATE',
    firstInBody(['root_member_id'], 'team-network'),
    updateScheme,
  ),

  'POST /api/admin/team-alerts/:alertNo/status': audited(
    'REVIEW_HIGH_RISK',
    'TEAM_ALERT_STATUS_UPDATE',
    inPath('alertNo'),
    updateAlert,
  ),
  'POST /api/admin/team-members/:memberId/control': audited(
    'CONFIG',
    'TEAM_MEMBER_CONTROL_UPDATE',
    inPath('memberId'),
    controlMember,
  ),
} satisfies AdminRoutes;
