/*
 * Produces the HTML documents and browser scripts of the preview: the launcher page, the phone
 * page around an app, and the bare frame that the phone page embeds. The three documents share one
 * page skeleton, which inlines the style sheets of the folders it is given. Scripts are bundled on
 * demand from the page folder. The signed-in user passed in decides whether an account menu
 * appears and which entry is selected.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import { html, raw } from 'hono/html';
import { APPS, type AppKind, type AppName } from '../apps.ts';
import { type PlatformUser, USERS } from '../platform/context.ts';

/**
 * Resolves against this module's folder, so the working directory does not matter.
 */
const here = (...path: string[]) => join(fileURLToPath(new URL('.', import.meta.url)), ...path);

/** The exchange's and the workbench's trees carry classes but no styles; styled trees need only a blank slate. */
const STYLE_FOLDERS: Record<AppName, string[]> = {
  trade: ['exchange/shared', 'exchange/trade'],
  admin: ['exchange/shared', 'exchange/admin'],
  leader: ['exchange/shared', 'exchange/leader'],
  workbench: ['business-model'],
  video: ['styled'],
  card: ['styled'],
};

/** Every style sheet below the folders, in path order. Read each time, so that an edit shows on the next load. */
function styleSheets(folders: string[]): string {
  // Windows lists paths with backslashes; they are turned into slashes so that the prefix test and
  // the sort work alike everywhere.
  const all = readdirSync(here('styles'), { recursive: true, encoding: 'utf8' }).map((path) =>
    path.replaceAll('\\', '/'),
  );
  // Folder order is cascade order: sheets of a later folder override equal rules of an earlier
  // one. The slash after the folder name keeps exchange/trade from also matching a folder whose
  // name merely begins that way.
  return folders
    .flatMap((folder) => all.filter((path) => path.startsWith(`${folder}/`) && path.endsWith('.css')).sort())
    .map((path) => readFileSync(here('styles', path), 'utf8'))
    .join('\n');
}

/**
 * Bundles the entry with its imports in memory and returns the code as text. Each call builds
 * anew, and nothing is written to disk.
 */
export async function pageScript(entry: 'launcher' | 'phone' | 'still'): Promise<string> {
  const { outputFiles } = await build({
    entryPoints: [here('page', `${entry}.ts`)],
    bundle: true,
    write: false,
    charset: 'utf8',
  });
  return outputFiles.map((file) => file.text).join('');
}

/**
 * The html helper escapes plain strings, so the CSS goes through raw to keep its quotes and angle
 * brackets. The body must itself come from html, or its markup would show as text. The empty data
 * icon spares the browser a request for a favicon.
 */
const page = (title: string, folders: string[], body: unknown) =>
  html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${title}</title>
        <link rel="icon" href="data:," />
        <style>${raw(styleSheets(folders))}</style>
      </head>
      <body>${body}</body>
    </html>`;

/** Who is signed in to the stand-in platform; undefined when the apps talk to a real one. */
type SignedIn = PlatformUser | null | undefined;

function accountChoice(user: SignedIn) {
  // Undefined gives no menu at all, while null gives the menu with no user selected, so the
  // browser shows its first entry, 未登录.
  if (user === undefined) return '';
  const options = USERS.map(
    ({ id, displayName, email }) =>
      html`<option value="${id}" ${id === user?.id ? 'selected' : ''}>${displayName} · ${email}</option>`,
  );
  return html`<label class="account">平台账户<select id="account"><option value="">未登录</option>${options}</select></label>`;
}

export function launcherDocument(user: SignedIn) {
  // The first character of the title serves as the tile's icon, and the kind becomes a class for
  // styling.
  const tile = (href: string, kind: AppKind | 'website', title: string, summary: string) =>
    html`<a class="tile ${kind}" href="${href}"><i aria-hidden="true">${title[0]}</i><b>${title}</b><span>${summary}</span></a>`;
  return page(
    'IXU 启动器',
    ['launcher'],
    html`<main class="launcher">
        <header>
          <div><h1>IXU 启动器</h1><p>在手机大小的画面里运行各个小程序。</p></div>
          ${accountChoice(user)}
        </header>
        <nav>
          ${Object.entries(APPS).map(([name, { kind, title, summary }]) => tile(`/phone/${name}`, kind, title, summary))}
          ${tile('/website/', 'website', '导出网页', '建站工具导出的展示页，在浏览器中运行')}
        </nav>
      </main>
      <script src="/scripts/launcher.js"></script>`,
  );
}

/** The exchange has one local user whoever is signed in to the platform, so its phones offer no choice of account. */
export function phoneDocument(name: AppName, user: SignedIn) {
  // The kind decides which controls appear: the identity button only for the workbench, and the
  // account menu for everything but the exchange. The name and kind also go into data attributes,
  // where the page's script can read them.
  const { title, kind } = APPS[name];
  return page(
    title,
    ['launcher'],
    html`<main class="stage" data-app="${name}" data-kind="${kind}">
        <div class="phone" aria-busy="true">
          <iframe title="${title}" src="/frame/${name}"></iframe>
          <output id="notice" hidden></output>
          <div id="prompt" role="dialog" hidden><div><p></p><footer></footer></div></div>
        </div>
        <aside>
          <a href="/">‹ 全部小程序</a>
          <h1>${title}</h1>
          <div class="keys">
            <button id="back">返回键</button>
            <button id="rotate">旋转</button>
            <button id="background" aria-pressed="false">切到后台</button>
            <button id="restart">重新启动</button>
            ${kind === 'workbench' ? html`<button id="identity">身份与权限</button>` : ''}
          </div>
          ${kind === 'exchange' ? '' : accountChoice(user)}
          <form id="link"><label>打开链接<input name="address" placeholder="分享或邀请链接" required /></label></form>
          <pre id="log" aria-label="脚本错误"></pre>
        </aside>
      </main>
      <input id="picker" type="file" hidden />
      <script src="/scripts/phone.js"></script>`,
  );
}

/** The empty screen into which an app's trees are drawn. */
export function frameDocument(name: AppName) {
  // The frame styles come first, so an app's own sheets can override them. The body is empty.
  return page(APPS[name].title, ['frame', ...STYLE_FOLDERS[name]], '');
}
