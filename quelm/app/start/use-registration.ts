/*
 * Holds the state behind the minimal account registration: the loaded profile, the two consents
 * and the shared action messages. The profile is loaded on mount, which settles the status;
 * completing the registration then posts the consents and replaces the profile with the reply.
 */
import { useState } from 'react';
import { useActions } from '../../kit/use-actions.ts';
import { useMount } from '../../kit/use-mount.ts';
import { type ConsumerProfileState, loadConsumerProfile } from '../../lib/consumer-profile.ts';
import { failureText, post, requestData } from '../../lib/service.ts';

interface Consents {
  acceptTerms: boolean;
  acceptPrivacy: boolean;
}

export type Registration = ReturnType<typeof useRegistration>;

export function useRegistration() {
  const actions = useActions();
  const [status, setStatus] = useState<'loading' | 'signed-out' | 'error' | 'ready'>('loading');
  const [account, setAccount] = useState<ConsumerProfileState | null>(null);
  const [consents, setConsents] = useState<Consents>({ acceptTerms: false, acceptPrivacy: false });

  useMount(async () => {
    try {
      const loaded = await loadConsumerProfile();
      setAccount(loaded);
      // A null profile means nobody is signed in, which is kept apart from a failed load.
      setStatus(loaded ? 'ready' : 'signed-out');
    } catch (failure) {
      actions.setError(failureText(failure));
      setStatus('error');
    }
  });

  const consented = consents.acceptTerms && consents.acceptPrivacy;

  async function completeRegistration(): Promise<void> {
    // Nothing is sent before a profile has loaded and both boxes are ticked, so both posted
    // consents are true.
    if (!account || !consented) return;
    await actions.run('registering', async () => {
      // The versions that the service asks for now, which may be newer than the legal pages of this build.
      const { termsVersion, privacyVersion } = account.registration;
      const request = post('consumer-profile', { ...consents, termsVersion, privacyVersion });
      setAccount(await requestData<ConsumerProfileState>(request, '账户初始化失败'));
      // Reached after the reply has arrived, as a failed request throws at the await above.
      actions.setNotice('最小账户已建立。现在可以保存任务或建立选择凭证。');
    });
  }

  return { status, account, consents, consented, actions, setConsents, completeRegistration };
}
