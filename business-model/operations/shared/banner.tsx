/*
 * Draws a heading band with a tag, a title, a text and a row of figures. Banner places any
 * children in that row, and Figure draws one value above its caption.
 */
import type { ReactNode } from 'react';

interface BannerProps {
  tag: string;
  title: string;
  text: string;
  /** Its figures. */
  children: ReactNode;
}

/** The band at the head of a workspace. */
export function Banner({ tag, title, text, children }: BannerProps) {
  return (
    <header className="banner">
      <span className="eyebrow">{tag}</span>
      <h2>{title}</h2>
      <p>{text}</p>
      <div className="figures">{children}</div>
    </header>
  );
}

export function Figure({ value, caption }: { value: string | number; caption: string }) {
  return (
    <div className="figure">
      <strong>{value}</strong>
      <small>{caption}</small>
    </div>
  );
}
