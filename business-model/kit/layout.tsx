import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { EmptyState } from './messages.tsx';
import type { Untranslated } from './untranslated.ts';

export type Tone = 'neutral' | 'ready' | 'live' | 'warning' | 'danger';

export function Chip({ tone = 'neutral', children }: { tone?: Tone; children: ReactNode }) {
  return <span className={`chip ${tone}`}>{children}</span>;
}

interface CardProps {
  title: ReactNode;
  caption?: ReactNode;
  /** Shown at the end of the header: a count, a chip or a button. */
  aside?: ReactNode;
  className?: string;
  children?: ReactNode;
}

export function Card({ title, caption, aside, className, children }: CardProps) {
  return (
    <section className={className ? `card ${className}` : 'card'}>
      <header className="card-header">
        <div>
          <h3>{title}</h3>
          {caption !== undefined && <p>{caption}</p>}
        </div>
        {aside}
      </header>
      {children}
    </section>
  );
}

interface MetricProps {
  label: string;
  value: ReactNode;
  note?: string;
  icon?: LucideIcon;
  success?: boolean;
  /** The note is a warning. */
  warning?: boolean;
}

/** One figure. Several go side by side in a `div.metrics`. */
export function Metric({ label, value, note, icon: Icon, success, warning }: MetricProps) {
  return (
    <div className="metric">
      {Icon && (
        <div className={success ? 'metric-icon success' : 'metric-icon'}>
          <Icon size={18} />
        </div>
      )}
      <div className="metric-body">
        <span>{label}</span>
        <strong>{value}</strong>
        {note !== undefined && <small className={warning ? 'warning' : undefined}>{note}</small>}
      </div>
    </div>
  );
}

export interface Column<Row> {
  label: string;
  cell: (row: Row) => ReactNode;
}

interface TableProps<Row> {
  columns: readonly Column<Row>[];
  rows: readonly Row[];
  rowKey: (row: Row) => string;
  /** Shown under the header row while there are no rows. */
  empty?: string;
}

export function Table<Row>({ columns, rows, rowKey, empty }: TableProps<Row>) {
  // Labels may repeat or be empty, so a column is known by its place.
  return (
    <div className="table-frame">
      <table>
        <thead>
          <tr>
            {columns.map((column, place) => (
              <th key={place}>{column.label}</th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <tr key={rowKey(row)}>
              {columns.map((column, place) => (
                <td key={place} data-label={column.label}>
                  {column.cell(row)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {rows.length === 0 && empty && <EmptyState>{empty}</EmptyState>}
    </div>
  );
}

interface RecordRowProps extends Untranslated {
  title: ReactNode;
  detail?: ReactNode;
  children?: ReactNode;
}

/** One line of a `div.records`: a main line, a detail line, and its children (a chip, buttons) at the end. */
export function RecordRow({ title, detail, children, ...marks }: RecordRowProps) {
  return (
    <div className="record">
      <div className="record-text" {...marks}>
        <strong>{title}</strong>
        {detail !== undefined && <small>{detail}</small>}
      </div>
      {children}
    </div>
  );
}
