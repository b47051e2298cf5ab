import type { OrganizationRole, ProviderApplication } from '#quelm/lib/applications.ts';
import type { OperatorIdentity } from '#quelm/lib/operators.ts';
import type { PlatformContext } from '../context.ts';

export interface OperatorRow extends OperatorIdentity {
  id: string;
  userId: string;
  status: 'active' | 'inactive';
  createdAt: string;
}

export interface ApplicationRow extends ProviderApplication {
  /** Acts as the owner until the application's organisation has members. */
  createdByUserId: string;
  createdAt: string;
}

export interface MemberRow {
  id: string;
  applicationId: string;
  userId: string;
  displayName: string;
  email: string;
  role: OrganizationRole;
  createdAt: string;
}

/** Everything that the stand-in card service remembers, oldest first in each list. */
export class CardStore {
  operators: OperatorRow[] = [];
  applications: ApplicationRow[] = [];
  members: MemberRow[] = [];

  private readonly serials = new Map<string, number>();

  constructor(readonly platform: PlatformContext) {}

  /** "PRD-0001", "PRD-0002" and so on, counted by prefix. */
  nextId(prefix: string): string {
    const serial = (this.serials.get(prefix) ?? 0) + 1;
    this.serials.set(prefix, serial);
    return `${prefix}-${String(serial).padStart(4, '0')}`;
  }

  /** Now, or so many milliseconds from now, as ISO text. */
  time(later = 0): string {
    return new Date(this.platform.now() + later).toISOString();
  }

  hasPassed(time: string): boolean {
    return Date.parse(time) <= this.platform.now();
  }
}
