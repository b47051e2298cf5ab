import type { UserId } from '#launcher/platform/context.ts';
import type { AppDriver } from '#launcher/testing/driver.ts';
import { type LaunchOptions, launch } from '#launcher/testing/launch.ts';
import type { Target } from '#launcher/testing/screen.ts';

export const API_ROOT = '/api/apps/business-model';

/** Milliseconds after which a tap is meant for what a command has put in the place of the last one. */
const TIME_TO_READ = 400;

/** The stand-in server's compiled project of each model type, by name. */
export const DEMO = {
  experience: '东南亚渠道业务',
  health: '悦活健康社群',
  binary: '双轨会员网络',
  channel: '工业设备渠道',
  merchant: '城市商圈积分',
};

/** Lets the entry video end and its screen leave. */
export async function finishEntryVideo(app: AppDriver): Promise<void> {
  await app.call('__event', app.node({ css: 'video' }).id, 'onEnded', {});
  await app.advance(900);
}

/** The workbench, past its entry video. */
export async function openWorkbench(options?: LaunchOptions): Promise<AppDriver> {
  const app = await launch('workbench', options);
  await finishEntryVideo(app);
  return app;
}

/** Chooses a page of the open back office by its title. */
export function openPage(app: AppDriver, title: string): Promise<void> {
  return app.click({ text: title, within: '.runtime-menu' });
}

/** From the project list to one page of a project's back office. */
export async function openProjectPage(app: AppDriver, project: string, title: string): Promise<void> {
  await app.click({ css: '.project-card', text: project });
  await openPage(app, title);
}

/** Another person signs in on the phone and starts the workbench; the server keeps its records. */
export async function switchUser(app: AppDriver, userId: UserId): Promise<void> {
  app.platform.signIn(userId);
  await app.restart();
  await finishEntryVideo(app);
}

/** Presses buttons one after the other, and reads what each has led to. */
export async function clickInTurn(app: AppDriver, ...buttons: Target[]): Promise<void> {
  for (const button of buttons) {
    await app.click(button);
    await app.advance(TIME_TO_READ);
  }
}

/** From the project list to the builder of a project that has a back office. */
export async function openProjectBuilder(app: AppDriver, project: string): Promise<void> {
  await app.click(project);
  await app.click('返回配置');
}

export async function openBuilder(): Promise<AppDriver> {
  const app = await openWorkbench();
  await openProjectBuilder(app, DEMO.experience);
  return app;
}

export async function openAt(project: string, page: string): Promise<AppDriver> {
  const app = await openWorkbench();
  await openProjectPage(app, project, page);
  return app;
}

export async function continueAs(app: AppDriver, user: UserId, project: string, page: string): Promise<void> {
  await switchUser(app, user);
  await openProjectPage(app, project, page);
}

/** The body of the last request that matches, such as "POST /api/apps/business-model/projects". */
export function lastBody(app: AppDriver, pattern: string | RegExp): unknown {
  return app.network.requests(pattern).at(-1)?.json;
}

export const refusal = (error: string, status = 409) => Response.json({ error }, { status });
