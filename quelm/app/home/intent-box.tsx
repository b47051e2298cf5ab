/*
 * Takes the consumer's sentence and shows the conditions it was turned into. The box edits the
 * text held by the selection and sends it for interpreting, either through the form or through an
 * example button. Once an intent exists, the page also draws the second card, which either asks
 * for a scenario or offers to save the conditions on the shelf.
 */
import type { Ref } from 'react';
import { Chips, MarkedList, Note, SectionHeading } from '../../kit/blocks.tsx';
import { PRODUCT_MARK } from '../../kit/chrome.tsx';
import { Button } from '../../kit/controls.tsx';
import { Form, SubmitButton } from '../../kit/form.tsx';
import { ErrorLine } from '../../kit/messages.tsx';
import { conditionLabels, type InterpretedIntent, presetOf, scenarioOrder } from '../../lib/intent.ts';
import type { Selection } from './use-selection.ts';
import type { Shelf } from './use-task-shelf.ts';

/**
 * Compared with the trimmed length, so spaces around the text do not count: " 去东京 " is 3 long and
 * keeps the form disabled.
 */
const SHORTEST_SENTENCE = 4;

/**
 * Each pair is a button label and the sentence it stands for. A click sends the sentence at once,
 * and interpretIntent also puts it in the text box. The labels are React keys and must differ.
 */
const examples = [
  ['东京旅行 · 费用优先', '下个月去东京，预算3000美元，希望支持Apple Pay，优先少手续费。'],
  ['AI订阅 · 控制优先', '续订一年的AI工具，担心重复扣款，希望可以随时停止续费。'],
  ['海外购物 · 售后优先', '购买一台海外设备，预算1500美元，更在意售后和未收货保障。'],
] as const;

export function IntentBox({ selection, textBox }: { selection: Selection; textBox: Ref<HTMLTextAreaElement> }) {
  // The error line below also shows a failed save of the conditions, because saveTask on the shelf
  // writes to this same intentError.
  const { text, interpreting, intentError, setText, interpretIntent } = selection;
  return (
    <div className="intent-box card">
      <SectionHeading
        eyebrow="PAMU INTENT · PRIVATE BY DEFAULT"
        title="直接说，你准备怎么花。"
        text="不用找功能，不用先选卡。PAMU先把一句话转换成可以确认的选择条件。"
      />
      <Form
        className="stack"
        disabled={interpreting || text.trim().length < SHORTEST_SENTENCE}
        onSend={interpretIntent}
      >
        <div className="intent-entry">
          <span className="brand-mark">{PRODUCT_MARK}</span>
          <textarea
            ref={textBox}
            rows={2}
            maxLength={500}
            placeholder="例如：下个月去东京，预算3000美元，希望支持Apple Pay，优先少手续费。"
            aria-label="描述这次消费需求"
            value={text}
            onChange={(event) => setText(event.target.value)}
          />
        </div>
        <SubmitButton mark="→">{interpreting ? '正在理解…' : '理解这次需求'}</SubmitButton>
      </Form>
      <div className="row">
        <small>可以这样说</small>
        {examples.map(([label, sentence]) => (
          <button key={label} type="button" className="toggle" onClick={() => interpretIntent(sentence)}>
            {label}
          </button>
        ))}
      </div>
      <Note mark="◌">默认不保存原始输入；确认后可选择只保存结构化条件30天。</Note>
      <ErrorLine text={intentError} />
    </div>
  );
}

/**
 * `intent` is passed beside `selection` because the page has already checked that it is there,
 * while selection.intent may be undefined.
 */
interface ConditionsProps {
  intent: InterpretedIntent;
  selection: Selection;
  shelf: Shelf;
}

/**
 * An intent that needs clarification gets scenario buttons in place of the save button. Choosing
 * one calls chooseScenario, which drops the intent, so this card goes away and the catalogue is
 * asked by scenario alone. The save button is disabled while a save runs, so a second click cannot
 * start another.
 */
export function InterpretedConditions({ intent, selection, shelf }: ConditionsProps) {
  return (
    <div className="intent-conditions card">
      <header className="spread">
        <Note mark="✓" className="done" title="PAMU理解为">
          {intent.summary}
        </Note>
        <span className="chip good">{`${intent.confidence}% CONFIDENCE`}</span>
      </header>
      <div className="columns">
        <div className="well">
          <small>已转换为选择条件</small>
          <Chips items={[intent.scenarioLabel, ...conditionLabels(intent), ...intent.priorityLabels]} />
        </div>
        <div className="well">
          <small>判断依据</small>
          <MarkedList mark="·" items={intent.evidence} />
        </div>
      </div>
      {intent.needsClarification ? (
        <footer className="stack">
          <Note mark="?" className="warn" title="还需要确认">
            {intent.clarification}
          </Note>
          <div className="row">
            {scenarioOrder.map((scenario) => (
              <Button key={scenario} onClick={() => selection.chooseScenario(scenario)}>
                {presetOf(scenario).label}
              </Button>
            ))}
          </div>
        </footer>
      ) : (
        <footer className="stack">
          <Note mark="✓" className="done" title="条件已确认">
            正在用这些条件检查实时产品目录
          </Note>
          <Button disabled={shelf.saving} onClick={shelf.saveTask}>
            {shelf.saving ? '保存中…' : '记住条件 · 30天'}
          </Button>
        </footer>
      )}
    </div>
  );
}
