import type { AdminAuditInput } from '../../back-office/audit/records.ts';
import type { ExchangeService } from '../../exchange-service.ts';
import type { Logger } from '../../system/http.ts';

/**
 * An audit event is written after its command has committed, when a failure can no longer undo anything. Answering
 * with that failure would invite the administrator to do the thing again, so the event waits for another try instead.
 */
export class AuditWriter {
  private readonly waiting: AdminAuditInput[] = [];

  constructor(
    private readonly service: ExchangeService,
    private readonly log: Logger,
  ) {}

  write(event: AdminAuditInput): void {
    try {
      this.service.recordAdminAudit(event);
    } catch (error) {
      this.log.error('administrator audit event not written', { error });
      this.waiting.push(event);
    }
  }

  catchUp(): void {
    for (const event of this.waiting.splice(0)) this.write(event);
  }
}
