import { textOf } from '../domain/input.ts';

/** Who signs a step of a pickup or its shipment. */
export const readActor = (value: unknown): string => textOf(value || 'system').slice(0, 100);
