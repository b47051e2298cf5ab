// Plain JavaScript, because it runs before anything is installed.
import { spawnSync } from 'node:child_process';
import { existsSync, statSync } from 'node:fs';

const INSTALLED_LOCK = 'node_modules/.package-lock.json';

/**
 * npm writes this lock when it installs. If it is absent, or older than `package-lock.json`, an
 * install is due.
 */
const upToDate =
  existsSync(INSTALLED_LOCK) && statSync(INSTALLED_LOCK).mtimeMs >= statSync('package-lock.json').mtimeMs;

if (!upToDate) {
  console.log('Installing the packages. SQLite may compile for a minute.');
  const { status } = spawnSync('npm ci --include=dev --no-audit --no-fund', { stdio: 'inherit', shell: true });
  // The status is null when a signal ended the install, which counts as a failure.
  process.exit(status ?? 1);
}
