/*
 * Holds the table of apps that can be launched and turns an entry into a package with its script
 * sources in memory. A name from outside is narrowed by the guard, its entry is looked up, and the
 * reader loads the listed scripts from the build folder. The session then evaluates them in the
 * same order.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { SnapshotRole } from '#runtime/trees.ts';

/** Decides how an app is started, how its trees are read and what its addresses mean. */
export type AppKind = 'exchange' | 'workbench' | 'video' | 'card';

interface AppEntry {
  title: string;
  summary: string;
  kind: AppKind;
  role?: SnapshotRole;
  /** Loaded in this order into one engine. */
  scripts: string[];
}

/**
 * The backend script must stay first, because the session calls `__startBackend` right after
 * loading the script at index 0.
 */
const exchangeClient = (role: SnapshotRole) =>
  ({ kind: 'exchange', role, scripts: ['exchange-backend.js', `exchange-${role}.js`] }) satisfies Partial<AppEntry>;

export const APPS = {
  trade: { title: '交易客户端', summary: '行情、挂牌摘牌、资产与提货', ...exchangeClient('trade') },
  admin: { title: '交易管理后台', summary: '交易台、审批、结算与审计', ...exchangeClient('admin') },
  leader: { title: '团队长工作台', summary: '团队网络、业绩与分配方案', ...exchangeClient('leader') },
  workbench: {
    title: '商业模型工作台',
    summary: '设计、评审并运营分佣模型',
    kind: 'workbench',
    scripts: ['business-model.js'],
  },
  video: { title: '短视频生成', summary: '从模板和参考素材生成短视频', kind: 'video', scripts: ['quick-video.js'] },
  card: { title: '选卡服务', summary: '一句话选卡、卡商工作区与平台控制台', kind: 'card', scripts: ['quelm.js'] },
} satisfies Record<string, AppEntry>;

export type AppName = keyof typeof APPS;

/**
 * Only own keys count, so an inherited name such as "toString" is refused, which the `in` operator
 * would accept.
 */
export const isAppName = (name: string): name is AppName => Object.hasOwn(APPS, name);

export interface Script {
  name: string;
  source: string;
}

/** An app as the launcher runs it. */
export interface AppPackage {
  kind: AppKind;
  role?: SnapshotRole;
  scripts: Script[];
  assetsFolder: string;
}

export function readPackage(
  buildFolder: string,
  { kind, role, scripts }: Omit<AppEntry, 'title' | 'summary'>,
): AppPackage {
  // Scripts are read synchronously, and one missing file makes the whole call throw.
  return {
    kind,
    role,
    scripts: scripts.map((name) => ({ name, source: readFileSync(join(buildFolder, 'scripts', name), 'utf8') })),
    assetsFolder: join(buildFolder, 'assets'),
  };
}
