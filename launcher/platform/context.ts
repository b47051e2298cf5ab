export interface PlatformUser {
  id: string;
  displayName: string;
  email: string;
}

/** The people whom the stand-in platform knows. The first is signed in at the start. */
export const USERS = [
  { id: 'user-lin', displayName: '林岚', email: 'lin@ixu.example' },
  { id: 'user-zhou', displayName: '周衡', email: 'zhou@ixu.example' },
  { id: 'user-chen', displayName: '陈曦', email: 'chen@ixu.example' },
  { id: 'user-xu', displayName: '许诺', email: 'xu@ixu.example' },
  { id: 'user-he', displayName: '何遥', email: 'he@ixu.example' },
] as const satisfies readonly PlatformUser[];

export type UserId = (typeof USERS)[number]['id'];

export const DAY_MS = 86_400_000;

/** What each app's stand-in server is given. */
export interface PlatformContext {
  origin: string;
  /** The platform's time in milliseconds; under test it is the apps' virtual clock. */
  now(): number;
  /** Who is signed in on the phone. */
  currentUser(): PlatformUser | null;
  /** The launcher's settings: the environment over `.env`. */
  settings: Record<string, string | undefined>;
}
