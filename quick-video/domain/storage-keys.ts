export const videoJobStorageKey = 'ixu:quick-video:jobs:v1';
export const videoIndicatorPositionStorageKey = 'ixu:quick-video:indicator-position:v1';
export const homeThemeStorageKey = 'ixu:quick-video:theme:v1';

/** The keys that follow the account from device to device, each with its resource in the workspace store. */
export const workspaceResources: ReadonlyMap<string, string> = new Map([[videoJobStorageKey, 'video-history']]);
