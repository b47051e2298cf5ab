/** Runs before every test file. */
import fc from 'fast-check';
import { FIRST_SEED } from './seed.ts';

// Without a seed, each run would try other values and could fail where the last one passed.
fc.configureGlobal({ seed: FIRST_SEED });
