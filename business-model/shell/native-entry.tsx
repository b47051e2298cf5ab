import { type ReactNode, useEffect, useState } from 'react';
import { defineCallbacks } from '#runtime/bridge.ts';
import { installComponentRenderer } from '#runtime/display/components/renderer.ts';
import { isMeant } from '../kit/double-taps.ts';
import { FaultBoundary } from '../kit/fault-boundary.tsx';
import { Identity } from './identity/identity.tsx';
import { presentTree } from './presentation.ts';

/** The workbench, or the identity page while the host has asked for it. Each starts afresh when it is shown. */
function NativeEntry({ children }: { children: ReactNode }) {
  const [showsIdentity, setShowsIdentity] = useState(false);

  useEffect(() => {
    defineCallbacks({ __identity: () => setShowsIdentity(true) });
    return () => void Reflect.deleteProperty(globalThis, '__identity');
  }, []);

  if (!showsIdentity) return children;
  const back = () => setShowsIdentity(false);
  return (
    <FaultBoundary subject="identity" onLeave={back} leaveLabel="返回 App">
      <Identity back={back} />
    </FaultBoundary>
  );
}

/** Makes `app` what the host's `__start` mounts. */
export function installWorkbench(app: ReactNode): void {
  installComponentRenderer({
    entry: <NativeEntry>{app}</NativeEntry>,
    present: presentTree,
    isMeant,
    launcherClass: 'mlm-assistant-launcher',
  });
}
