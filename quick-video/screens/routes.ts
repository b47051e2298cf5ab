/**
 * Names the hash of each page and recognises the history's.
 */
export const ROUTES = { template: '#template', assets: '#assets', history: '#history' } as const;

export function isEasyVideoHistoryRoute(): boolean {
  return location.hash === ROUTES.history;
}
