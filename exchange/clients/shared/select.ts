import { html, type MarkupValue } from '#runtime/markup.ts';
import { byId, draw } from './elements.ts';

export type Choice = readonly [value: string, label: string];

export function options(choices: readonly Choice[], selected?: string | null): MarkupValue {
  return choices.map(
    ([value, label]) => html`<option value="${value}" ${value === selected && 'selected'}>${label}</option>`,
  );
}

/** Replaces a select's options. It keeps its choice, or takes the wanted one, while that is offered; else the first. */
export function refillSelect(id: string, choices: readonly Choice[], wanted?: string): void {
  const select = byId<HTMLSelectElement>(id);
  const preferred = wanted ?? select.value;
  const [chosen] = choices.find(([value]) => value === preferred) ?? choices[0] ?? [''];
  draw(select, options(choices));
  if (select.value !== chosen) select.value = chosen;
}
