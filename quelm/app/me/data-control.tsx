/*
 * Shows what is and is not kept, and gives the consumer the controls to download or delete it. The
 * inventory supplies the figures and decides whether a list can be cleared, while the page's busy
 * marker locks the button whose deletion is running. Closing the account takes a further step: a
 * panel opens, the exact phrase is typed, and only then is the deletion action called. The typed
 * text lives in the outer component, so opening and closing that panel is a matter of setting it.
 */
import { type ReactNode, useState } from 'react';
import { Chips, Note, SectionHeading } from '../../kit/blocks.tsx';
import { classes } from '../../kit/classes.ts';
import { Button, ButtonLink } from '../../kit/controls.tsx';
import { TextField } from '../../kit/fields.tsx';
import type { DataInventory } from '../../lib/consumer-profile.ts';
import {
  type Clearing,
  clearConsumerData,
  clearingMarker,
  DELETING_ACCOUNT,
  deleteConsumerAccount,
} from './data-actions.ts';
import type { MeState } from './use-me-page.ts';

/**
 * Serves as label, placeholder and the value compared, so the phrase shown cannot drift from the
 * one required.
 */
const DELETION_PHRASE = '删除我的PAMU';

const boundaries = [
  ['✓', 'PAMU可以保存', '你的账户边界、明确保存的结构化任务、以及你亲自建立的选择凭证。'],
  ['×', 'PAMU不会保存', '新密码、KYC文件、卡号、钱包余额、助记词与原始消费描述。'],
  ['↗', '只在卡商处发生', '身份审核、发卡、充值、资金托管以及Apple Pay等支付钱包激活。'],
] as const;

/**
 * The second item is a key of DataInventory. The const assertion keeps it a literal, so the
 * inventory can be indexed with it and a misspelt key fails to compile.
 */
const neverStored = [
  ['原始描述', 'rawInputs'],
  ['密码', 'passwords'],
  ['KYC文件', 'kycFiles'],
  ['卡号', 'cardNumbers'],
  ['钱包余额', 'walletBalances'],
] as const;

/**
 * Takes no props: this is fixed wording and does not change with the account.
 */
export function DataBoundary() {
  return (
    <section className="my-pamu-privacy card">
      <SectionHeading eyebrow="YOUR DATA BOUNDARY" title={['你看得见的，', '就是PAMU记得的。']} />
      <div className="columns">
        {boundaries.map(([mark, title, text]) => (
          <Note key={title} mark={mark} title={title}>
            {text}
          </Note>
        ))}
      </div>
    </section>
  );
}

interface ControlProps {
  number: string;
  count: number;
  title: string;
  text: string;
  className?: string;
  children: ReactNode;
}

/**
 * Lays out one card and leaves its action to the children, because two cards clear a list at once
 * while the account card only opens a confirmation.
 */
function Control({ number, count, title, text, className, children }: ControlProps) {
  return (
    <article className={classes(className, 'card')}>
      <header className="spread">
        <span className="eyebrow">{number}</span>
        <strong className="figure">{count}</strong>
      </header>
      <div>
        <h3>{title}</h3>
        <p>{text}</p>
      </div>
      {children}
    </article>
  );
}

/**
 * The marker is derived from the kind in the same way as in the action, so clearing tasks does not
 * make the receipts button read as busy. An empty list disables the button, so no request is sent
 * for nothing.
 */
function ClearButton({ me, kind, count, label }: { me: MeState; kind: Clearing; count: number; label: string }) {
  const busy = me.actions.busy === clearingMarker(kind);
  return (
    <Button mark="×" disabled={busy || count === 0} onClick={() => clearConsumerData(me, kind)}>
      {busy ? '正在删除…' : label}
    </Button>
  );
}

interface Props {
  me: MeState;
  inventory: DataInventory;
}

/**
 * The typed text is controlled from outside, so this panel keeps nothing when it closes.
 */
interface ConfirmationProps extends Props {
  typed: string;
  onTyped(typed: string): void;
  /**
   * Closes the panel and drops the text. It does not stop a deletion that is already running.
   */
  onCancel(): void;
}

/**
 * Deletion needs an exact match: a trailing space or a missing character keeps the button
 * disabled. The counts in the heading come from the inventory, so they match the cards above.
 * After success the account is no longer ready, and the whole private space, this panel included,
 * leaves the page.
 */
function DeletionConfirmation({ me, inventory, typed, onTyped, onCancel }: ConfirmationProps) {
  const busy = me.actions.busy === DELETING_ACCOUNT;
  return (
    <div className="account-delete-confirmation card">
      <div className="note bad">
        <i className="mark">!</i>
        <div>
          <small>不可撤销</small>
          <h3>{`这会删除账户、${inventory.tasks}个任务和${inventory.receipts}份凭证。`}</h3>
          <p>不会影响卡商处的数据。以后仍可使用同一可信身份重新注册。</p>
        </div>
      </div>
      <TextField label={`输入“${DELETION_PHRASE}”确认`} placeholder={DELETION_PHRASE} value={typed} onValue={onTyped} />
      <div className="row">
        <Button onClick={onCancel}>取消</Button>
        <Button tone="danger" disabled={busy || typed !== DELETION_PHRASE} onClick={() => deleteConsumerAccount(me)}>
          {busy ? '正在永久删除…' : '确认注销并删除全部'}
        </Button>
      </div>
    </div>
  );
}

/**
 * An empty string means open with nothing typed yet. The panel must therefore be tested against
 * null, since a plain truth test would keep it closed when the button sets the empty string.
 */
export function DataControl({ me, inventory }: Props) {
  // Null while the deletion confirmation is closed.
  const [typed, setTyped] = useState<string | null>(null);
  // Account is a yes or no value, shown as 1 or 0 so that its card can use the same numeric count
  // as the others.
  const { tasks, receipts, account } = inventory;
  return (
    <section className="privacy-control-center stack">
      <SectionHeading
        eyebrow="DATA CONTROL"
        title={['不是承诺。', '是你现在就能按的按钮。']}
        text="数字来自当前身份的数据库精确计数。删除只影响PAMU，不会替你删除卡商处已经建立的账户或交易。"
      >
        <div>
          <ButtonLink className="data-copy-download" mark="↓" href="/quelm/api/v1/consumer-data/export">
            下载我的数据副本
          </ButtonLink>
          <small>点击时即时生成 · PAMU不保留导出文件</small>
        </div>
      </SectionHeading>
      <div className="columns">
        <Control number="01" count={tasks} title="消费任务" text="包括结构化条件、AI守望检查时间与当前最佳匹配快照。">
          <ClearButton me={me} kind="clear_tasks" count={tasks} label="清空全部任务" />
        </Control>
        <Control
          number="02"
          count={receipts}
          title="选择凭证"
          text="包括你确认的产品快照、公开证据与是否已经进入卡商。"
        >
          <ClearButton me={me} kind="clear_receipts" count={receipts} label="清空全部凭证" />
        </Control>
        <Control
          className="account-control"
          number="03"
          count={account ? 1 : 0}
          title="PAMU最小账户"
          text="只包含身份边界、显示名称、邮箱与同意记录；不包含密码或KYC。"
        >
          <Button mark="→" onClick={() => setTyped('')}>
            注销我的PAMU
          </Button>
        </Control>
      </div>
      {typed !== null && (
        <DeletionConfirmation
          me={me}
          inventory={inventory}
          typed={typed}
          onTyped={setTyped}
          onCancel={() => setTyped(null)}
        />
      )}
      <footer className="stack">
        <strong>精确保存清单</strong>
        <Chips items={neverStored.map(([label, count]) => `${label} ${inventory[count]}`)} />
      </footer>
    </section>
  );
}
