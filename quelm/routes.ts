import { HomePage } from './app/home/home-page.tsx';
import { PrivacyPage } from './app/legal/privacy-page.tsx';
import { TermsPage } from './app/legal/terms-page.tsx';
import { MePage } from './app/me/me-page.tsx';
import { PlatformCatalogPage } from './app/platform/catalog/catalog-page.tsx';
import { ProviderCatalogPage } from './app/provider/catalog/catalog-page.tsx';
import { ProviderDemandPage } from './app/provider/demand/demand-page.tsx';
import { ProviderEvidencePage } from './app/provider/evidence/evidence-page.tsx';
import { ProviderPage } from './app/provider/home/provider-page.tsx';
import { StartPage } from './app/start/start-page.tsx';
import type { PageRoutes } from './runtime/router.tsx';

export const pageRoutes: PageRoutes = {
  '/': HomePage,
  '/me': MePage,
  '/start': StartPage,
  '/legal/privacy': PrivacyPage,
  '/legal/terms': TermsPage,
  '/platform/catalog': PlatformCatalogPage,
  '/provider': ProviderPage,
  '/provider/catalog': ProviderCatalogPage,
  '/provider/demand': ProviderDemandPage,
  '/provider/evidence': ProviderEvidencePage,
};
