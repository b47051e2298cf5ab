/*
 * Collects one product's facts and submits them as a draft. ContractFields writes each change
 * through studio.edit, FactConfirmation sets the separate confirmation flag, and the form stays
 * disabled until studio.canSave holds. Nothing is parsed here: values stay text, and
 * product-form.ts judges and converts them. Tables supply the keys, labels and units, so a new fee
 * needs a row there plus its field in ProductForm, its check and both conversions.
 */
import { Note, SectionHeading } from '../../../kit/blocks.tsx';
import { classes } from '../../../kit/classes.ts';
import { optionsOf, SelectField, TextAreaField, TextField, ToggleGroup } from '../../../kit/fields.tsx';
import { Form, SubmitButton } from '../../../kit/form.tsx';
import { mobileWallets } from '../../../lib/applications.ts';
import { cardTypeLabels, productScenarios } from '../../../lib/products.ts';
import { type ProductForm, revisionTargetOf } from './product-form.ts';
import type { ProductStudio } from './use-product-studio.ts';

const fundingAssetOptions = ['USDT', 'USDC', 'BTC', 'ETH', 'USD'];

/**
 * The empty value equals the starting value in emptyProductForm, so an untouched select stands at
 * its prompt, and readiness counts '' as not chosen.
 */
const unchosen = (label: string) => ({ value: '', label });
const networks = [unchosen('请选择真实卡组织'), ...optionsOf(['Visa', 'Mastercard', 'UnionPay'])];
const cardTypes = [unchosen('请选择真实形态'), ...optionsOf(cardTypeLabels)];
const currencies = [unchosen('请选择真实币种'), ...optionsOf(['USD', 'EUR', 'GBP', 'HKD', 'SGD', 'JPY'])];

/**
 * The const assertion keeps each key as a literal type, so form[key] is known to be a string
 * array; a plain string key would lose that.
 */
const toggleGroups = [
  ['fundingAssets', '入金资产', optionsOf(fundingAssetOptions)],
  ['wallets', '移动钱包', optionsOf(mobileWallets)],
  ['scenarios', '最擅长的消费场景', optionsOf(productScenarios)],
] as const;

const statements = [
  ['primaryAdvantage', '唯一核心优势', '只说最值得被记住的一件事，并说明适合谁。'],
  ['limitation', '必须主动说明的限制', '例如：酒店押金场景不适合，退款通常需要7天。'],
] as const;

/**
 * The units only label the typed text. A markup typed as 1.5 with % is sent as 150, and a fee of 2
 * with $ as 200, since formToContract takes hundredths of both.
 */
const feeFields = [
  ['issueFee', '开卡费', '$'],
  ['monthlyFee', '月费', '$'],
  ['fxMarkup', '汇率加价', '%'],
  ['transactionFee', '交易手续费', '%'],
  ['atmFee', 'ATM固定费', '$'],
  ['monthlyLimit', '月消费限额', '$'],
] as const;

/**
 * Maps string fields to their own name and array fields to never, which the union drops. This
 * keeps fundingAssets, wallets and scenarios out of bound, which hands its field a string.
 */
type TextKey = { [Key in keyof ProductForm]: ProductForm[Key] extends string ? Key : never }[keyof ProductForm];

function ContractFields({ studio: { form, edit } }: { studio: ProductStudio }) {
  const bound = (key: TextKey) => ({ value: form[key], onValue: (value: string) => edit({ [key]: value }) });
  return (
    <>
      <div className="columns">
        <TextField label="卡产品名称" placeholder="例如 Atlas Travel" maxLength={80} {...bound('name')} />
        <SelectField label="卡组织" options={networks} {...bound('network')} />
      </div>
      <div className="columns">
        <SelectField label="卡形态" options={cardTypes} {...bound('cardType')} />
        <SelectField label="结算币种" options={currencies} {...bound('settlementCurrency')} />
        <TextField label="支持地区" placeholder="JP, SG, EU" {...bound('regions')} />
      </div>
      {toggleGroups.map(([key, label, options]) => (
        <ToggleGroup
          key={key}
          label={label}
          options={options}
          chosen={form[key]}
          onChosen={(chosen) => edit({ [key]: chosen })}
        />
      ))}
      {statements.map(([key, label, placeholder]) => (
        <TextAreaField key={key} label={label} placeholder={placeholder} maxLength={180} counted {...bound(key)} />
      ))}
      <TextField
        label="用户交接地址"
        type="url"
        placeholder="https://card.example.com/apply"
        maxLength={500}
        hint="必须是公开HTTPS地址，不能包含查询参数；PAMU发布前会再次核验。"
        {...bound('handoffUrl')}
      />
      <div className="well">
        <span className="eyebrow">PUBLIC FEE CONTRACT</span>
        <small>所有费率会直接展示给用户</small>
        <div className="pair">
          {feeFields.map(([key, label, unit]) => (
            <TextField key={key} label={label} unit={unit} inputMode="decimal" {...bound(key)} />
          ))}
        </div>
      </div>
    </>
  );
}

function FactConfirmation({ studio: { factsConfirmed, setFactsConfirmed } }: { studio: ProductStudio }) {
  return (
    <label className={classes('fact-confirmation', factsConfirmed && 'confirmed', 'well note')}>
      <input type="checkbox" checked={factsConfirmed} onChange={(event) => setFactsConfirmed(event.target.checked)} />
      {factsConfirmed && <i>✓</i>}
      <div>
        <strong>产品事实确认</strong>
        <small>我确认以上产品能力、公开费率、主要限制和交接地址均来自卡商真实产品资料，并同意由 PAMU 独立复核。</small>
      </div>
    </label>
  );
}

/**
 * The order matters: a running save hides the rest, and an implemented brief is named before its
 * target is considered, in step with canSave, which is false for it. A target at revisionNumber 2
 * gives V3.
 */
function saveLabel({ busy, opened }: ProductStudio): string {
  if (busy === 'saving') return '正在保存…';
  if (!opened) return '保存为卡产品草稿';
  if (opened.brief.status === 'implemented') return '该机会已生成产品草稿';
  const target = revisionTargetOf(opened.brief);
  return target ? `保存 V${target.revisionNumber + 1} 升级草稿` : '保存机会实施草稿';
}

export function ContractForm({ studio }: { studio: ProductStudio }) {
  // Without an opened brief this is undefined, and the note below describes an ordinary draft.
  const target = revisionTargetOf(studio.opened?.brief);
  return (
    <Form className="product-contract card" disabled={!studio.canSave} onSend={studio.saveProductDraft}>
      <SectionHeading
        eyebrow="01 · UNIFIED PRODUCT CONTRACT"
        title="一张卡，只说清楚一件事。"
        text="核心优势与主要限制都必须填写。推广投入不会改变自然排序。"
      />
      <ContractFields studio={studio} />
      <FactConfirmation studio={studio} />
      <SubmitButton className="contract-save" mark="→">
        {saveLabel(studio)}
      </SubmitButton>
      <Note mark="i" className="contract-boundary">
        {target
          ? `保存后 ${target.productCode} 继续在线；新版本必须独立提交并通过PAMU审核。`
          : '保存不会自动发布。卡商提交后，必须由PAMU平台运营独立审核。'}
      </Note>
    </Form>
  );
}
