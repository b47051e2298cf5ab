import type { ComponentProps, ReactNode } from 'react';
import { entryOf } from '../../domain/tables.ts';
import { Button, Select } from '../../kit/controls.tsx';
import { Chip, type Tone } from '../../kit/layout.tsx';
import type { Runner } from './workspace.ts';

/** A select that starts without a choice. */
export function Choice(props: Omit<ComponentProps<typeof Select<string>>, 'placeholder'>) {
  return <Select placeholder="请选择" {...props} />;
}

interface TaskButtonProps {
  runner: Runner;
  task: () => Promise<unknown>;
  success: string;
  /** The button is disabled until each of these is filled in or true. */
  needs?: unknown[];
  tone?: 'primary' | 'secondary' | 'danger';
  children: ReactNode;
}

export function TaskButton({ runner, task, success, needs = [], tone = 'primary', children }: TaskButtonProps) {
  return (
    <Button tone={tone} disabled={runner.busy || !needs.every(Boolean)} onClick={() => runner.perform(task, success)}>
      {children}
    </Button>
  );
}

const statusTones: Record<string, Tone> = {
  ACTIVE: 'live',
  PROTECTED: 'live',
  APPROVED: 'ready',
  QUOTED: 'ready',
  SUBMITTED: 'warning',
  RISK_REVIEW: 'danger',
};

/** A record's status, as the server's code. */
export function StatusCode({ status }: { status: string }) {
  return <Chip tone={entryOf(statusTones, status)}>{status}</Chip>;
}
