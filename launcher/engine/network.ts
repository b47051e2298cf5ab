import type { WebRequest } from '#runtime/protocol.ts';

/** A web answer before the session has turned a medium's bytes into a handle. */
export interface NetworkReply {
  status: number;
  headers: Record<string, string>;
  bytes: Uint8Array;
}

export type NetworkRequest = Omit<WebRequest, 'id'>;

/** Performs one request without following redirects; a transport failure rejects. */
export type Network = (request: NetworkRequest) => Promise<NetworkReply>;

type WebServer = (request: Request) => Response | Promise<Response>;

export async function readReply(response: Response): Promise<NetworkReply> {
  return {
    status: response.status,
    headers: Object.fromEntries(response.headers),
    bytes: new Uint8Array(await response.arrayBuffer()),
  };
}

/** Requests go to `server`: the stand-in platform, or `fetch` for a real one. Paths are taken from `origin`. */
export function networkOver(server: WebServer, origin: string): Network {
  return async ({ url, method, headers, body }) =>
    readReply(await server(new Request(new URL(url, origin), { method, headers, body, redirect: 'manual' })));
}
