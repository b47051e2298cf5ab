import { requireUser } from './access.ts';
import type { CardStore } from './store.ts';

/** Adds what the caller has just done to an organisation's audit trail. */
export function recordAudit(store: CardStore, applicationId: string, action: string, targetType: string): void {
  store.organizationAudit.push({
    id: store.nextId('audit'),
    applicationId,
    action,
    targetType,
    actorEmail: requireUser(store).email,
    createdAt: store.time(),
  });
}
