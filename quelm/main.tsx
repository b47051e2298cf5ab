/*
 * Loads the card runtime variant first, then starts the client with its routes and styles.
 */
import '#runtime/variants/card.ts';
import { pageRoutes } from './routes.ts';
import { startCardClient } from './runtime/router.tsx';
import { styleRules } from './styles/index.css';

startCardClient(pageRoutes, styleRules);
