import { bodyOf } from '../body.ts';
import type { PlatformContext } from '../context.ts';
import { ensure } from '../refusal.ts';
import { mediaResponse } from './media.ts';
import { APP_ROOT, signedInRoutes } from './signed-in.ts';

interface Task {
  id: string;
  userId: string;
  requestId?: string;
  submittedAt: number;
  doomed: boolean;
}

/** The client's requests arrive below its root; its players and download links name the platform's path directly. */
const ROOTS = [`${APP_ROOT}/video`, '/api/ixu/video'];

/** A task's life, in milliseconds from its submission. */
const SET_UP_AT = 1000;
const STARTS_AT = 4000;
export const TASK_ENDS_AT = 24_000;

/** A prompt that holds these words makes its task fail, so that a failure can be tried out. */
export const FAILING_WORDS = '模拟失败';

function stateOf({ id, doomed }: Task, age: number) {
  if (age < STARTS_AT) return { status: 'QUEUED' };
  if (age < TASK_ENDS_AT) {
    return {
      status: 'IN_PROGRESS',
      progress: `${Math.floor((100 * (age - STARTS_AT)) / (TASK_ENDS_AT - STARTS_AT))}%`,
    };
  }
  if (doomed) return { status: 'FAILURE', fail_reason: '内容未通过审核，请调整大纲后重试。' };
  return { status: 'SUCCESS', progress: '100%', outputs: [`https://videos.ixu.example/${id}.mp4`] };
}

/** Generation tasks that queue, progress and end by the clock. Every output is the same short clip. */
export function videoRoute(context: PlatformContext) {
  const tasks: Task[] = [];
  const routes = signedInRoutes(context, ...ROOTS.map((root) => `${root}/*`));
  const below = (path: string) => ROOTS.map((root) => root + path);
  const ageOf = (task: Task) => context.now() - task.submittedAt;
  const findTask = (userId: string, id?: string) => tasks.find((task) => task.id === id && task.userId === userId);

  routes.on('POST', ROOTS, async (c) => {
    const { prompt, duration } = await bodyOf(c);
    ensure(typeof prompt === 'string' && prompt.trim(), '缺少视频提示词', 400);
    ensure(Number(duration) >= 4 && Number(duration) <= 15, '视频时长须为 4-15 秒', 400);

    const { userId } = c.var;
    const requestId = c.req.header('X-Request-Id');
    let task = tasks.find((earlier) => requestId && earlier.requestId === requestId && earlier.userId === userId);
    if (!task) {
      const id = `task-${crypto.randomUUID().slice(0, 8)}`;
      task = { id, userId, requestId, submittedAt: context.now(), doomed: prompt.includes(FAILING_WORDS) };
      tasks.push(task);
    }
    return c.json({ data: { task_id: task.id, ...stateOf(task, ageOf(task)) } });
  });

  routes.on('GET', below('/:id'), (c) => {
    const task = findTask(c.var.userId, c.req.param('id'));
    ensure(task, '任务不存在', 404);
    ensure(ageOf(task) >= SET_UP_AT, '任务正在初始化', 400);
    return c.json({ data: { task_id: task.id, ...stateOf(task, ageOf(task)) } });
  });

  routes.on('GET', below('/:id/output/0'), (c) => {
    const task = findTask(c.var.userId, c.req.param('id'));
    ensure(task && stateOf(task, ageOf(task)).outputs, '视频不存在', 404);
    return mediaResponse('generated.mp4');
  });
  return routes;
}
