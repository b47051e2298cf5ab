/*
 * Lets a signed-in visitor send a one-time key that sets up the platform's first owner. The key
 * lives only in BootstrapForm's state: it goes from the password field into the token of one POST,
 * and is dropped before the page moves on to the platform overview. An answer of
 * AUTHENTICATION_REQUIRED also brings up a sign-in link beneath the error line.
 */
import { useState } from 'react';
import { Hero, SectionHeading } from '../../../kit/blocks.tsx';
import { ConsumerNav } from '../../../kit/chrome.tsx';
import { TextField } from '../../../kit/fields.tsx';
import { Form, SubmitButton } from '../../../kit/form.tsx';
import { ErrorLine } from '../../../kit/messages.tsx';
import { useActions } from '../../../kit/use-actions.ts';
import { navigate } from '../../../lib/navigation.ts';
import { ask, optionalDataOf, post } from '../../../lib/service.ts';
import { AppLink } from '../../../runtime/links.tsx';

/**
 * Shared by the field's minLength and the form's disabled test, so both ask for the same length:
 * 31 characters keep the form disabled, 32 open it.
 */
const SHORTEST_KEY = 32;
const SIGN_IN = '/auth/sign-in?return_to=%2Fplatform%2Fbootstrap';
const SAFEGUARDS = [
  '密钥不会写入浏览器存储',
  '已有平台成员时自动拒绝',
  '远程执行强制HTTPS',
  '完成后使用正式邀请管理团队',
];

function BootstrapForm() {
  const actions = useActions();
  const [key, setKey] = useState('');
  const [needsSignIn, setNeedsSignIn] = useState(false);
  const busy = actions.busy !== '';

  async function bootstrapPlatform(): Promise<void> {
    setNeedsSignIn(false);
    const answer = await ask({ ...post('platform/bootstrap'), token: key });
    // Set ahead of optionalDataOf, so that the link matches this answer whatever that call makes
    // of a failed one.
    setNeedsSignIn(!answer.ok && answer.error?.code === 'AUTHENTICATION_REQUIRED');
    optionalDataOf(answer, '平台初始化未完成');
    // An emptied key is shorter than SHORTEST_KEY, which also closes the form against a second
    // send.
    setKey('');
    navigate('/quelm/platform');
  }

  return (
    <Form
      className="card"
      disabled={busy || key.length < SHORTEST_KEY}
      onSend={() => actions.run('bootstrap', bootstrapPlatform)}
    >
      <SectionHeading
        eyebrow="SECURE BOOTSTRAP"
        title="建立首位负责人"
        text="当前登录身份将成为唯一的初始 Platform Owner。"
      />
      <TextField
        label="一次性初始化密钥"
        type="password"
        autoComplete="off"
        minLength={SHORTEST_KEY}
        placeholder="至少32位随机字符"
        value={key}
        onValue={setKey}
      />
      <SubmitButton>{busy ? '正在安全初始化…' : '确认身份并初始化 →'}</SubmitButton>
      <ErrorLine className="bootstrap-message" text={actions.error} />
      {needsSignIn && (
        <AppLink className="button" href={SIGN_IN}>
          先验证可信身份 →
        </AppLink>
      )}
      <small>平台完成初始化后，请由现有负责人从“平台团队”发送邀请，不要再使用本页面。</small>
    </Form>
  );
}

export function PlatformBootstrapPage() {
  return (
    <main className="platform-bootstrap-page">
      <ConsumerNav caption="ONE-TIME INITIALIZATION" home="/" link={['平台入口', '/platform']} />
      <Hero
        eyebrow="FIRST OWNER · FAIL CLOSED"
        title={['只建立一次。', '之后永远关闭。']}
        text="本页面只为全新生产数据库的首位平台负责人服务。请先通过可信身份网关登录，再输入部署管理员单独交付的一次性初始化密钥。"
        points={SAFEGUARDS}
      >
        <BootstrapForm />
      </Hero>
    </main>
  );
}
