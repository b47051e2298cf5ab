/** The build replaces each setting by its value; an empty or absent one takes its default. */
declare const IXU_WORLD_MAP_HREF: string | undefined;
declare const IXU_VIDEO_CHAT_ENDPOINT: string | undefined;

export const ixuWorldMapHref =
  (typeof IXU_WORLD_MAP_HREF === 'string' && IXU_WORLD_MAP_HREF) || '/apps/world-map/?view=map';

export const chatEndpoint =
  (typeof IXU_VIDEO_CHAT_ENDPOINT === 'string' && IXU_VIDEO_CHAT_ENDPOINT) || '/api/apps/quick-video/ai/chat';
