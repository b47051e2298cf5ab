// The build replaces each name by its setting. A script holds only the keys that it imports; unbuilt, all are empty.
declare const IXU_ADMIN_KEY: string | undefined;
/**
 * These declarations exist for the type checker alone and leave no code behind. `undefined` is
 * part of the type because a name may not have been replaced.
 */
declare const IXU_OPERATOR_KEY: string | undefined;
declare const IXU_REVIEWER_KEY: string | undefined;
declare const IXU_AUDITOR_KEY: string | undefined;
declare const IXU_TEAM_LEADER_KEY: string | undefined;
declare const IXU_TEAM_EAST_KEY: string | undefined;
declare const IXU_TEAM_SOUTH_KEY: string | undefined;
declare const IXU_TEAM_NORTH_KEY: string | undefined;

/**
 * `typeof` is what makes an unbuilt script load: on a name that does not exist it yields
 * 'undefined', where reading the name directly would throw a ReferenceError. Keep the test when
 * adding a setting, and declare its name above.
 */
export const ADMIN_KEY = typeof IXU_ADMIN_KEY === 'string' ? IXU_ADMIN_KEY : '';
export const OPERATOR_KEY = typeof IXU_OPERATOR_KEY === 'string' ? IXU_OPERATOR_KEY : '';
export const REVIEWER_KEY = typeof IXU_REVIEWER_KEY === 'string' ? IXU_REVIEWER_KEY : '';
export const AUDITOR_KEY = typeof IXU_AUDITOR_KEY === 'string' ? IXU_AUDITOR_KEY : '';
export const TEAM_LEADER_KEY = typeof IXU_TEAM_LEADER_KEY === 'string' ? IXU_TEAM_LEADER_KEY : '';
export const TEAM_EAST_KEY = typeof IXU_TEAM_EAST_KEY === 'string' ? IXU_TEAM_EAST_KEY : '';
export const TEAM_SOUTH_KEY = typeof IXU_TEAM_SOUTH_KEY === 'string' ? IXU_TEAM_SOUTH_KEY : '';
export const TEAM_NORTH_KEY = typeof IXU_TEAM_NORTH_KEY === 'string' ? IXU_TEAM_NORTH_KEY : '';
