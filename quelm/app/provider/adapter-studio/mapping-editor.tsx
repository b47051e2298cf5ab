/*
 * Provides the two form cards for editing an adapter mapping: one for its name, field paths and
 * amount unit, the other for the raw event values. Neither keeps a draft. Each input shows a value
 * from the `mapping` prop and answers an edit by passing a complete new mapping to `onMapping`,
 * which the owner stores and hands back. The rows come from the shared lists of standard fields
 * and event types, so those lists decide what can be mapped.
 */
import { SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { TextField, TextInput } from '../../../kit/fields.tsx';
import { type AdapterMapping, standardEventFields } from '../../../lib/mappings.ts';
import { providerEventTypes } from '../../../lib/webhooks.ts';

/**
 * The same sum in both units: 12800 in `minor` and 128.00 in `major` both mean $128.00. With the
 * wrong choice an amount would be off by a factor of 100 for such a currency. `as const` keeps the
 * units as literal types, so they can be assigned to `amountUnit`.
 */
const AMOUNT_UNITS = [
  { unit: 'minor', label: '最小货币单位', example: '例如 12800 = $128.00' },
  { unit: 'major', label: '主要货币单位', example: '例如 128.00 = $128.00' },
] as const;

interface Props {
  mapping: AdapterMapping;
  /**
   * Receives the whole mapping, not just the changed part. Handlers must build a copy, because the
   * mapping in use can be one of the template constants, and changing it in place would alter the
   * template itself.
   */
  onMapping(mapping: AdapterMapping): void;
}

/** A code of several parts, which may break only between them. */
function DottedCode({ code }: { code: string }) {
  // The pattern keeps each dot with the part before it: "authorization.approved" becomes
  // "authorization." and "approved", so a line can break after the dot. The parts serve as keys
  // and therefore need to differ within one code.
  return (
    <code>
      {code.match(/[^.]+\.?/g)?.map((part) => (
        <span key={part}>{part}</span>
      ))}
    </code>
  );
}

/**
 * Both levels are spread on an edit: the outer copy keeps the name, unit and event values, the
 * inner one the other field paths. Leaving out the inner spread would erase every path but the
 * edited one.
 */
function FieldMapTable({ mapping, onMapping }: Props) {
  return (
    <div className="field-map-table">
      <div className="mapping-row">
        <small>PAMU标准字段</small>
        <small>卡商字段路径</small>
      </div>
      {standardEventFields.map(({ key, label, path }) => (
        <div key={key} className="mapping-row">
          <div className="record-lines">
            <strong>{label}</strong>
            <DottedCode code={path} />
          </div>
          <TextInput
            aria-label={`${label}字段路径`}
            value={mapping.fieldMap[key]}
            onValue={(value) => onMapping({ ...mapping, fieldMap: { ...mapping.fieldMap, [key]: value } })}
          />
        </div>
      ))}
    </div>
  );
}

/**
 * The choices are plain buttons, so `type="button"` is set to keep a click from submitting a form
 * that may surround them. Exactly the unit equal to `mapping.amountUnit` gets the tick.
 */
function AmountUnits({ mapping, onMapping }: Props) {
  return (
    <fieldset className="field">
      <legend className="field-label">卡商金额单位</legend>
      {AMOUNT_UNITS.map(({ unit, label, example }) => (
        <button
          key={unit}
          type="button"
          className={classes('choice record-header', unit === mapping.amountUnit && 'active')}
          onClick={() => onMapping({ ...mapping, amountUnit: unit })}
        >
          <i className="mark">{unit === mapping.amountUnit ? '✓' : ''}</i>
          <span className="record-lines">
            <strong>{label}</strong>
            <small>{example}</small>
          </span>
        </button>
      ))}
    </fieldset>
  );
}

export function FieldMapping(props: Props) {
  const { mapping, onMapping } = props;
  return (
    <section className="mapping-editor card">
      <SectionHeading
        eyebrow="01 · FIELD MAPPING"
        title="把卡商字段翻译成统一语言"
        text="左侧是PAMU标准字段，右侧填写卡商JSON中的字段路径。"
      />
      <div className="adapter-name">
        <TextField
          label="适配器名称"
          maxLength={60}
          value={mapping.name}
          onValue={(name) => onMapping({ ...mapping, name })}
        />
      </div>
      <FieldMapTable {...props} />
      <AmountUnits {...props} />
    </section>
  );
}

/**
 * The standard event type is the key and the provider's raw value is what gets typed in, as the
 * arrow pointing left suggests. If a provider sends "SETTLED" for a settled transaction, that word
 * goes in the row of `transaction.settled`.
 */
export function EventValues({ mapping, onMapping }: Props) {
  return (
    <section className="event-mapping card">
      <SectionHeading
        eyebrow="02 · EVENT VALUES"
        title="三个事件值"
        text="填写卡商原始事件值，PAMU会转换为统一状态。"
      />
      {providerEventTypes.map((type) => (
        <div key={type} className="event-value">
          <div className="record-lines">
            <small>PAMU EVENT</small>
            <DottedCode code={type} />
          </div>
          <i>←</i>
          <TextInput
            aria-label={`${type}原始值`}
            value={mapping.eventMap[type]}
            onValue={(value) => onMapping({ ...mapping, eventMap: { ...mapping.eventMap, [type]: value } })}
          />
        </div>
      ))}
      <div className="contract-card well">
        <span className="eyebrow">OUTPUT CONTRACT</span>
        <h3>Provider Event v1</h3>
        <p>一旦归一化，后续验证、幂等、影子账本和用户前端都不再关心原卡商格式。</p>
      </div>
    </section>
  );
}
