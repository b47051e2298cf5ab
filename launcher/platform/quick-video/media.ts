/*
 * Serves bundled pictures and clips from the media folder beside this module, under fixed
 * addresses.
 */
import { readFileSync } from 'node:fs';
import { Hono } from 'hono';

const DEMO_PICTURES = ['product-headphones.png', 'product-bottle.png', 'character-woman.png', 'character-man.png'];

export function mediaResponse(file: string): Response {
  // The file is read synchronously on each request, and a missing one throws. Callers pass fixed
  // names, so no part of the path comes from a request.
  const bytes = readFileSync(new URL(`./media/${file}`, import.meta.url));
  return new Response(bytes, { headers: { 'Content-Type': file.endsWith('.png') ? 'image/png' : 'video/mp4' } });
}

/** The files that the platform serves beside the app. */
export function demoMedia(): Hono {
  const routes = new Hono();
  // Each picture gets its own route, so other names under this address are not matched here.
  for (const file of DEMO_PICTURES) {
    routes.get(`/apps/quick-video/assets/reference-demos/${file}`, () => mediaResponse(file));
  }
  return routes.get('/media/quick-video-example.mp4', () => mediaResponse('example.mp4'));
}
