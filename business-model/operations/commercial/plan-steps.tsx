/*
 * Renders the offered steps as buttons that share one runner, so a running task disables them all;
 * no steps means no markup.
 */
import { TaskButton } from './controls.tsx';
import type { PlanStep } from './plan-model.ts';
import type { Runner } from './workspace.ts';

export function PlanSteps({ runner, steps }: { runner: Runner; steps: PlanStep[] }) {
  if (steps.length === 0) return null;
  return (
    <div className="actions">
      {steps.map(({ label, task, success }) => (
        <TaskButton key={label} runner={runner} task={task} success={success}>
          {label}
        </TaskButton>
      ))}
    </div>
  );
}
