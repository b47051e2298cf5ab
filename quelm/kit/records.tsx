import type { ReactNode } from 'react';
import { classes } from './classes.ts';

interface RecordRowProps {
  mark: string;
  /** The state classes of the mark. */
  markClass?: string;
  title: string;
  className?: string;
  /** What stands at the row's end. */
  end?: ReactNode;
  /** The lines under the title. */
  children?: ReactNode;
}

/** One entry of a log or a list: a round mark, a column of lines, and perhaps a figure or a button. */
export function RecordRow({ mark, markClass, title, className, end, children }: RecordRowProps) {
  return (
    <li className={classes(className, 'record-row')}>
      <i className={classes(markClass, 'mark')}>{mark}</i>
      <div className="record-lines">
        <strong>{title}</strong>
        {children}
      </div>
      {end && <div className="record-end">{end}</div>}
    </li>
  );
}

/** Rows in their order, or the line that stands in for none. */
export function RecordList({ empty, children }: { empty: string; children: ReactNode[] }) {
  if (children.length === 0) return <p className="table-empty empty-line">{empty}</p>;
  return <ol className="record-list">{children}</ol>;
}

interface ChecklistProps {
  checks: readonly { label: string; detail?: string; passed: boolean }[];
  className?: string;
}

export function Checklist({ checks, className }: ChecklistProps) {
  return (
    <ul className={classes(className, 'checklist')}>
      {checks.map(({ label, detail, passed }, place) => (
        <RecordRow key={place} className={classes(passed && 'passed')} mark={passed ? '✓' : '·'} title={label}>
          {detail && <small>{detail}</small>}
        </RecordRow>
      ))}
    </ul>
  );
}

/** "2/6": `expected` stands in for the number of checks while there are none. */
export const passedCountOf = (checks: readonly { passed: boolean }[], expected: number) =>
  `${checks.filter(({ passed }) => passed).length}/${checks.length || expected}`;
