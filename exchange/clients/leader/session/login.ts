import { TEAM_LEADER_KEY } from '../../../settings.ts';
import { byId, controlValue, setControlValue, setText } from '../../shared/elements.ts';
import { onClick, onSubmit } from '../../shared/events.ts';
import { messageOf } from '../../shared/toast.ts';
import { createTeamSession } from './session.ts';

/**
 * Trims the typed key and stops before any request when nothing is left. Only a refused key raises
 * an error here.
 */
async function signIn(): Promise<void> {
  const accessKey = controlValue('access-key').trim();
  setText('login-error', accessKey ? '' : '请输入团队长访问密钥');
  if (!accessKey) return;
  try {
    await createTeamSession(accessKey);
    // Reached even when the workspace then fails to load: `loadData` answers false instead of
    // throwing, and `dropSession` has by then handed its own message to the sign-in layer.
    setControlValue('access-key', '');
  } catch (error) {
    setText('login-error', messageOf(error));
  }
}

/**
 * The button names the next action, so it reads 隐藏 while the key is visible.
 */
function toggleKey(): void {
  const field = byId('access-key');
  const reveal = field.getAttribute('type') === 'password';
  field.setAttribute('type', reveal ? 'text' : 'password');
  setText('toggle-key', reveal ? '隐藏' : '显示');
}

function fillDevelopmentKey(): void {
  setControlValue('access-key', TEAM_LEADER_KEY);
  byId('access-key').focus();
}

export function bindLogin(): void {
  onSubmit('login-form', signIn);
  onClick('toggle-key', toggleKey);
  onClick('use-demo-key', fillDevelopmentKey);
}
