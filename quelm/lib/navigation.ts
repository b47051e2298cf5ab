import { withQuery } from './service.ts';

/** Asks the host to open an address. The page stays as it is until the host shows another. */
export const navigate = (address: string) => location.assign(address);

/** A parameter of the address that the page was opened with; empty when absent. */
export const queryParameter = (name: string) => new URLSearchParams(location.search).get(name) ?? '';

/** A provider page's address, carrying the application when one is selected. */
export const forApplication = (path: string, applicationId: string) =>
  applicationId ? withQuery(path, { applicationId }) : path;

export const scrollToTop = () => window.scrollTo({ top: 0 });
