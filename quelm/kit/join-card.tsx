/*
 * Runs the invitation page for any kind of invitation: it reads the token from the address,
 * previews the invitation, and accepts it on a click. useInvitation owns the requests and a single
 * state value, and JoinPanel turns each state into a Panel. What differs between kinds, both the
 * path and the wording, comes in through InvitationKind, so the flow itself is generic over the
 * preview and acceptance types.
 */
import { type ReactNode, useState } from 'react';
import { queryParameter } from '../lib/navigation.ts';
import { failureText, get, post, requestData } from '../lib/service.ts';
import { type Fact, Facts, type Title, TitleLines } from './blocks.tsx';
import type { NavLink } from './chrome.tsx';
import { Button, ButtonLink } from './controls.tsx';
import { useMount } from './use-mount.ts';

/**
 * The least a preview must contain, because the panel shows both addresses whatever the kind.
 */
interface InvitationPreview {
  invitation: { email: string };
  user: { email: string };
}

/** What tells one kind of invitation from another. */
export interface InvitationKind<Preview, Acceptance> {
  /** The operation that previews the invitation when it is read, and accepts it when it is posted to. */
  path: string;
  kicker: string;
  loading: { title: string; text: string };
  /** The way out of an invitation that cannot be used. */
  back: NavLink;
  /**
   * Called on each render while the invitation is ready or being accepted, so it should only
   * derive texts from the preview.
   */
  ready(preview: Preview): { team: string; facts: Fact[]; button: string; note: string };
  accepted(acceptance: Acceptance): { title: string; text: string; link: NavLink };
}

/**
 * Each status carries just the data its panel needs. The preview stays through 'accepting', which
 * keeps the same panel on screen, with its button disabled, while the request runs.
 */
type JoinState<Preview, Acceptance> =
  | { status: 'loading' }
  | { status: 'ready' | 'accepting'; preview: Preview }
  | { status: 'accepted'; acceptance: Acceptance }
  | { status: 'error'; message: string };

function useInvitation<Preview, Acceptance>(path: string) {
  // Read once on the first render and then kept, so the preview and the acceptance send the same
  // token even if the address changes in between.
  const [token] = useState(() => queryParameter('token'));
  const [state, setState] = useState<JoinState<Preview, Acceptance>>({ status: 'loading' });
  // Shared by both requests. No transition leads out of 'error', so after a failed acceptance the
  // user gets the message and the kind's back link, not the button again.
  const fail = (failure: unknown) => setState({ status: 'error', message: failureText(failure) });

  useMount(() =>
    requestData<Preview>(get(path, { token }), '邀请读取失败').then(
      (preview) => setState({ status: 'ready', preview }),
      fail,
    ),
  );

  // Takes the preview as an argument because it exists in two of the states only; the caller has
  // already narrowed to those.
  function accept(preview: Preview): void {
    // Set before the request goes out, so that the next render disables the button against a
    // second click.
    setState({ status: 'accepting', preview });
    requestData<Acceptance>(post(path, { token }), '邀请接受失败').then(
      (acceptance) => setState({ status: 'accepted', acceptance }),
      fail,
    );
  }

  return { state, accept };
}

interface PanelProps {
  name: string;
  mark: string;
  title: Title;
  text: ReactNode;
  link?: NavLink;
  children?: ReactNode;
}

/**
 * The name becomes part of a class, as in 'join-ready', so it has to be a valid class fragment.
 * The link is drawn after the children.
 */
function Panel({ name, mark, title, text, link, children }: PanelProps) {
  return (
    <div className={`join-${name} stack`}>
      <i className="mark">{mark}</i>
      <h1>
        <TitleLines title={title} emphasised />
      </h1>
      <p>{text}</p>
      {children}
      {link && (
        <ButtonLink tone="primary" href={link[1]}>
          {link[0]}
        </ButtonLink>
      )}
    </div>
  );
}

/** Both addresses side by side, so that a mismatch can be seen before accepting. */
function Addressees({ invitation, user }: InvitationPreview) {
  return (
    <>
      {'邀请发给 '}
      <b>{invitation.email}</b>
      {'，当前登录身份是 '}
      <b>{user.email}</b>。
    </>
  );
}

interface JoinCardProps<Preview, Acceptance> {
  kind: InvitationKind<Preview, Acceptance>;
}

function JoinPanel<Preview extends InvitationPreview, Acceptance>({ kind }: JoinCardProps<Preview, Acceptance>) {
  const { state, accept } = useInvitation<Preview, Acceptance>(kind.path);
  // The spread supplies title and text; in the accepted case below it brings the link as well.
  if (state.status === 'loading') return <Panel name="loading" mark="" {...kind.loading} />;
  if (state.status === 'accepted') return <Panel name="accepted" mark="✓" {...kind.accepted(state.acceptance)} />;
  if (state.status === 'error') {
    return <Panel name="error" mark="!" title="这份邀请无法使用。" text={state.message} link={kind.back} />;
  }

  // The returns above leave 'ready' and 'accepting', the two states with a preview.
  const { preview } = state;
  const { team, facts, button, note } = kind.ready(preview);
  const accepting = state.status === 'accepting';
  const addressees = <Addressees invitation={preview.invitation} user={preview.user} />;
  return (
    <Panel name="ready" mark="→" title={['加入', `${team}。`]} text={addressees}>
      <Facts className="lines" items={facts} />
      <Button tone="primary" disabled={accepting} onClick={() => accept(preview)}>
        {accepting ? '正在加入…' : button}
      </Button>
      <small>{note}</small>
    </Panel>
  );
}

/** Previews and accepts the invitation whose token the page was opened with. */
export function JoinCard<Preview extends InvitationPreview, Acceptance>({ kind }: JoinCardProps<Preview, Acceptance>) {
  return (
    <section className="join-card card">
      <span className="eyebrow">{kind.kicker}</span>
      <JoinPanel kind={kind} />
    </section>
  );
}
