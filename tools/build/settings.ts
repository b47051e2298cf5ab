/*
 * Turns the environment and `.env` into checked settings for a build. `readEnvironment` merges the
 * two, and `readBuildSettings` trims the values and throws at the first check that fails. Commands
 * go through `settingsOrExit`, which turns such an error into a message and an exit code.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { parseEnv } from 'node:util';
import { DEFAULT_PLATFORM_ORIGIN } from '#runtime/settings.ts';
import { fromRoot } from './paths.ts';

export const ROLE_KEYS = ['IXU_ADMIN_KEY', 'IXU_OPERATOR_KEY', 'IXU_REVIEWER_KEY', 'IXU_AUDITOR_KEY'] as const;
export const REQUIRED_KEYS = [...ROLE_KEYS, 'IXU_TEAM_LEADER_KEY'] as const;
export const ALL_KEYS = [...REQUIRED_KEYS, 'IXU_TEAM_EAST_KEY', 'IXU_TEAM_SOUTH_KEY', 'IXU_TEAM_NORTH_KEY'] as const;

export type KeyName = (typeof ALL_KEYS)[number];
type Environment = Record<string, string | undefined>;

export interface BuildSettings {
  platformOrigin: string;
  keys: Record<KeyName, string>;
  /** The video client's addresses; an empty one leaves the client's default in force. */
  addresses: { IXU_WORLD_MAP_HREF: string; IXU_VIDEO_CHAT_ENDPOINT: string };
}

/**
 * Marks a mistake in the settings, so that `settingsOrExit` can tell it from a fault in the
 * program, which it throws on with its stack.
 */
class SettingError extends Error {}

export const ENV_FILE = fromRoot('.env');

/** The environment over `.env`: a variable that is set wins, even when it is set to nothing. */
export function readEnvironment(variables: Environment = process.env, file = ENV_FILE): Environment {
  return { ...(existsSync(file) ? parseEnv(readFileSync(file, 'utf8')) : {}), ...variables };
}

/**
 * Sixteen random bytes give 32 hexadecimal digits for each key, optional ones included, so the
 * result meets the checks for missing and repeated keys.
 */
export function randomKeys(): Environment {
  return Object.fromEntries(ALL_KEYS.map((name) => [name, randomBytes(16).toString('hex')]));
}

function readPlatformOrigin(environment: Environment): string {
  // A value that is blank after trimming also falls back to the default, which then passes through
  // the same check.
  const value = environment.IXU_PLATFORM_ORIGIN?.trim() || DEFAULT_PLATFORM_ORIGIN;
  if (!/^https?:\/\//.test(value) || !URL.canParse(value)) {
    throw new SettingError('IXU_PLATFORM_ORIGIN must be an http or https origin.');
  }
  // Keeps the scheme, host and port, and drops any path or trailing slash.
  return new URL(value).origin;
}

export function readBuildSettings(environment: Environment): BuildSettings {
  const keys = Object.fromEntries(
    ALL_KEYS.map((name) => [name, environment[name]?.trim() ?? '']),
  ) as BuildSettings['keys'];

  // Only the required keys are checked, and all the missing ones are named at once; the three
  // regional team keys may stay empty.
  const missing = REQUIRED_KEYS.filter((name) => !keys[name]);
  if (missing.length > 0) throw new SettingError(`Set ${missing.join(', ')} in the environment or in .env.`);

  for (const name of ALL_KEYS) {
    // Finds the first name that holds this value, which is the name itself unless the key is
    // repeated. If the east team's key equals the administrator's, it finds `IXU_ADMIN_KEY` and
    // the build stops. Empty optional keys equal one another, so they are let through.
    const first = ALL_KEYS.find((other) => keys[other] === keys[name]);
    if (keys[name] && first !== name) throw new SettingError(`${name} repeats ${first}: every key must be different.`);
  }
  const addresses = {
    IXU_WORLD_MAP_HREF: environment.IXU_WORLD_MAP_HREF?.trim() ?? '',
    IXU_VIDEO_CHAT_ENDPOINT: environment.IXU_VIDEO_CHAT_ENDPOINT?.trim() ?? '',
  };
  return { platformOrigin: readPlatformOrigin(environment), keys, addresses };
}

/** For a command: a faulty setting ends it with one line that names the setting. */
export function settingsOrExit(environment: Environment): BuildSettings {
  try {
    return readBuildSettings(environment);
  } catch (error) {
    if (!(error instanceof SettingError)) throw error;
    console.error(error.message);
    process.exit(1);
  }
}
