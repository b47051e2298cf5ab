/*
 * Mounts the loading video first and adds the interface under it once the workspace stops loading,
 * without its visible class until the video screen reports a reveal. The workspace hook supplies
 * the account state that picks sign-in or shell, and navigation supplies the open project. The
 * assistant waits for the video's end, and its key joins user, tenant and project, so a change of
 * any one remounts it with fresh state.
 */
import { useState } from 'react';
import { MlmAssistant } from '../assistant/mlm-assistant.tsx';
import { AppShell } from './app-shell.tsx';
import { LoadingScreen } from './loading-screen.tsx';
import { LoginScreen } from './login-screen.tsx';
import { useNavigation } from './use-navigation.ts';
import { useWorkspace } from './use-workspace.ts';

/** The root screen: the entry video over the start-up, then the sign-in screen or the shell, and the assistant. */
export function App() {
  const workspace = useWorkspace();
  const navigation = useNavigation(workspace.setProjects);
  // Reveal precedes completion: the interface gains its visible class while the loading screen is
  // still mounted and leaving.
  const [revealed, setRevealed] = useState(false);
  const [videoComplete, setVideoComplete] = useState(false);
  const { loading, signIn, runtimeConfig, tenant, activeUserId } = workspace;
  const { project } = navigation;

  return (
    <>
      {!videoComplete && (
        <LoadingScreen ready={!loading} onReveal={() => setRevealed(true)} onComplete={() => setVideoComplete(true)} />
      )}
      {!loading && (
        <div className={revealed ? 'entry-interface is-visible' : 'entry-interface'}>
          {signIn.required && runtimeConfig ? (
            <LoginScreen config={runtimeConfig} error={signIn.error} />
          ) : (
            <AppShell workspace={workspace} navigation={navigation} />
          )}
        </div>
      )}
      {videoComplete && !signIn.required && tenant && activeUserId !== '' && (
        <MlmAssistant
          key={`${activeUserId}:${tenant.id}:${project?.id ?? 'all'}`}
          tenantId={tenant.id}
          project={project}
        />
      )}
    </>
  );
}
