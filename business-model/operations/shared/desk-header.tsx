/*
 * Draws a page's title row with its refresh button, and below it the error and notice messages. It
 * keeps no state: the texts and the refresh function come from the caller.
 */
import { type LucideIcon, RefreshCw } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../kit/controls.tsx';
import { Messages } from '../../kit/messages.tsx';

interface DeskHeaderProps {
  icon?: LucideIcon;
  tag?: string;
  title: string;
  note: string;
  /** A control that stands before the refresh button. */
  action?: ReactNode;
  refreshDisabled?: boolean;
  onRefresh: () => void;
  error?: string;
  notice?: string;
}

/** The head of a page that can be refreshed, and its messages. */
export function DeskHeader(props: DeskHeaderProps) {
  // The icon is renamed because JSX reads a lowercase tag as an HTML element. Both messages
  // default to '' so that Messages receives strings even when the caller passes neither.
  const { icon: Icon, tag, title, note, action, refreshDisabled, onRefresh, error = '', notice = '' } = props;
  return (
    <>
      <header className="desk-header">
        {Icon && <Icon size={20} />}
        <div className="record-text">
          {tag && <span className="eyebrow">{tag}</span>}
          <strong>{title}</strong>
          <small>{note}</small>
        </div>
        <div className="actions">
          {action}
          <Button disabled={refreshDisabled} onClick={onRefresh}>
            <RefreshCw size={14} />
            刷新
          </Button>
        </div>
      </header>
      <Messages of={{ error, notice }} />
    </>
  );
}
