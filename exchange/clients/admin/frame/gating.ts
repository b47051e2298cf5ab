/*
 * Decides what the signed-in administrator gets to see, going by `store.me`. Buttons that lead to
 * a view follow the role, other restricted buttons follow the permissions, and the system view's
 * cards follow the role again. The tables behind these choices are in `roles.ts`, and the drawing
 * code calls the two gate functions after it has put rows on the page.
 */
import type { Permission } from '../../../backend/api/admin-auth.ts';
import { findById, setShown } from '../../shared/elements.ts';
import type { AdminContext } from './context.ts';
import { ACTION_PERMISSIONS, CARD_ROLES, ENDPOINT_CARD_ROLES, presentationOf, RESTRICTED_SELECTORS } from './roles.ts';

/**
 * Turns the table round, from permission to controls into control to permission: `data-book-order`
 * gives `TRADE`, and `#reset-button` gives `REQUEST_HIGH_RISK`.
 */
const PERMISSION_BY_CONTROL = new Map(
  RESTRICTED_SELECTORS.flatMap(([permission, controls]) => controls.map((control) => [control, permission] as const)),
);

/**
 * Holding `*` grants every permission. With nobody signed in, the answer is false.
 */
export function can({ store }: AdminContext, permission: Permission): boolean {
  return store.me?.permissions.some((held) => held === '*' || held === permission) ?? false;
}

export function roleCanView({ store }: AdminContext, view: string): boolean {
  return store.me !== undefined && presentationOf(store.me.role).views.includes(view);
}

/**
 * A form button is settled by its form type alone. If that type has no row, the result is
 * undefined and `gateControls` leaves the button as it is.
 */
function permissionNeededBy(button: Element): Permission | undefined {
  const formType = button.getAttribute('data-action');
  if (formType) return ACTION_PERMISSIONS[formType];
  // The id is tried before the attributes. A button without an id yields "#", which matches no
  // entry.
  const control = [`#${button.id}`, ...button.getAttributeNames()].find((name) => PERMISSION_BY_CONTROL.has(name));
  return control ? PERMISSION_BY_CONTROL.get(control) : undefined;
}

/** Shows or hides the restricted buttons in a part of the page. It must follow every drawing of rows. */
export function gateControls(admin: AdminContext, root: Element): void {
  for (const button of root.getElementsByTagName('button')) {
    const view = button.getAttribute('data-view') ?? button.getAttribute('data-view-jump');
    const permission = permissionNeededBy(button);
    if (view) setShown(button, roleCanView(admin, view));
    else if (permission) setShown(button, can(admin, permission));
  }
}

/** The system view's cards go by the role, not by its permissions. */
export function gateSystemCards({ store: { me } }: AdminContext, panel: Element): void {
  // Before `me` is loaded, or when the card is not on the page, nothing changes.
  const showTo = (card: Element | null | undefined, roles: readonly string[]) => {
    if (card && me) setShown(card, roles.includes(me.role));
  };
  for (const [tableId, roles] of Object.entries(CARD_ROLES)) showTo(findById(tableId)?.closest('article'), roles);
  showTo(panel.querySelector('.endpoint-card'), ENDPOINT_CARD_ROLES);
}
