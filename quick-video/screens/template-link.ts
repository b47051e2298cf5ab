/** The chosen template travels in the page address, so that it survives a reload. */
import { creative } from '../domain/creative-state.ts';
import { findTemplate } from '../domain/templates.ts';

const TEMPLATE_PARAMETER = 'ixuTemplate';
const CARRIED_PARAMETERS = ['lang', 'ixuClient'];

export function adoptTemplateFromAddress(): void {
  const named = findTemplate(new URLSearchParams(location.search).get(TEMPLATE_PARAMETER));
  if (named) creative.selectedIxuTemplate = named;
}

/** The address of an in-app link that carries the chosen template. */
export function videoTemplateHref(value: string): string {
  const target = new URL(value, location.href);
  if (target.origin !== location.origin) return value;

  const current = new URLSearchParams(location.search);
  for (const name of CARRIED_PARAMETERS) {
    const carried = current.get(name);
    if (carried !== null) target.searchParams.set(name, carried);
  }
  target.searchParams.set(TEMPLATE_PARAMETER, creative.selectedIxuTemplate);
  return `${target.pathname}?${target.searchParams}${target.hash}`;
}
