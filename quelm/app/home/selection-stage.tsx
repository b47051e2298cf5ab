/*
 * Draws the stage where the consumer picks a scenario, sees the conditions in force and compares
 * the cards from the live catalogue. What it shows is derived from the selection. A tab starts a
 * new catalogue query, while a button in the option row only moves the index among the cards
 * already there. Confirming a product is left to the page through onConfirm.
 */
import { Facts, Note } from '../../kit/blocks.tsx';
import { CardFace } from '../../kit/card-face.tsx';
import { classes } from '../../kit/classes.ts';
import { Button } from '../../kit/controls.tsx';
import type { ProductCard } from '../../lib/catalog.ts';
import { formatBudget, presetOf, scenarioOrder } from '../../lib/intent.ts';
import type { Selection } from './use-selection.ts';

/**
 * The active tab follows selection.scenario, which an interpreted sentence or a saved task also
 * sets, so it can move without a click here. Clicking a tab, even the active one, drops the intent
 * and asks the catalogue again.
 */
export function ScenarioTabs({ selection }: { selection: Selection }) {
  return (
    <div className="segmented" role="tablist" aria-label="选择消费场景">
      {scenarioOrder.map((scenario) => (
        <button
          key={scenario}
          type="button"
          role="tab"
          aria-selected={scenario === selection.scenario}
          className={classes(scenario === selection.scenario && 'active')}
          onClick={() => selection.chooseScenario(scenario)}
        >
          {presetOf(scenario).label}
        </button>
      ))}
    </div>
  );
}

/**
 * Without an intent the panel takes its texts from the scenario's preset. The catalogue status is
 * independent of that, so a preset can stand beside the 'LIVE' chip.
 */
export function IntentPanel({ selection: { scenario, intent, catalogStatus } }: { selection: Selection }) {
  const preset = presetOf(scenario);
  const live = catalogStatus === 'ready';
  // The filter drops an empty region label, so that no separator is left over: "日本" and "旅行" give
  // "日本 · 旅行", while no region gives just "旅行".
  const setting = intent ? [intent.regionLabel, intent.scenarioLabel].filter(Boolean).join(' · ') : preset.merchant;
  return (
    <aside className="intent-panel card inverse">
      <span className="eyebrow">{intent ? 'INTENT CONFIRMED' : preset.eyebrow}</span>
      <h3>{`“${intent ? intent.summary : preset.request}”`}</h3>
      <Facts
        className="wide"
        items={[
          ['本次场景', setting],
          ['预算上限', intent?.budget ? formatBudget(intent.budget) : preset.amount],
        ]}
      />
      <footer className="record-header">
        <span className="chip good">{live ? 'LIVE' : 'AI'}</span>
        <div>
          <strong>{intent ? `优先：${intent.priorityLabels[0] ?? ''}` : '已经理解你的优先级'}</strong>
          <small>{live ? '基于已发布卡产品实时匹配' : '没有真实结果时，不生成替代答案'}</small>
        </div>
      </footer>
    </aside>
  );
}

/**
 * The line above the headline avoids saying one name twice: when provider and product share a name
 * it shows that name alone, otherwise the provider with the product code.
 */
export function SelectedProduct({ card, onConfirm }: { card: ProductCard; onConfirm(): void }) {
  // Matched by position: the labels must come in the order cost, saving, success to stand beside
  // the right values below.
  const [costLabel, savingLabel, successLabel] = card.metricLabels;
  return (
    <article className="selected-product card">
      <header className="spread">
        <span className="chip">{`PAMU精选 · ${card.position}`}</span>
        <strong>{`${card.match} 匹配`}</strong>
      </header>
      <CardFace name={card.name} monogram={card.monogram} caption="PAMU LIVE · VERIFIED" accent={card.accent} />
      <div>
        <small>
          {card.providerName === card.name ? card.providerName : `${card.providerName} · ${card.productCode}`}
        </small>
        <h2>{card.headline}</h2>
      </div>
      <p>{card.reason}</p>
      <div className="well">
        <Facts
          items={[
            [costLabel, card.cost],
            [savingLabel, card.saving],
            [successLabel, card.success],
          ]}
        />
      </div>
      <Note mark="✓" className="done" title="为什么选择它">
        {card.strength.join(' · ')}
        <small className="proof-count">{card.proof}</small>
      </Note>
      <Note mark="i" className="warn" title="需要知道">
        {card.boundary}
      </Note>
      <Button tone="primary" mark="→" onClick={onConfirm}>
        查看费用并确认
      </Button>
    </article>
  );
}

/**
 * `place` is the index in the selection's own card list, which selectCard stores and selectedCard
 * is read from. Filtering or sorting the row would break that match. Comparing cards by identity
 * works because both come from the same list in the same render.
 */
export function OptionRow({ selection: { cards, selectedCard, selectCard } }: { selection: Selection }) {
  // A single card is already shown in full beside the intent panel, so a row of choices starts at
  // two.
  if (cards.length < 2) return null;
  return (
    <section className="option-row columns" aria-label="其他精选方案">
      {cards.map((card, place) => (
        <button
          key={card.id}
          type="button"
          className={classes('choice record-header', card === selectedCard && 'active')}
          onClick={() => selectCard(place)}
        >
          <i className="avatar" style={{ backgroundColor: card.accent }}>
            {card.monogram}
          </i>
          <div>
            <small>{card.position}</small>
            <strong>{card.name}</strong>
          </div>
          <b>{card.match}</b>
        </button>
      ))}
    </section>
  );
}
