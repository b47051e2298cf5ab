import { byId, findById, setControlValue, setText } from '../../shared/elements.ts';
import { on } from '../../shared/events.ts';
import type { AdminContext } from './context.ts';
import { gateControls, gateSystemCards, roleCanView } from './gating.ts';
import { panelOf, switchView, viewsOf } from './navigation.ts';
import { presentationOf, type ViewId } from './roles.ts';
import type { Administrator } from './store.ts';

function showIdentity({ role, username, display_name }: Administrator): void {
  const { label, short, kicker, title, description } = presentationOf(role);
  document.body.setAttribute('data-role', role);
  const texts = {
    'role-display-name': display_name || username,
    'role-name': `${label} · ${username}`,
    'role-avatar': short,
    'top-role-badge': label,
    'role-dashboard-kicker': kicker,
    'role-dashboard-title': title,
    'role-dashboard-description': description,
  };
  for (const [id, text] of Object.entries(texts)) {
    if (findById(id)) setText(id, text);
  }
}

export function applyRoleAccess(admin: AdminContext): void {
  const { me, view } = admin.store;
  if (!me) return;
  showIdentity(me);
  if (!roleCanView(admin, view)) switchView(admin, 'dashboard');
  gateControls(admin, document.body);
  gateSystemCards(admin, panelOf('system') ?? document.body);
}

/** Here and below, the rows that were drawn before a drawing failed are gated too. */
export function renderAll(admin: AdminContext): void {
  try {
    for (const view of admin.views) view.render(admin);
  } finally {
    applyRoleAccess(admin);
  }
}

/** Draws one panel again from the store, and gates its new rows. */
export function redraw(admin: AdminContext, id: ViewId): void {
  try {
    for (const view of viewsOf(admin, id)) view.render(admin);
  } finally {
    gateControls(admin, panelOf(id) ?? document.body);
  }
}

/** Each input in one of the controls draws its section again, and gates the new rows. */
export function bindFilters(admin: AdminContext, ids: readonly string[], render: (admin: AdminContext) => void): void {
  for (const id of ids) {
    on(id, 'input', () => {
      try {
        render(admin);
      } finally {
        gateControls(admin, byId(id).closest('.panel') ?? document.body);
      }
    });
  }
}

/** Presets one of a view's search boxes, and opens the view if the role may. */
export function showSearch(admin: AdminContext, id: ViewId, searchBox: string, keyword: string): void {
  setControlValue(searchBox, keyword);
  // First, or the view would be drawn under its old search only to be drawn again.
  redraw(admin, id);
  switchView(admin, id);
}
