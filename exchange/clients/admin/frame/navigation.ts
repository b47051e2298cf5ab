import { byId, elementAt, type Place, queryAll, setText } from '../../shared/elements.ts';
import { showPanel } from '../../shared/panels.ts';
import type { AdminContext, OpenerName } from './context.ts';
import { roleCanView } from './gating.ts';
import { OPENED_DIALOG, overtake } from './newest.ts';
import { pageTitles, type ViewId } from './roles.ts';
import { toastError } from './toast.ts';

export const viewsOf = (admin: AdminContext, id: ViewId) => admin.views.filter((view) => view.id === id);

export const panelOf = (id: ViewId): Element | undefined =>
  [...byId('admin-panels').children].find((panel) => panel.getAttribute('data-panel') === id);

/** Lets the shown view read what only it needs. */
export async function refreshShownView(admin: AdminContext, done?: string): Promise<void> {
  await Promise.all(viewsOf(admin, admin.store.view).map((view) => view.refresh?.(admin, done)));
}

export function switchView(admin: AdminContext, view: ViewId): void {
  if (admin.store.me && !roleCanView(admin, view)) {
    toastError('当前角色没有该工作台的访问权限');
    return;
  }

  admin.store.view = view;
  overtake(OPENED_DIALOG);
  for (const item of queryAll('.nav-item', byId('admin-nav')))
    item.classList.toggle('active', item.dataset.view === view);
  showPanel(view);
  setText('page-title', pageTitles[view]);
  window.scrollTo({ top: 0, behavior: 'smooth' });
  refreshShownView(admin);
}

/** Scrolls to the top of the card that holds an element. */
export function scrollToCard(place: Place): void {
  const element = elementAt(place);
  (element.closest('article') ?? element).scrollIntoView({ behavior: 'smooth', block: 'start' });
}

/** Opens a record's dialog through the view that owns it, so that views need not import each other. */
export async function openRecord(admin: AdminContext, opener: OpenerName, key: string): Promise<void> {
  await admin.views.find((view) => view.openers?.[opener])?.openers?.[opener]?.(admin, key);
}

/** Goes to the task centre, and opens one work item there. */
export function showWorkItem(admin: AdminContext, workNo: string): Promise<void> {
  switchView(admin, 'tasks');
  return openRecord(admin, 'workItem', workNo);
}
