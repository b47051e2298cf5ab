import type { Arguments, Callbacks } from '#runtime/protocol.ts';
import type { Device } from '../engine/session.ts';
import type { View } from '../screen/view.ts';

type Forwarded = 'focus' | 'scroll' | 'video' | 'notice' | 'confirm' | 'clipboard' | 'share' | 'download' | 'pick';

/** What the running app tells the page. Operations that are the page's to perform pass as they are. */
export interface PageMessages extends ForwardedMessages {
  connected: { session: string };
  reset: null;
  view: View;
  /** Every input up to this sequence number has been given to the script. */
  handled: { sequence: number };
  /** The app has done all that its start, or one message that `isAnswered`, set off. */
  answered: null;
  open: Parameters<Device['open']>[0];
  accountChanged: null;
  error: { message: string };
}

type ForwardedMessages = { [Op in Forwarded]: Arguments<Op> };

export type PageMessage = {
  [Type in keyof PageMessages]: { type: Type; data: PageMessages[Type] };
}[keyof PageMessages];

/** The callbacks that the page may ask for. */
export const PAGE_CALLBACKS = [
  '__event',
  '__launcherDrop',
  '__media',
  '__viewport',
  '__foreground',
  '__identity',
] as const;

export type PageCallback = (typeof PAGE_CALLBACKS)[number];

export interface UploadedFile {
  name: string;
  type: string;
  /** The content, as base64. */
  data: string;
}

/** What the page tells the running app. */
export type AppMessage =
  | {
      [Name in PageCallback]: { type: 'call'; name: Name; args: Parameters<Callbacks[Name]>; sequence?: number };
    }[PageCallback]
  | { type: 'files'; id: number; files: UploadedFile[] }
  | { type: 'confirmed'; answer: boolean }
  | { type: 'back' }
  | { type: 'open'; address: string }
  | { type: 'restart'; path?: string };

/** A confirmation belongs to the answer that asked for it, and a playing video reports without end. */
export const isAnswered = (message: AppMessage): boolean =>
  message.type === 'call' ? message.name !== '__media' : message.type !== 'confirmed';
