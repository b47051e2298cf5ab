import { EventEmitter } from './node-services/event-emitter.ts';

export interface ExchangeEvent {
  /** A dotted topic such as "trade.executed". */
  type: string;
  data: unknown;
  timestamp: string;
}

/**
 * Announces changes on the one channel "event". Commands publish before they commit, so a listener may hear of a
 * change that is then rolled back, and a listener that throws fails the command.
 */
export class ExchangeEventBus extends EventEmitter<[ExchangeEvent]> {
  publish(type: string, data: unknown): ExchangeEvent {
    const event = { type, data, timestamp: new Date().toISOString() };
    this.emit('event', event);
    return event;
  }
}
