/*
 * Loads the workbench runtime for its side effects, then installs the app.
 */
import '#runtime/variants/workbench.ts';
import { App } from './shell/app.tsx';
import { installWorkbench } from './shell/native-entry.tsx';

installWorkbench(<App />);
