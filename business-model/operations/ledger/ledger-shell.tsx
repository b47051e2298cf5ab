import type { ComponentProps, ReactNode } from 'react';
import { DeskHeader } from '../shared/desk-header.tsx';

/** The frame of the three views. */
export function LedgerShell({ children, ...header }: ComponentProps<typeof DeskHeader> & { children: ReactNode }) {
  return (
    <section className="card stacked-rows">
      <DeskHeader {...header} />
      {children}
    </section>
  );
}
