/*
 * Assembles the personal page from one shared page state. The hook's result is created once at the
 * top and handed down, so the sections read the same account and compete for the same busy marker
 * and message line. A ready account opens the private space with its holdings; any other state
 * gets a panel that explains it and may offer a next step.
 */
import { Hero, Metrics, Note } from '../../kit/blocks.tsx';
import { ConsumerNav } from '../../kit/chrome.tsx';
import { classes } from '../../kit/classes.ts';
import { PersonRow } from '../../kit/person-row.tsx';
import { isActive } from '../../lib/consumer-intent.ts';
import { avatarInitial, type ConsumerProfile } from '../../lib/consumer-profile.ts';
import { receiptState } from '../../lib/receipts.ts';
import type { Holdings } from './account.ts';
import { AccountStatePanel } from './account-state.tsx';
import { Briefing } from './briefing.tsx';
import { DataBoundary, DataControl } from './data-control.tsx';
import { Missions } from './missions.tsx';
import { ReceiptHistory } from './receipt-history.tsx';
import { type MeState, useMePage } from './use-me-page.ts';
import { formatCheckTime, needsAttention } from './watch.ts';

/**
 * The two notes are fixed wording; only the person row and the registration time come from the
 * profile.
 */
function IdentityCard({ profile }: { profile: ConsumerProfile }) {
  return (
    <aside className="card inverse">
      <PersonRow initial={avatarInitial(profile)} caption="PAMU IDENTITY" person={profile} badge="已启用" />
      <div className="pair">
        <Note mark="◌" title="原始输入">
          从不保存
        </Note>
        <Note mark="◌" title="隐私模式">
          最小化
        </Note>
      </div>
      <small>{`注册于 ${formatCheckTime(profile.registeredAt)} · 密码和KYC不在PAMU`}</small>
    </aside>
  );
}

/**
 * The attention figure uses the same test as the briefing, so the two agree. The last figure is a
 * constant 0, not a measured count. The message line appears only when there is something to say,
 * and its style depends on whether an error is set.
 */
function PrivateSpace({ me, holdings }: { me: MeState; holdings: Holdings }) {
  const { profile, tasks, receipts, inventory } = holdings;
  // Worked out from the receipts on each render, so the figure follows when one is deleted or the
  // list is cleared.
  const continuable = receipts.filter((receipt) => receiptState(receipt).key === 'prepared');
  return (
    <>
      <Hero
        className="my-pamu-hero"
        eyebrow="PRIVATE CONSUMER SPACE"
        title={['只看正在', '影响你的事。']}
        text="这里不是账单，也不是钱包。只有你选择记住的条件，和你亲自确认过的产品凭证。"
      >
        <IdentityCard profile={profile} />
      </Hero>
      <Metrics
        className="my-pamu-metrics"
        items={[
          ['进行中任务', tasks.filter(isActive).length, '最长保留30天'],
          ['AI守望提醒', tasks.filter(needsAttention).length, '只报告有意义的变化'],
          ['可继续凭证', continuable.length, '15分钟内有效'],
          ['原始消费描述', 0, '默认永不入库'],
        ]}
      />
      <Briefing me={me} tasks={tasks} />
      {me.message && (
        <p className={classes('my-pamu-message', me.actions.error ? 'error-line' : 'notice-line')} role="status">
          {me.message}
        </p>
      )}
      <Missions me={me} tasks={tasks} />
      <ReceiptHistory me={me} receipts={receipts} />
      <DataBoundary />
      <DataControl me={me} inventory={inventory} />
    </>
  );
}

export function MePage() {
  // Call the hook only here. A second call in a section would create separate state, and its
  // actions would not change what the others show.
  const me = useMePage();
  // Testing account.state narrows the union, so the private space receives full holdings and the
  // panel receives a waiting state.
  const { account } = me;
  return (
    <main className="my-pamu">
      <ConsumerNav caption="MY PAMU" link={['使用流程', '/quelm/start']} />
      {account.state === 'ready' ? (
        <PrivateSpace me={me} holdings={account} />
      ) : (
        <AccountStatePanel state={account.state} message={me.message} onRetry={me.loadMePage} />
      )}
    </main>
  );
}
