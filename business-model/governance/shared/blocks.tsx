import { CircleAlert, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../kit/controls.tsx';
import type { Untranslated } from '../../kit/untranslated.ts';
import type { Action } from '../../kit/use-action.ts';

interface BlockProps {
  title: string;
  caption?: string;
  icon?: LucideIcon;
  /** Shown at the end of the header: a note, a chip or a button. */
  aside?: ReactNode;
  className?: string;
  'aria-label'?: string;
  children?: ReactNode;
}

function Header({ number, title, caption, icon: Icon, aside }: BlockProps & { number?: string }) {
  return (
    <header className="block-header">
      {number && <span className="block-number">{number}</span>}
      {Icon && <Icon size={18} />}
      {number ? <h3>{title}</h3> : <h4>{title}</h4>}
      {caption && <p>{caption}</p>}
      {typeof aside === 'string' ? <small>{aside}</small> : aside}
    </header>
  );
}

/** One of the cards that a governance screen numbers from "01". */
export function NumberedPanel({ children, ...header }: Omit<BlockProps, 'className'> & { number: string }) {
  return (
    <section className="card" aria-label={header['aria-label']}>
      <Header {...header} />
      {children}
    </section>
  );
}

/** A titled part of a card. */
export function Block({ className = '', children, ...header }: BlockProps) {
  return (
    <section className={`block ${className}`.trim()} aria-label={header['aria-label']}>
      <Header {...header} />
      {children}
    </section>
  );
}

interface CalloutProps extends Untranslated {
  tone: 'passed' | 'failed' | 'caution';
  icon?: LucideIcon;
  title: string;
  detail: string;
  children?: ReactNode;
}

/** A statement with its explanation: a limit of the screen, or a decision on record. */
export function Callout({ tone, icon: Icon = CircleAlert, title, detail, children, ...marks }: CalloutProps) {
  return (
    <div className={`callout ${tone}`}>
      <Icon size={16} />
      <div>
        <strong>{title}</strong>
        <small {...marks}>{detail}</small>
        {children}
      </div>
    </div>
  );
}

export function Remark({ icon: Icon, children }: { icon?: LucideIcon; children: ReactNode }) {
  return (
    <p className="remark">
      {Icon && <Icon size={14} />}
      {children}
    </p>
  );
}

interface SwitchProps {
  on: boolean;
  caption: string;
  onChange: (on: boolean) => void;
  id?: string;
  'aria-label'?: string;
}

export function Switch({ on, caption, onChange, ...attributes }: SwitchProps) {
  return (
    <Button className={on ? 'switch on' : 'switch'} aria-pressed={on} onClick={() => onChange(!on)} {...attributes}>
      {caption}
    </Button>
  );
}

interface ActionButtonProps {
  action: Action;
  label: string;
  /** The button's own action, and what the button reads while that one runs. */
  progress?: [key: string, label: string];
  tone?: 'primary' | 'secondary' | 'danger';
  icon?: LucideIcon;
  disabled?: boolean;
  onClick: () => void;
}

/** Disabled while any action of its panel runs. */
export function ActionButton({ action, label, progress, icon: Icon, disabled, ...button }: ActionButtonProps) {
  return (
    <Button {...button} disabled={action.busy || Boolean(disabled)}>
      {Icon && <Icon size={16} />}
      {progress && action.isRunning(progress[0]) ? progress[1] : label}
    </Button>
  );
}
