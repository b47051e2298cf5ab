/*
 * Keeps request counts and durations in memory and gives them out as a snapshot object or as
 * Prometheus text. A request passes through `begin`, whose return value the caller holds, and then
 * `end`, which files it under two keys: route with status for the counter, route alone for the
 * duration. The text output adds the exchange's gauges, which are worked out anew at each call,
 * audits included.
 */
import { cutText } from '#runtime/text.ts';
import type { ExchangeContext, Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { textOf } from '../../domain/input.ts';
import { roundTo, sumOf } from '../../domain/money.ts';
import type { AlertReader } from '../monitor/alerts.ts';
import { exchangeGauges } from './gauges.ts';

interface Route {
  method: string;
  route: string;
}

interface RequestCounter extends Route {
  statusCode: number;
  count: number;
}

interface DurationSummary extends Route {
  count: number;
  sum: number;
  max: number;
}

const MAX_ROUTE_LENGTH = 240;

const rounded = (milliseconds: number) => roundTo(milliseconds, 3);

/**
 * Backslashes and quotes go first. Were line feeds replaced before them, the backslash of the new
 * `\n` would be doubled.
 */
const escapeLabel = (value: string) => value.replace(/[\\"]/g, '\\$&').replaceAll('\n', '\\n');

const routeLabels = ({ method, route }: Route) => `method="${escapeLabel(method)}",route="${escapeLabel(route)}"`;

/** Counts requests and their durations in memory, from the backend's start. */
export class RequestMetrics {
  readonly startedAt = nowIso();
  private inFlight = 0;
  // Both are keyed by their Prometheus labels.
  private readonly requests = new Map<string, RequestCounter>();
  private readonly durations = new Map<string, DurationSummary>();

  /** Gives the start time to hand to `end`. */
  begin(): number {
    this.inFlight += 1;
    return Date.now();
  }

  end(request: Input<'method' | 'route' | 'statusCode'> & { startedAt?: number | undefined }): void {
    // Held at zero, so an `end` without its `begin` cannot make the gauge negative.
    this.inFlight = Math.max(0, this.inFlight - 1);
    const route = {
      method: textOf(request.method || 'UNKNOWN').toUpperCase(),
      route: cutText(textOf(request.route || 'unknown'), MAX_ROUTE_LENGTH),
    };
    // A status that is missing or not a number is counted under 0.
    this.count(route, Number(request.statusCode) || 0);
    // Without a start time the request still counts, with a duration of 0, which lowers the
    // average. A clock set back in the meantime also gives 0 instead of a negative sum.
    this.time(route, request.startedAt === undefined ? 0 : Math.max(0, Date.now() - request.startedAt));
  }

  snapshot() {
    const requests = [...this.requests.values()];
    return {
      startedAt: this.startedAt,
      inFlight: this.inFlight,
      totalRequests: sumOf(requests, (counter) => counter.count),
      requests,
      durations: Array.from(this.durations.values(), ({ method, route, count, sum, max }) => ({
        method,
        route,
        count,
        sumMs: rounded(sum),
        maxMs: rounded(max),
        averageMs: rounded(sum / count),
      })),
    };
  }

  /** The text exposition format, version 0.0.4. */
  prometheus(service: ExchangeContext, monitor: AlertReader): string {
    // Key order is print order: requests in flight, the exchange's gauges, then uptime in whole
    // seconds, so 2011 ms reads as 2.
    const gauges = {
      exchange_http_requests_in_flight: this.inFlight,
      ...exchangeGauges(service, monitor),
      exchange_process_uptime_seconds: Math.floor((Date.now() - Date.parse(this.startedAt)) / 1000),
    };
    const lines = [
      '# HELP exchange_http_requests_total Total HTTP requests.',
      '# TYPE exchange_http_requests_total counter',
      ...[...this.requests].map(([labels, { count }]) => `exchange_http_requests_total{${labels}} ${count}`),
      '# HELP exchange_http_request_duration_ms Request duration summary in milliseconds.',
      '# TYPE exchange_http_request_duration_ms summary',
      ...[...this.durations].flatMap(([labels, { sum, count }]) => [
        `exchange_http_request_duration_ms_sum{${labels}} ${sum.toFixed(3)}`,
        `exchange_http_request_duration_ms_count{${labels}} ${count}`,
      ]),
      ...Object.entries(gauges).flatMap(([name, value]) => [`# TYPE ${name} gauge`, `${name} ${value}`]),
    ];
    // The text format wants a line feed after the last line too.
    return `${lines.join('\n')}\n`;
  }

  private count(route: Route, statusCode: number): void {
    // The key is printed as it stands between the braces of the metric, so a change here changes
    // the series that a scraper sees.
    const labels = `${routeLabels(route)},status="${statusCode}"`;
    const count = this.requests.get(labels)?.count ?? 0;
    this.requests.set(labels, { ...route, statusCode, count: count + 1 });
  }

  private time(route: Route, duration: number): void {
    const labels = routeLabels(route);
    // A new route starts from zeros and is stored with a count of at least 1, so the average in
    // `snapshot` never divides by zero.
    const { count, sum, max } = this.durations.get(labels) ?? { count: 0, sum: 0, max: 0 };
    this.durations.set(labels, { ...route, count: count + 1, sum: sum + duration, max: Math.max(max, duration) });
  }
}
