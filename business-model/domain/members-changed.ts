/** The window event by which a panel tells the shell to read the tenant's members again. */
export const MEMBERS_CHANGED = 'ixu-members-changed';
