import { useEffect, useEffectEvent } from 'react';

/** Runs `start` once, when the page mounts. */
export function useMount(start: () => unknown): void {
  const onMount = useEffectEvent(start);
  useEffect(() => void onMount(), []);
}
