/*
 * Lays out a legal text from its props: the way back to registration, then version, title and
 * lead, the numbered sections and a link to a companion document. The legal wording comes from the
 * caller.
 */
import { ConsumerNav, type NavLink } from '../../kit/chrome.tsx';
import { ordinalOf } from '../../lib/format.ts';
import { AppLink } from '../../runtime/links.tsx';

/**
 * The title is also the React key, so titles within one document must differ.
 */
export type LegalSection = readonly [title: string, body: string];

interface Props {
  caption: string;
  version: string;
  title: string;
  lead: string;
  /**
   * Numbers come from the position in this list, so a section put in the middle renumbers those
   * after it.
   */
  sections: readonly LegalSection[];
  closing: string;
  otherDocument: NavLink;
}

export function LegalDocument({ caption, version, title, lead, sections, closing, otherDocument }: Props) {
  const [otherLabel, otherHref] = otherDocument;
  return (
    <main className="legal-page">
      <ConsumerNav caption={caption} home="/" link={['返回注册', '/start']} />
      <article className="legal-document">
        <header className="hero-copy">
          <span className="eyebrow">{`版本 ${version}`}</span>
          <h1>{title}</h1>
          <p>{lead}</p>
        </header>
        {sections.map(([heading, body], index) => (
          <section key={heading} className="card">
            <span className="eyebrow">{ordinalOf(index)}</span>
            <h2>{heading}</h2>
            <p>{body}</p>
          </section>
        ))}
        <footer className="stack">
          <p>{closing}</p>
          <AppLink className="button secondary" href={otherHref}>
            {otherLabel}
          </AppLink>
        </footer>
      </article>
    </main>
  );
}
