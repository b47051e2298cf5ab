/*
 * Guides a visitor through the three steps of setting up an account: sign in, give consent, done.
 * useRegistration owns the status, the account, the consents and the request; the components here
 * only choose a view from them and pass checkbox changes and clicks back. StateSection handles the
 * loading, signed-out and error statuses first, and afterwards the account decides: with a profile
 * registration is complete, without one the consent form appears. The header's step number and
 * tick are derived from the same account, so they move along with the view.
 */
import { Note, SectionHeading } from '../../kit/blocks.tsx';
import { PRODUCT_MARK } from '../../kit/chrome.tsx';
import { classes } from '../../kit/classes.ts';
import { Button, ButtonLink } from '../../kit/controls.tsx';
import { PersonRow } from '../../kit/person-row.tsx';
import { avatarInitial, type Person } from '../../lib/consumer-profile.ts';
import { type Registration, useRegistration } from './use-registration.ts';

/**
 * Shared by the button and link variants through spreading; as const keeps tone a literal type
 * instead of a general string.
 */
const PRIMARY_ACTION = { tone: 'primary', className: 'identity-primary-action' } as const;

/**
 * Each flag names a field of the registration's consents. as const preserves the flags as
 * literals, so consents[flag] is checked by the compiler and a misspelt flag would not compile.
 */
const consentChoices = [
  {
    flag: 'acceptTerms',
    id: 'accept-pamu-terms',
    label: '同意服务边界',
    title: '服务边界说明',
    href: '/quelm/legal/terms',
    text: 'PAMU负责理解、筛选、证据和安全交接，不负责发卡，也不托管资金。',
  },
  {
    flag: 'acceptPrivacy',
    id: 'accept-pamu-privacy',
    label: '同意最小隐私规则',
    title: '最小隐私说明',
    href: '/quelm/legal/privacy',
    text: '只有在你主动要求时，才会保存结构化任务或选择凭证。',
  },
] as const;

/**
 * The button waits for the hook's consented and is blocked while any action runs, so a second
 * click cannot start another registration from here. Each checkbox writes a copy of the consents
 * with one flag replaced, which leaves the other choice untouched.
 */
function ConsentSection({ registration, identity }: { registration: Registration; identity: Person }) {
  const { consents, consented, setConsents, completeRegistration } = registration;
  const busy = Boolean(registration.actions.busy);
  return (
    <section className="identity-consent stack">
      <span className="eyebrow">STEP 02 · 最小边界</span>
      <PersonRow className="identity-person" initial={avatarInitial(identity)} person={identity} badge="已验证" />
      <h2>只建立账户边界。</h2>
      <p>账户只保存稳定用户编号、邮箱和同意记录；不保存密码、KYC、卡号、钱包余额、助记词或原始消费描述。</p>
      {consentChoices.map(({ flag, id, label, title, href, text }) => (
        <div key={id} className="identity-choice well note">
          <input
            id={id}
            type="checkbox"
            aria-label={label}
            checked={consents[flag]}
            onChange={(event) => setConsents({ ...consents, [flag]: event.target.checked })}
          />
          <div>
            <strong>
              同意
              <a href={href} target="_blank" rel="noreferrer">
                {title}
              </a>
            </strong>
            <small>{text}</small>
          </div>
        </div>
      ))}
      <Button {...PRIMARY_ACTION} mark="→" disabled={busy || !consented} onClick={completeRegistration}>
        {busy ? '正在建立…' : '建立我的PAMU账户'}
      </Button>
    </section>
  );
}

/**
 * Takes two people: the avatar's initial comes from the signed-in identity, while the row's
 * details come from the stored profile.
 */
function CompleteSection({ identity, profile }: { identity: Person; profile: Person }) {
  return (
    <section className="identity-complete stack">
      <span className="eyebrow">STEP 03 · 已完成</span>
      <PersonRow className="identity-person" initial={avatarInitial(identity)} person={profile} badge="已启用" />
      <h2>账户已经可以使用。</h2>
      <p>以后不需要再次注册；消费描述仍然不会被自动保存。</p>
      <ButtonLink {...PRIMARY_ACTION} mark="→" href="/quelm/me">
        进入我的 PAMU
      </ButtonLink>
    </section>
  );
}

/**
 * The status checks come before any use of the account, which may be absent in those states. Each
 * branch returns, so exactly one view is drawn.
 */
function StateSection({ registration }: { registration: Registration }) {
  const { status, account, actions } = registration;
  if (status === 'loading') {
    return (
      <section className="identity-loading">
        <SectionHeading eyebrow="正在确认" title="识别可信身份…" text="不会向你索取密码、KYC文件或钱包资料。" />
      </section>
    );
  }
  // Signing in leaves this page through a plain link. return_to carries the path to come back to,
  // with its slash percent-encoded as %2F because it is a query value.
  if (status === 'signed-out') {
    return (
      <section className="stack">
        <SectionHeading
          eyebrow="STEP 01 · 身份"
          title="先确认你是谁。"
          text="使用部署方配置的可信身份继续，PAMU不会建立新的密码体系。"
        />
        <ButtonLink {...PRIMARY_ACTION} mark="→" href="/quelm/auth/sign-in?return_to=%2Fstart">
          验证身份并继续
        </ButtonLink>
      </section>
    );
  }
  // Puts the error text into the heading, so the general message line in IdentityPass leaves this
  // status out. Retrying reloads the whole page, which starts the hook afresh.
  if (status === 'error') {
    return (
      <section className="stack">
        <SectionHeading eyebrow="暂时不可用" title="身份状态没有加载。" text={actions.error} />
        <Button {...PRIMARY_ACTION} mark="↻" onClick={() => location.reload()}>
          重新检查
        </Button>
      </section>
    );
  }
  // Narrows the type for the two views below, both of which require an identity.
  if (!account?.identity) return null;
  return account.profile ? (
    <CompleteSection identity={account.identity} profile={account.profile} />
  ) : (
    <ConsentSection registration={registration} identity={account.identity} />
  );
}

/**
 * The profile is tested first, so a finished registration reads 03 whatever the status. Otherwise
 * 'ready' means 02, and loading, signed-out and error all read 01.
 */
function stepOf({ status, account }: Registration): string {
  if (account?.profile) return '03';
  return status === 'ready' ? '02' : '01';
}

/**
 * The message line appears only in the 'ready' status and holds one text at a time: if an error
 * and a notice are both set, the error wins and also decides the styling. The card's complete look
 * depends on the profile alone, as the step number 03 does.
 */
export function IdentityPass() {
  const registration = useRegistration();
  const { error, notice } = registration.actions;
  const registered = Boolean(registration.account?.profile);
  return (
    <aside className={classes('consumer-identity-pass', registered && 'complete', 'card')}>
      <header className="record-header">
        <span className="brand-mark">{registered ? '✓' : PRODUCT_MARK}</span>
        <div>
          <small>PAMU IDENTITY PASS</small>
          <strong>{registered ? '账户可以使用' : '最小账户初始化'}</strong>
        </div>
        <span className="chip plain">{`${stepOf(registration)} / 03`}</span>
      </header>
      <StateSection registration={registration} />
      {registration.status === 'ready' && (error || notice) && (
        <p className={classes('identity-pass-message', error ? 'error-line' : 'notice-line')} role="status">
          {error || notice}
        </p>
      )}
      <footer>
        <Note mark="i">注册与开卡是两件事。KYC、发卡和Apple Pay等钱包绑定，只在卡商处才开始。</Note>
      </footer>
    </aside>
  );
}
