/*
 * Checks how the environment is laid over the `.env` file, and that a faulty setting stops the
 * build with a message that names it.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '#launcher/testing/temporary-folder.ts';
import { REQUIRED_KEYS, readBuildSettings, readEnvironment } from './settings.ts';

/**
 * Each required key gets a value of its own, because repeated keys are refused; the cases below
 * then spoil one setting each.
 */
const complete = Object.fromEntries(REQUIRED_KEYS.map((name) => [name, `value-of-${name}`]));

test('a variable wins over the file, even when it is set to nothing', () => {
  const file = join(temporaryFolder(), '.env');
  writeFileSync(file, 'FIRST=file\nSECOND=file\nTHIRD=file\n');
  expect(readEnvironment({ FIRST: 'set', SECOND: '' }, file)).toEqual({ FIRST: 'set', SECOND: '', THIRD: 'file' });
});

// The single space is trimmed to nothing, so that key counts as missing.
test.each([
  [{ IXU_AUDITOR_KEY: ' ' }, 'Set IXU_AUDITOR_KEY'],
  [{ IXU_TEAM_EAST_KEY: complete.IXU_ADMIN_KEY }, 'IXU_TEAM_EAST_KEY repeats IXU_ADMIN_KEY'],
  [{ IXU_PLATFORM_ORIGIN: 'platform.example' }, 'IXU_PLATFORM_ORIGIN'],
])('%o stops the build', (change, message) => {
  expect(() => readBuildSettings({ ...complete, ...change })).toThrow(message);
});
