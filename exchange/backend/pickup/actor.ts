import { cutText } from '#runtime/text.ts';
import { textOf } from '../domain/input.ts';

/** Who signs a step of a pickup or its shipment. */
export const readActor = (value: unknown): string => cutText(textOf(value || 'system'), 100);
