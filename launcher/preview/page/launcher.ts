/*
 * Signs in whichever account is picked, if the page offers the choice.
 */
import { accountChoice, signIn } from './shell.ts';

accountChoice?.addEventListener('change', () => signIn(accountChoice?.value ?? ''));
