import { useEffect, useRef } from 'react';

/** Runs `reset` on mount and whenever one of the listed ids changes, whatever else it reads. */
export function useReset(inputs: readonly (string | number | boolean | undefined)[], reset: () => void): void {
  const latest = useRef(reset);
  latest.current = reset;
  const subject = JSON.stringify(inputs);
  useEffect(() => void latest.current(), [subject]);
}
