/*
 * Stores text documents per user and resource in memory, for as long as the server object lives. A
 * client reads all its documents with their revisions, then uploads a new value together with the
 * revision it started from.
 */
import type { WorkspaceDocument } from '#quick-video/domain/workspace-sync.ts';
import { bodyOf } from '../body.ts';
import type { PlatformContext } from '../context.ts';
import { ensure } from '../refusal.ts';
import { APP_ROOT, signedInRoutes } from './signed-in.ts';

const ROOT = `${APP_ROOT}/workspace-state`;

/** Each user's documents. An upload counts only when it is based on the latest revision. */
export function workspaceStore(context: PlatformContext) {
  const workspaces = new Map<string, Map<string, WorkspaceDocument>>();
  // In Hono this pattern also matches the root itself, so the listing below is covered by the
  // sign-in check.
  const routes = signedInRoutes(context, `${ROOT}/*`);

  routes.get(ROOT, (c) => {
    const { userId } = c.var;
    return c.json({ userId, appId: 'quick-video', documents: [...(workspaces.get(userId)?.values() ?? [])] });
  });

  routes.put(`${ROOT}/:resource`, async (c) => {
    const { revision, value } = await bodyOf(c);
    ensure(value === null || typeof value === 'string', '文档内容必须是文本', 400);

    const resource = c.req.param('resource');
    const documents = workspaces.get(c.var.userId) ?? new Map<string, WorkspaceDocument>();
    // A document that does not exist yet has revision 0, so its first upload must send 0 and gets
    // 1 back.
    const latest = documents.get(resource)?.revision ?? 0;
    // The comparison is strict: a missing revision or the text 1 is a conflict too. The answer
    // carries the latest revision so that the client can catch up.
    if (revision !== latest) return c.json({ error: '文档已在其他设备上更新', revision: latest }, 409);

    // A null value is stored like a text, so the document stays listed and its revision keeps
    // counting.
    documents.set(resource, { resource, revision: latest + 1, value });
    workspaces.set(c.var.userId, documents);
    return c.json({ revision: latest + 1 });
  });
  return routes;
}
