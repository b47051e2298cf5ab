import { Hono } from 'hono';
import type { PlatformContext } from '../context.ts';
import { chatRoute } from './chat.ts';
import { demoMedia } from './media.ts';
import { videoRoute } from './video-tasks.ts';
import { workspaceStore } from './workspace.ts';

/** Everything that the video client asks of the platform besides the account. */
export function quickVideoServer(context: PlatformContext): Hono {
  const server = new Hono();
  server.route('/', workspaceStore(context));
  server.route('/', videoRoute(context));
  server.route('/', chatRoute(context));
  server.route('/', demoMedia());
  return server;
}
