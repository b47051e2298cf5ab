/*
 * Provides the brand and the bars around pages: a consumer top bar, a workbench top bar and a
 * workbench footer. All three show the same brand link, which leads to the product's start page
 * unless ConsumerNav is given another home.
 */
import { AppLink } from '../runtime/links.tsx';

export type NavLink = readonly [label: string, href: string];

/**
 * Shared by the brand and the closing block of the start page.
 */
export const PRODUCT_MARK = 'p';

export function BrandName() {
  return (
    <>
      <span className="brand-mark">{PRODUCT_MARK}</span>
      <strong>PAMU IXU</strong>
    </>
  );
}

/**
 * The default also covers an explicit undefined, which is what ConsumerNav passes when it has no
 * home.
 */
function BrandLink({ href = '/quelm/' }: { href?: string }) {
  return (
    <AppLink className="select-brand" href={href}>
      <BrandName />
    </AppLink>
  );
}

/** The consumer pages' top bar. Its addresses may be app-relative. */
export function ConsumerNav({ caption, link, home }: { caption: string; link: NavLink; home?: string }) {
  const [label, href] = link;
  return (
    <header className="select-nav">
      <BrandLink href={home} />
      <span className="nav-caption">{caption}</span>
      <AppLink className="provider-nav-link" href={href}>
        {label}
      </AppLink>
    </header>
  );
}

/**
 * These links are plain anchors rather than AppLink, and their labels are the keys. Leaving links
 * out omits the nav element.
 */
export function WorkbenchNav({ caption, links }: { caption: string; links?: readonly NavLink[] }) {
  return (
    <header className="workbench-nav">
      <BrandLink />
      <span className="nav-caption">{caption}</span>
      {links && (
        <nav>
          {links.map(([label, href]) => (
            <a key={label} href={href}>
              {label}
            </a>
          ))}
        </nav>
      )}
    </header>
  );
}

export function WorkbenchFooter({ motto, summary }: { motto: string; summary: string }) {
  return (
    <footer className="workbench-footer">
      <BrandLink />
      <p>{motto}</p>
      <small>{summary}</small>
    </footer>
  );
}
