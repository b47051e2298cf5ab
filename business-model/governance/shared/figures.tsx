import { CircleAlert, CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { formatBps } from '../../kit/format.ts';

/** Values by their labels, in the order in which they are shown. */
export type Cells = Record<string, string | number>;

function PlanDatum({ label, value }: { label: string; value: string | number }) {
  return (
    <div className="datum">
      <span>{label}</span>
      <strong>{value}</strong>
    </div>
  );
}

export function PlanData({ cells }: { cells: Cells }) {
  return (
    <div className="data-grid">
      {Object.entries(cells).map(([label, value]) => (
        <PlanDatum key={label} label={label} value={value} />
      ))}
    </div>
  );
}

/** What a new version takes from its project. */
export function FactStrip({ facts }: { facts: Cells }) {
  return (
    <div className="fact-strip">
      {Object.entries(facts).map(([label, value]) => (
        <span key={label}>
          {`${label} `}
          <strong>{value}</strong>
        </span>
      ))}
    </div>
  );
}

export function Warnings({ texts }: { texts?: readonly string[] }) {
  if (!texts?.length) return null;
  // The server may repeat a text, so a warning is known by its place.
  return (
    <ul className="warnings">
      {texts.map((text, place) => (
        <li key={place}>
          <CircleAlert size={14} />
          {text}
        </li>
      ))}
    </ul>
  );
}

interface GateResultProps {
  /** Begins the verdict, such as "预算闸门". */
  gate: string;
  passed: boolean;
  rateBps: number;
  limit: [label: string, bps: number];
  children: ReactNode;
}

/** A rate that was held against a limit, with the figures behind it. */
export function GateResult({ gate, passed, rateBps, limit: [limitLabel, limitBps], children }: GateResultProps) {
  return (
    <div className={passed ? 'gate passed' : 'gate failed'}>
      <div className="gate-verdict">
        <span>
          {passed ? <CircleCheck size={16} /> : <CircleAlert size={16} />}
          {passed ? `${gate}通过` : `${gate}未通过`}
        </span>
        <strong>{formatBps(rateBps)}</strong>
        <small>{`${limitLabel} ${formatBps(limitBps)}`}</small>
      </div>
      {children}
    </div>
  );
}
