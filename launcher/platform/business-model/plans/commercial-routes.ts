/*
 * Builds the routes that list channel or merchant plans and take a version from draft to
 * settlement. The model supplies the tables and the arithmetic, while the checks on status and
 * period are shared here. A version is validated, simulated, submitted, reviewed and activated, in
 * that order, before it can settle.
 */
import type { PeriodBounds } from '#business-model/domain/common-fields.ts';
import type { PlanState } from '#business-model/domain/plan-versions.ts';
import { ensure } from '../../refusal.ts';
import { checkPeriod, overlap } from '../frame/figures.ts';
import { period, text, time, whole } from '../frame/readers.ts';
import { type ProjectCall, type Route, write } from '../frame/routes.ts';
import type { ProjectRecords, Stamp, Table } from '../frame/store.ts';
import { settlementRuns } from '../ledgers/tables.ts';
import { planSimulations } from './lifecycle.ts';
import { planListings, planSteps } from './routes.ts';

/** The fields with which every commercial plan's body begins. */
export const planBasics = { name: text, currency: text, validFrom: time, maximumPayoutBps: whole };

/**
 * `Stamp` is required because the arithmetic works on a stored plan, whose id goes into what it
 * books.
 */
type Calculation<Plan, Result> = (records: ProjectRecords, plan: Plan & Stamp, period: PeriodBounds) => Result;

interface CommercialModel<Plan> {
  root: 'channel' | 'merchant';
  plans: Table<Plan>;
  /** Books nothing. */
  simulate: Calculation<Plan, { passed: boolean }>;
  settle: Calculation<Plan, unknown>;
}

/** Everything that happens to a channel or merchant plan after its creation. */
export function commercialPlanRoutes<Plan extends PlanState>(model: CommercialModel<Plan>): Route[] {
  const { root, plans } = model;
  const version = `/${root}/plan-versions/:id`;
  // `as const` keeps the built names as literal types, so they can be checked against the known
  // permissions.
  const permissions = {
    prepare: `${root}.plan.manage`,
    FINANCE: `${root}.plan.finance.review`,
    COMPLIANCE: `${root}.plan.compliance.review`,
  } as const;

  function simulate({ records, id }: ProjectCall, bounds: PeriodBounds) {
    const plan = records.find(plans, id);
    checkPeriod(bounds);
    ensure(plan.status === 'validated', '只有已验证的制度可以试算');
    // A failed simulation is stored too. `submitPlan` looks only at the latest one for this
    // version, so a failure after a pass blocks submission until another passes.
    return records.add(planSimulations, { ...model.simulate(records, plan, bounds), planVersionId: id });
  }

  function settle({ records, id }: ProjectCall, bounds: PeriodBounds) {
    const plan = records.find(plans, id);
    checkPeriod(bounds);
    ensure(plan.status === 'active', '只有生效制度可以正式结算');
    // Compares against all runs of the project, including those of retired versions, so changing
    // plans does not let a period be settled twice.
    ensure(!records.all(settlementRuns).some((run) => overlap(run, bounds)), '该周期与已有结算批次重叠');
    return model.settle(records, plan, bounds);
  }

  return [
    ...planListings(`/${root}/plan-`),
    ...planSteps(version, { submitSegment: 'submit', permissions }),
    write(`${version}/simulations`, permissions.prepare, period, simulate),
    write(`${version}/settlements`, `${root}.settlement.calculate`, period, settle),
  ];
}
