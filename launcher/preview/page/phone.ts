/** The page of one running app: connects the phone's screen and keys to the app's worker. */
import type { Arguments } from '#runtime/protocol.ts';
import type { AppKind, AppName } from '../../apps.ts';
import type { View } from '../../screen/view.ts';
import { type AppMessage, isAnswered, type PageMessage, type PageMessages } from '../messages.ts';
import { Gestures } from './gestures.ts';
import { Painter } from './painter.ts';
import {
  accountChoice,
  copy,
  countAwaited,
  part,
  pickFiles,
  prompt,
  saveFile,
  showNotice,
  signIn,
  whileBusy,
  withdrawPrompt,
} from './shell.ts';
import { play, Videos } from './videos.ts';

/**
 * Mapped over the keys of PageMessages, so a message type added there does not compile until
 * screenHandlers handles it.
 */
type Handlers = { [Type in keyof PageMessages]: (data: PageMessages[Type]) => unknown };

/** An app may name a node just before it sends the tree that holds it. */
const TREE_WAIT_MS = 60;

/** Stands in for the platform's page of the exchange's accounts and rights. */
const RIGHTS_NOTE =
  '账户与交易权限由 IXU 平台管理，本启动器没有这个页面。\n\n本机的交易客户端固定使用演示资金账户；管理后台和团队长工作台凭各自的访问密钥进入。';

const frame = part<HTMLIFrameElement>('iframe');
const { app, kind } = part('.stage').dataset;
let session = '';
let markConnected = () => {};
/**
 * Stays pending until the connected message arrives, which holds back whatever is sent before
 * that.
 */
let sending: Promise<unknown> = new Promise<void>((resolve) => (markConnected = resolve));
/**
 * Counts messages that are queued or in flight; the videos are given a test of it.
 */
let unsent = 0;

/** One request at a time, or input could overtake input; and none before there is an app to address. */
function send(message: AppMessage): void {
  // Written out at once, so a message that waits in the queue keeps the state it had when it was
  // sent.
  const body = JSON.stringify(message);
  // Taken back by the answered handler. The count starts at 1 for the app's start, so one tap
  // makes it 2, and two answers bring it to 0.
  if (isAnswered(message)) countAwaited(1);
  unsent++;
  // The catch keeps the chain going: after a rejected fetch, every later message would otherwise
  // be skipped.
  sending = sending
    .then(() => fetch(`/sessions/${session}`, { method: 'POST', body }))
    .catch(() => {})
    .then(() => unsent--);
}

const setForeground = (active: boolean) => send({ type: 'call', name: '__foreground', args: [active] });

/** The phone stays busy until the next page has replaced it. */
function leaveFor(address: string): void {
  countAwaited(1);
  location.assign(address);
}

/**
 * The hash travels as a query parameter, with its own & and = escaped. The next page copies its
 * whole query into the address of its stream.
 */
const openApp = (name: AppName, hash: string) => leaveFor(`/phone/${name}?${new URLSearchParams({ hash })}`);

async function chooseAccount(returnTo: string): Promise<void> {
  // Options with an empty value stand for no account and are dropped. Without an account choice on
  // the page, only the cancel button remains.
  const people = [...(accountChoice?.options ?? [])].filter(({ value }) => value);
  const choices = people.map(({ label, value }): [string, string] => [label, value]);
  const userId = await prompt('登录统一账户', [...choices, ['取消', '']]);
  if (!userId) return;
  // Awaited so that the restart is not sent before the sign-in request has finished. Setting the
  // choice from script fires no change event, so the listener in bindKeys adds no second restart.
  await signIn(userId);
  send({ type: 'restart', path: returnTo });
}

async function openOutside(address: string): Promise<void> {
  const choices: [string, boolean][] = [['关闭', false]];
  // Other schemes, such as mailto:, are only shown, with nothing but the button to close.
  if (/^https?:/.test(address)) choices.push(['在浏览器中打开', true]);
  if (await prompt(`这个地址不在小程序里：\n${address}`, choices)) window.open(address, '_blank', 'noopener');
}

function screenHandlers(screen: Document): Handlers {
  const videos = new Videos(send, () => unsent > 0);
  // The painter and the gestures need each other. The callback reads gestures only during a paint,
  // when both constants have been set.
  const painter: Painter = new Painter(screen, {
    resourceUrl: (address) => `/sessions/${session}/resource?${new URLSearchParams({ address })}`,
    isBeingEdited: (field) => gestures.isBeingEdited(field),
    onVideo: (video, record) => videos.sync(video, record),
  });
  const gestures = new Gestures(kind as AppKind, painter, send);

  // Looks for the element only after the wait, so that a tree arriving in the meantime counts. If
  // there is still none, the request is dropped silently.
  function whenDrawn(find: () => Element | null | undefined, act: (element: HTMLElement) => void): void {
    void whileBusy(new Promise((resolve) => window.setTimeout(resolve, TREE_WAIT_MS))).then(() => {
      const element = find();
      if (element) act(element as HTMLElement);
    });
  }

  const withNode = (id: number, act: (element: HTMLElement) => void) => whenDrawn(() => painter.elementOf(id), act);

  // Without an id the whole page scrolls, and at once; a node waits for its tree. For a node, y =
  // 120 scrolls to 120, while y = 0 is falsy and goes to the bottom.
  function scroll({ id, y }: Arguments<'scroll'>): void {
    if (id === undefined) screen.defaultView?.scrollTo(0, y ?? 0);
    else if (y === undefined) withNode(id, (element) => element.scrollIntoView({ block: 'nearest' }));
    // A list is scrolled to its own height, which the app knows only from reports that the preview does not make.
    else withNode(id, (element) => element.scrollTo(0, y || element.scrollHeight));
  }

  function show(view: View): void {
    // The video client leaves it to the host to begin a new page at its top.
    if (kind === 'video' && view.location !== painter.view?.location) scroll({ y: 0 });
    // Has to follow the comparison, since paint stores the new view as painter.view and the two
    // locations would then be equal.
    painter.paint(view);
  }

  function open(destination: PageMessages['open']): void {
    if (destination.to === 'launcher') leaveFor('/');
    else if (destination.to === 'app') openApp(destination.name, destination.hash);
    else if (destination.to === 'rights') void prompt(RIGHTS_NOTE, [['关闭', null]]);
    else if (destination.to === 'sign-in') void chooseAccount(destination.returnTo);
    else if (destination.to === 'outside') void openOutside(destination.address);
    else
      whenDrawn(
        () => screen.getElementById(destination.fragment),
        (element) => element.scrollIntoView(),
      );
  }

  return {
    connected(data) {
      // Queued posts build their address when their turn comes, after this handler has returned,
      // so they already use this session. A later connected message only changes the session.
      session = data.session;
      markConnected();
    },
    reset() {
      painter.clear();
      // Hiding a prompt leaves its promise pending, so a confirm from before the reset sends no
      // answer.
      withdrawPrompt();
    },
    view: show,
    handled: ({ sequence }) => gestures.acknowledge(sequence),
    answered: () => countAwaited(-1),
    focus: ({ id }) => withNode(id, (element) => element.focus()),
    scroll,
    open,
    video: ({ id, action }) =>
      withNode(id, (element) =>
        action === 'play' ? play(element as HTMLVideoElement) : (element as HTMLVideoElement).pause(),
      ),
    notice: ({ text }) => showNotice(text),
    clipboard: ({ text }) => copy(text),
    download: saveFile,
    // If the user picks nothing, the promise stays pending and no files message is sent.
    pick: async (request) => send({ type: 'files', id: request.id, files: await pickFiles(request) }),
    error: ({ message }) => part('#log').append(`${message}\n`),
    async confirm({ text }) {
      send({
        type: 'confirmed',
        answer: await prompt(text, [
          ['取消', false],
          ['确定', true],
        ]),
      });
    },
    async share({ title, text, url }) {
      // Absent parts are dropped: a title "A" and a url "u" are shown on two lines, but only "u"
      // is copied. Without a url, the whole text is.
      const shared = [title, text, url].filter(Boolean).join('\n');
      if (
        await prompt(shared, [
          ['关闭', false],
          ['复制', true],
        ])
      )
        copy(url ?? shared);
    },
    async accountChanged() {
      await prompt('账户已变更，请重新打开小程序。', [['重新打开', null]]);
      send({ type: 'restart' });
    },
  };
}

function bindKeys(): void {
  // A key that the page lacks is skipped, whereas part would throw.
  const onPress = (selector: string, press: (key: Element) => void) => {
    const key = document.querySelector(selector);
    key?.addEventListener('click', () => press(key));
  };
  onPress('#back', () => send({ type: 'back' }));
  onPress('#restart', () => send({ type: 'restart' }));
  onPress('#identity', () => send({ type: 'call', name: '__identity', args: [] }));
  onPress('#rotate', () => part('.phone').classList.toggle('landscape'));
  onPress('#background', (key) => {
    // Toggle returns whether the class is now set: the first press gives true, so the key shows as
    // pressed and the app is told that its foreground is false.
    const away = part('.phone').classList.toggle('away');
    key.ariaPressed = String(away);
    setForeground(!away);
  });

  // Not every app notices by itself that somebody else has signed in.
  accountChoice?.addEventListener('change', async () => {
    await signIn(accountChoice?.value ?? '');
    send({ type: 'restart' });
  });
  part('#link').addEventListener('submit', (event) => {
    event.preventDefault();
    send({ type: 'open', address: part<HTMLInputElement>('#link input').value.trim() });
  });
  frame.contentWindow?.addEventListener('resize', () =>
    send({ type: 'call', name: '__viewport', args: [frame.clientWidth, frame.clientHeight] }),
  );
}

// The load event also waits for the frame, so contentDocument is the document that stays and can
// be drawn into.
window.addEventListener('load', () => {
  const handlers = screenHandlers(frame.contentDocument as Document);
  const config = new URLSearchParams(location.search);
  // Added to the page's own query, replacing any width or height in it, so the app starts with the
  // real size of its screen.
  config.set('width', String(frame.clientWidth));
  config.set('height', String(frame.clientHeight));
  const stream = new EventSource(`/run/${app}?${config}`);
  stream.onmessage = (event) => {
    const { type, data }: PageMessage = JSON.parse(event.data);
    (handlers[type] as (data: PageMessage['data']) => void)(data);
  };
  stream.onerror = () => {
    // An EventSource would reconnect by itself; closing it leaves that to the user, whose one
    // choice reloads the page.
    stream.close();
    void prompt('与启动器的连接已断开。', [['重新连接', null]]).then(() => location.reload());
  };
  // Keys work before the app is connected, as send queues what they set off.
  bindKeys();
});
