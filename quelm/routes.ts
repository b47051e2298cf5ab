/*
 * Maps each path within the app to the component that draws its page. The entry module hands the
 * table to startCardClient, and on every page change the router strips the app's root and one
 * closing slash from the address and looks up what is left. A path without an entry makes the
 * router throw, so a page cannot be shown until it is listed here.
 */
import { HomePage } from './app/home/home-page.tsx';
import { PrivacyPage } from './app/legal/privacy-page.tsx';
import { TermsPage } from './app/legal/terms-page.tsx';
import { MePage } from './app/me/me-page.tsx';
import { PlatformBootstrapPage } from './app/platform/bootstrap/bootstrap-page.tsx';
import { PlatformCatalogPage } from './app/platform/catalog/catalog-page.tsx';
import { PlatformJoinPage } from './app/platform/join/platform-join-page.tsx';
import { PlatformPage } from './app/platform/overview/platform-page.tsx';
import { PlatformTeamPage } from './app/platform/team/team-page.tsx';
import { AdapterStudioPage } from './app/provider/adapter-studio/adapter-studio-page.tsx';
import { ProviderCatalogPage } from './app/provider/catalog/catalog-page.tsx';
import { ProviderDemandPage } from './app/provider/demand/demand-page.tsx';
import { ProviderDeveloperPage } from './app/provider/developer/developer-page.tsx';
import { ProviderEvidencePage } from './app/provider/evidence/evidence-page.tsx';
import { ProviderPage } from './app/provider/home/provider-page.tsx';
import { ProviderJoinPage } from './app/provider/join/provider-join-page.tsx';
import { ProviderOrganizationPage } from './app/provider/organization/organization-page.tsx';
import { ProviderSandboxPage } from './app/provider/sandbox/sandbox-page.tsx';
import { StartPage } from './app/start/start-page.tsx';
import type { PageRoutes } from './runtime/router.tsx';

/**
 * Keys are matched whole, with no parameters or prefixes, so their order does not matter. Each
 * must begin with a slash and, apart from the root, end without one: "/me/" in the address is
 * looked up as "/me", and a key written with the closing slash would never be found. Two paths may
 * share a component, as "/platform" and "/provider/review" do.
 */
export const pageRoutes = {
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
  '/platform': PlatformPage,
  '/platform/bootstrap': PlatformBootstrapPage,
  '/platform/join': PlatformJoinPage,
  '/platform/team': PlatformTeamPage,
  '/provider/review': PlatformPage,
  '/provider/join': ProviderJoinPage,
  '/provider/organization': ProviderOrganizationPage,
  '/provider/adapter-studio': AdapterStudioPage,
  '/provider/sandbox': ProviderSandboxPage,
  '/provider/developer': ProviderDeveloperPage,
} satisfies PageRoutes;
