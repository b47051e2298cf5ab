/*
 * Shows how complete the passport is, offers the adapter check once an application is saved, and
 * renders that check's result. The completeness figure is worked out here from the passport on
 * each render and measures filled fields only. The score and the statuses of the adapter result
 * come from the run that the service returned, so the two percentages are unrelated.
 */
import type { CSSProperties } from 'react';
import { Note, SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { Button } from '../../../kit/controls.tsx';
import type { CapabilityPassport, ProviderApplication } from '../../../lib/applications.ts';
import type { AdapterRun, PassportDesk } from './use-passport.ts';

/** An item is done when it has an entry. */
function passportReadiness({ brand, contactEmail, market, advantage, wallets }: CapabilityPassport) {
  // The entry doubles as the text shown for the item. The advantage may be long, so a fixed word
  // stands in for it, and && leaves it empty when nothing was typed. No wallets join to '', which
  // counts as not done.
  return [
    { title: '产品身份', entry: brand },
    { title: '商务联系人', entry: contactEmail },
    { title: '市场优势', entry: market },
    { title: '核心卖点', entry: advantage && '已录入' },
    { title: '钱包能力', entry: wallets.join(' · '), waiting: '可稍后补充' },
  ];
}

/**
 * Takes the saved application as its own prop, already checked by the panel, so the click handler
 * need not deal with undefined.
 */
function SavedApplication({ desk, saved }: { desk: PassportDesk; saved: ProviderApplication }) {
  const { busy } = desk.actions;
  return (
    <div className="saved-application well">
      <Note mark="✓" className="done" title="申请已保存">
        {saved.applicationCode}
      </Note>
      <Button disabled={Boolean(busy)} onClick={() => desk.runAdapterCheck(saved)}>
        {busy === 'testing' ? '正在检查…' : '运行标准 Adapter 检查'}
      </Button>
      <small>这是接口合约准备度检查，不会发卡、扣款或连接真实资金。</small>
    </div>
  );
}

export function ReadinessPanel({ desk }: { desk: PassportDesk }) {
  const items = passportReadiness(desk.passport);
  // Any non-empty entry counts; lengths and the email format play no part.
  const done = items.filter(({ entry }) => entry).length;
  // Twenty points an item fits exactly five items: three filled give 60%. Adding or removing an
  // item means changing this factor and the /5 in the chip.
  const percent = `${done * 20}%`;
  return (
    <aside className="readiness-panel card">
      <header className="spread">
        <strong>资料准备度</strong>
        <span className="chip">{`${done}/5`}</span>
      </header>
      <div className="readiness-ring" style={{ '--readiness': percent } as CSSProperties}>
        <div>
          <strong>{percent}</strong>
          <small>READY</small>
        </div>
      </div>
      {items.map(({ title, entry, waiting = '等待填写' }, index) => (
        <Note key={title} mark={entry ? '✓' : String(index + 1)} className={classes(entry && 'done')} title={title}>
          {entry || waiting}
        </Note>
      ))}
      {desk.saved && <SavedApplication desk={desk} saved={desk.saved} />}
    </aside>
  );
}

/**
 * Any status other than the two named falls through to the warning, so an unfamiliar value from
 * the service appears as needing work and not as passed.
 */
function verdictOf(status: string) {
  if (status === 'passed') return { mark: '✓', word: '已具备', tone: 'good' };
  if (status === 'not_required') return { mark: '—', word: '本阶段无需', tone: 'plain' };
  return { mark: '!', word: '需要补充', tone: 'warn' };
}

export function AdapterResult({ run }: { run: AdapterRun }) {
  // Readiness follows the run's own status, not its score, so no threshold is applied here.
  const ready = run.status === 'ready';
  return (
    <section className="adapter-result card">
      <SectionHeading
        eyebrow="02 · ADAPTER CONTRACT SANDBOX"
        title={`接口准备度 ${run.score}%`}
        text="已保存本次检查结果。绿色代表资料可直接映射，橙色代表正式接入前需要提供的接口或样例。"
      >
        <span className={classes('chip', ready ? 'good' : 'warn')}>{ready ? '可以进入审核' : '待补接口资料'}</span>
      </SectionHeading>
      {run.checks.map(({ label, detail, status }, place) => {
        // The raw status also becomes a class name on the row, while the tone from verdictOf
        // colours only the chip.
        const { mark, word, tone } = verdictOf(status);
        return (
          <article key={place} className={classes(status, 'record-header')}>
            <i className="mark">{mark}</i>
            <div>
              <strong>{label}</strong>
              <small>{detail}</small>
            </div>
            <span className={classes('chip', tone)}>{word}</span>
          </article>
        );
      })}
    </section>
  );
}
