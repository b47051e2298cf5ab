import { HomePage } from './app/home/home-page.tsx';
import { PrivacyPage } from './app/legal/privacy-page.tsx';
import { TermsPage } from './app/legal/terms-page.tsx';
import type { PageRoutes } from './runtime/router.tsx';

export const pageRoutes: PageRoutes = {
  '/': HomePage,
  '/legal/privacy': PrivacyPage,
  '/legal/terms': TermsPage,
};
