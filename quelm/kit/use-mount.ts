import { useEffect, useEffectEvent } from 'react';

/** Runs `start` once, when the page mounts. `isMounted` tells a late answer whether the page is still there. */
export function useMount(start: (isMounted: () => boolean) => unknown): void {
  const onMount = useEffectEvent(start);
  useEffect(() => {
    let mounted = true;
    onMount(() => mounted);
    return () => {
      mounted = false;
    };
  }, []);
}
