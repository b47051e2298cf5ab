/*
 * Gathers the pickup, shipment and audit operations of the separate modules into one object. It
 * adds no logic; the keys are the imported names, so renaming an import here renames the operation
 * for whoever uses the object.
 */
import { createPickupApplication, pickupAvailability } from './application.ts';
import { logisticsAudit } from './logistics-audit.ts';
import { listPickupApplications, pickupApplication } from './pickups.ts';
import { listLogisticsShipments, logisticsShipment } from './shipments.ts';
import { addLogisticsEvent, createLogisticsShipment } from './shipping.ts';
import { cancelPickupForAccount, transitionPickupApplication } from './transitions.ts';

export const pickupOperations = {
  pickupApplication,
  listPickupApplications,
  pickupAvailability,
  createPickupApplication,
  transitionPickupApplication,
  cancelPickupForAccount,
  logisticsShipment,
  listLogisticsShipments,
  createLogisticsShipment,
  addLogisticsEvent,
  logisticsAudit,
};
