/*
 * Runs the business server through the whole platform, with real requests and no mocks. One table
 * of cases covers refusals for bad routes, bodies, tenants and permissions; a longer test follows
 * a publication into the audit trail.
 */
import { expect, test } from 'vitest';
import { createPlatform } from '../platform.ts';

/**
 * Each call builds a new platform, so tests share no state. The clock stands at 0.
 */
function server() {
  const platform = createPlatform({ origin: 'https://ixu.test', now: () => 0, settings: {} });
  return async (userId: string, path: string, body?: object) => {
    // The signed-in user and the header must name the same person, or authentication refuses the
    // request.
    platform.signIn(userId);
    // A body makes the request a POST; without one it is a GET.
    const init = { headers: { 'X-IXU-User': userId }, ...(body && { method: 'POST', body: JSON.stringify(body) }) };
    const response = await platform.fetch(new Request(`https://ixu.test/api/apps/business-model${path}`, init));
    return { status: response.status, ...(await response.json()) };
  };
}

const tenantId = 'tenant_demo';
const project = { tenantId, name: '新项目', description: '', modelType: 'binary_network' };

// The undefined name disappears in JSON.stringify, so that request really lacks the member.
test.each([
  ['an unknown route', 'user-lin', '/project', project, 404],
  ['an unknown project', 'user-lin', '/projects/none/compile', { tenantId }, 404],
  ['a missing member', 'user-lin', '/projects', { ...project, name: undefined }, 400],
  ['a stray member', 'user-lin', '/projects', { ...project, model: 'x' }, 400],
  ['another tenant', 'user-lin', '/projects', { ...project, tenantId: 'other' }, 403],
  ['a missing permission', 'user-xu', '/projects', project, 403],
  [
    'a read of the audit trail without its permission',
    'user-xu',
    `/access/security-audit?tenantId=${tenantId}`,
    undefined,
    403,
  ],
])('%s is refused', async (_what, userId, path, body, status) => {
  expect(await server()(userId, path, body)).toEqual({ status, error: expect.any(String) });
});

test('a project is published once, and only what happened is audited', async () => {
  const call = server();
  const publish = () => call('user-lin', '/projects/project_demo/publish', { tenantId });
  expect(await publish()).toMatchObject({ data: { status: 'published' } });
  expect(await publish()).toMatchObject({ status: 409 });
  // The array must match in length as well, which proves that the refused second publication left
  // no entry.
  expect((await call('user-he', `/access/security-audit?tenantId=${tenantId}`)).data).toMatchObject([
    { actorUserId: 'user-lin', action: 'projects.publish', resourceId: 'project_demo', permission: 'project.manage' },
  ]);
});
