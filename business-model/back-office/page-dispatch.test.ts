/*
 * Checks panelOf with rows of page id, kind, model type and expected panel. They cover overlapping
 * conditions: 'plan-versions' reaches four panels depending on the model type, and 'orders' of
 * kind dashboard goes to the dashboard, not the ledger.
 */
import { expect, test } from 'vitest';
import { panelOf } from './page-dispatch.ts';

test.each([
  ['roles', 'dashboard', 'binary_network', 'access'],
  ['orders', 'dashboard', 'binary_network', 'dashboard'],
  ['plan-versions', 'form', 'channel_project', 'channel'],
  ['plan-versions', 'form', 'merchant_points', 'merchant'],
  ['plan-versions', 'form', 'binary_network', 'binaryPlans'],
  ['plan-versions', 'form', 'health_community', 'modelPlans'],
  ['placement-tree', 'tree', 'binary_network', 'relationships'],
  ['partners', 'tree', 'merchant_points', 'tree'],
  ['partners', 'list', 'merchant_points', 'table'],
])('the page %s of kind %s in a %s project goes to %s', (id, kind, modelType, panel) => {
  expect(panelOf({ id, kind }, modelType)).toBe(panel);
});
