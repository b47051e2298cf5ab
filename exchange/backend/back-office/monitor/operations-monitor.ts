/*
 * Turns one reading of the exchange into alerts and keeps them in the database. `detect` reads a
 * scene and puts it to the rules, `evaluate` stores the result, and `summary` reports from the
 * stored rows, not from the latest findings. `maintenance` is the full pass, with an optional
 * backup in front.
 */
import { countBy } from '../../../shared/lists.ts';
import type { Input } from '../../domain/context.ts';
import { nowIso } from '../../domain/dates.ts';
import { readHours } from '../input.ts';
import {
  ALL_OPEN_ALERTS,
  type AlertListInput,
  type AlertView,
  type DetectedAlert,
  listAlerts,
  storeAlerts,
} from './alerts.ts';
import { HEALTH_RULES } from './health-rules.ts';
import { INTEGRITY_RULES } from './integrity-rules.ts';
import { type MonitorRule, readScene, type Scene, type Watched } from './scene.ts';

type Threshold = 'approvalStaleHours' | 'backupStaleHours';

export type OperationsMonitorOptions = Omit<Watched, Threshold> & Input<Threshold>;
type MonitorSummary = ReturnType<OperationsMonitor['summary']>;

/**
 * This order is also the order of the alerts that `detect` returns.
 */
const RULES = [...INTEGRITY_RULES, ...HEALTH_RULES];

function alertsOf(rule: MonitorRule, scene: Scene): DetectedAlert[] {
  // A rule may return one finding, a list, `false` or nothing; all of these become a flat list
  // here.
  const findings = [rule.find(scene) || []].flat();
  return findings.map(({ message, target = rule.target ?? '', details = {} }) => ({
    code: rule.code,
    severity: rule.severity,
    message,
    target,
    details,
  }));
}

/** Checks the exchange's data and its running, and keeps what it finds as alerts until it is put right. */
export class OperationsMonitor {
  private readonly watched: Watched;
  /**
   * Held in memory, so a new monitor reports `null` even when alerts from earlier passes are
   * stored.
   */
  private lastEvaluation: string | null = null;

  constructor(options: OperationsMonitorOptions) {
    this.watched = {
      ...options,
      approvalStaleHours: readHours(options.approvalStaleHours, 24),
      backupStaleHours: readHours(options.backupStaleHours, 26),
    };
  }

  /** Runs every rule and stores nothing. */
  detect(): DetectedAlert[] {
    // All rules judge the same scene, so they cannot disagree because data changed between them.
    const scene = readScene(this.watched);
    return RULES.flatMap((rule) => alertsOf(rule, scene));
  }

  evaluate(): MonitorSummary {
    const detected = this.detect();
    const now = nowIso();
    storeAlerts(this.watched.db, detected, now);
    // Set after storing, so a pass that fails to store does not count as an evaluation.
    this.lastEvaluation = now;
    return this.summary();
  }

  listAlerts(input?: AlertListInput): AlertView[] {
    return listAlerts(this.watched.db, input);
  }

  summary() {
    const alerts = this.listAlerts(ALL_OPEN_ALERTS);
    // Warnings leave `ok` true; a single open critical alert makes it false.
    const criticalCount = countBy(alerts, (alert) => alert.severity === 'CRITICAL');
    return {
      ok: criticalCount === 0,
      lastEvaluation: this.lastEvaluation,
      openCount: alerts.length,
      criticalCount,
      warningCount: countBy(alerts, (alert) => alert.severity === 'WARNING'),
      alerts,
    };
  }

  /** The backup comes first, so that the same pass already sees it. */
  maintenance({ autoBackupEnabled, backupIntervalHours }: Input<'autoBackupEnabled' | 'backupIntervalHours'> = {}) {
    // Only the boolean `true` turns backups on; a string such as 'true' does not.
    const backup =
      autoBackupEnabled === true
        ? this.watched.backupManager.createIfDue({ intervalHours: backupIntervalHours })
        : ({ created: false, reason: 'DISABLED' } as const);
    return { backup, monitoring: this.evaluate() };
  }
}
