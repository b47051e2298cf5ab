/*
 * Plugs this app's layout overrides and history hooks into the shared video adapter; the two hooks
 * work as a pair, one noting the opened job, the other reopening it.
 */
import type { StyleRule } from '#runtime/display/style-engine/style-rule.ts';
import { installVideoAdapter } from '#runtime/display/styled/video/adapter.ts';
import { noteHistoryClick, retainHistoryDetail } from './history-detail.ts';
import { overrideLayout } from './layout-overrides.ts';

/** Call before anything touches the document. */
export function installVideoDisplay(styleRules: StyleRule[]): void {
  installVideoAdapter({ styleRules, overrideLayout, beforePass: retainHistoryDetail, beforeClick: noteHistoryClick });
}
