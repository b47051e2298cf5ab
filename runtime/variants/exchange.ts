import { installStandardRuntime } from './standard.ts';

// No `fetch` here: in this engine it is the backend's own in-process request path.
installStandardRuntime();
