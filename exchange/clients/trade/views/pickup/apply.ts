/*
 * Draws the form for taking a holding out as physical goods and submits the application.
 * openPickupApply reads limits and warehouse into an Offer, builds the form from it and hands the
 * same Offer to apply on confirmation. What the member types lives in the page, not in state:
 * typedApplication reads it back by element id, so form and reader must use the same ids. The
 * delivery type decides whether the address or the identity field is shown and sent.
 */
import { html, type Markup } from '#runtime/markup.ts';
import { byId, fieldValue, queryAll, setControlValue, setShown } from '../../../shared/elements.ts';
import { asNumber } from '../../../shared/numbers.ts';
import { dataOf, own, post } from '../../api.ts';
import { loadPickupData } from '../../data/services.ts';
import { runMutation } from '../../frame/mutation.ts';
import { activateChoice, activeChoice, loadThenOpen } from '../../frame/sheet.ts';
import { warning } from '../../kit/blocks.ts';
import { defaultPickupDate } from '../../kit/dates.ts';
import {
  field,
  input,
  mobileField,
  optionList,
  quantityInput,
  requireMobile,
  select,
  textField,
  wholeFieldValue,
} from '../../kit/fields.ts';
import { units } from '../../kit/format.ts';
import { contactOf, instrumentName } from '../../lookups.ts';
import { state } from '../../state.ts';

// The exchange spells them so.
const SELF_PICKUP = 'SelfDilivery';
/**
 * Both strings serve as button attribute, comparison key and submitted picking_type, so respelling
 * one changes the request too.
 */
const COURIER = 'DispatchingDilivery';
/**
 * Seventeen digits, then a digit or a capital X, with nothing before or after.
 */
const IDENTITY_NUMBER = /^\d{17}[\dX]$/;

/** What may be taken out of one holding, and where it can be collected. */
interface Offer {
  code: string;
  /**
   * Both bounds are inclusive: least 5 and most 20 accept 5 and 20 but refuse 4 and 21.
   */
  least: number;
  most: number;
  warehouse: string;
}

/**
 * Returns the data attributes that addressField put on the selected option, or undefined when no
 * option is selected.
 */
const chosenAddress = () => byId<HTMLSelectElement>('pickup-address').selectedOptions[0]?.dataset;

/**
 * Overwrites whatever stands in the contact and phone fields, with empty text if no address is
 * chosen.
 */
export function copyAddressContact(): void {
  const address = chosenAddress();
  setControlValue('pickup-name', address?.name ?? '');
  setControlValue('pickup-phone', address?.phone ?? '');
}

export function choosePickupType(type: string, control: HTMLElement): void {
  // The courier tab is marked disabled when there are no addresses. Returning here keeps the
  // current choice and its fields.
  if (control.hasAttribute('disabled')) return;
  activateChoice('data-pickup-type', control);
  const body = byId('sheet-body');
  for (const address of queryAll('.pickup-address-field', body)) setShown(address, type === COURIER);
  for (const identity of queryAll('.pickup-identity-field', body)) setShown(identity, type !== COURIER);
  // Switching to courier replaces the typed contact with that of the address; switching back to
  // self-pickup leaves the fields as they are.
  if (type === COURIER && chosenAddress()) copyAddressContact();
}

/**
 * Starts hidden because the form opens on self-pickup. choosePickupType finds it by its class name
 * and reveals it.
 */
function addressField(): Markup {
  const options = state.addresses.map((address) => ({
    value: String(address.id),
    label: `${contactOf(address)} · ${address.all_address}`,
    attributes: { 'data-address': address.all_address, 'data-name': contactOf(address), 'data-phone': address.tel },
  }));
  return field({
    label: '收货地址',
    hint: `${options.length} 个可用地址`,
    control: select({ id: 'pickup-address' }, optionList(options)),
    className: 'pickup-address-field',
    hidden: true,
  });
}

function applicationForm({ least, most, warehouse }: Offer): Markup {
  const { addresses, profile } = state;
  // The address marked as default wins, then the first in the list. Without any address, the phone
  // comes from the profile, as does the name whenever contactOf gives an empty one.
  const primary = addresses.find((address) => address.is_default) ?? addresses[0];
  const contact = contactOf(primary) || profile.personName;
  return html`
    <div class="tabs">
      <button class="active" data-pickup-type="${SELF_PICKUP}">仓库自提</button>
      <button data-pickup-type="${COURIER}" ${addresses.length === 0 && 'disabled'}>物流配送</button>
    </div>
    <div class="split boxed"><small>当前可提</small><strong>${units(most)}</strong><small>最低 ${units(least)}</small></div>
    ${field({
      label: '提货数量',
      hint: '单位：份',
      control: quantityInput({ id: 'pickup-amount', min: least, max: most, value: least }),
    })}
    ${textField('预约日期', '预计提货或发货日期', { id: 'pickup-date', type: 'date', value: defaultPickupDate() })}
    ${addressField()}
    ${textField('联系人', '用于交割核验', { id: 'pickup-name', maxlength: 30, value: contact })}
    ${mobileField('联系电话', 'pickup-phone', primary?.tel || profile.mobile)}
    ${field({
      label: '身份证号',
      hint: '自提时核验身份',
      control: input({ id: 'pickup-id-card', maxlength: 18, autocomplete: 'off' }),
      className: 'pickup-identity-field',
    })}
    ${textField('备注', '选填', { id: 'pickup-remark', maxlength: 120, placeholder: '交割时间或配送说明' })}
    ${warning(`自提地点：${warehouse}`)}`;
}

function typedIdentityNumber(): string {
  // Upper-casing comes first, so a typed small x passes the pattern and is sent as a capital.
  const number = fieldValue('pickup-id-card').toUpperCase();
  if (!IDENTITY_NUMBER.test(number)) throw new Error('请输入有效的 18 位身份证号');
  return number;
}

/**
 * Checks run in order: quantity range, mobile number, missing fields, then the identity number
 * while the result is built. The last is read for self-pickup alone, so the hidden identity field
 * cannot block a courier application.
 */
function typedApplication({ code, least, most, warehouse }: Offer) {
  const type = activeChoice('data-pickup-type') ?? SELF_PICKUP;
  const quantity = wholeFieldValue('pickup-amount');
  // The year-month-day text loses its hyphens, ten characters becoming eight. An empty field stays
  // empty and is refused below.
  const date = fieldValue('pickup-date').replaceAll('-', '');
  // Courier sends the selected option's address, self-pickup the warehouse text from the offer.
  // With no option selected the value is undefined and the completeness check throws.
  const address = type === COURIER ? chosenAddress()?.address : warehouse;
  const contact = fieldValue('pickup-name');
  const phone = fieldValue('pickup-phone');

  if (quantity < least || quantity > most) throw new Error(`提货数量应为 ${least}-${most} 份`);
  requireMobile(phone);
  if (!contact || !address || !date) throw new Error('请完整填写提货资料');
  return {
    otc_account: state.account,
    otc_code: code,
    occur_amount: quantity,
    picking_type: type,
    picking_date: date,
    picking_address: address,
    picking_name: contact,
    phone_code: phone,
    id_card: type === SELF_PICKUP ? typedIdentityNumber() : undefined,
    remark: fieldValue('pickup-remark'),
  };
}

function showApplications(): Promise<void> {
  // The tab changes before the reload starts, so a page drawn from the new data already shows the
  // records, with the new application among those loaded.
  state.pickupTab = 'RECORDS';
  return loadPickupData();
}

function apply(offer: Offer): Promise<unknown> {
  // The form is read and checked before runMutation is called, so a validation error sends no
  // request.
  const application = typedApplication(offer);
  return runMutation(() => post('/619501.htm', application, { idempotent: true }), '提货申请已提交', {
    reloadOwn: showApplications,
  });
}

async function readOffer(code: string): Promise<Offer> {
  // Neither request needs the other's answer, so they run together. If one fails the whole read
  // rejects, and no form appears with half an offer.
  const [availability, place] = await Promise.all([
    post('/310977.htm', own({ otc_code: code })),
    post('/310997.htm', own()),
  ]);
  // The first row alone sets the limits. A minimum of 0 becomes 1, while a maximum of 0 is kept;
  // with 1 and 0, no quantity passes the range check.
  const limits = dataOf(availability)[0];
  return {
    code,
    least: asNumber(limits?.min_pickup_num) || 1,
    most: asNumber(limits?.delivery_amount),
    warehouse: dataOf(place)[0]?.orgAddress || '本地联调仓',
  };
}

export function openPickupApply(code: string): Promise<void> {
  return loadThenOpen(async () => {
    const offer = await readOffer(code);
    return {
      kicker: '实物交割',
      title: `申请提货 · ${instrumentName(code)}`,
      body: applicationForm(offer),
      confirm: '提交申请',
      tone: 'green',
      // The callback holds the offer read at opening, so the limits applied on confirmation are
      // the ones the form displayed.
      onConfirm: () => apply(offer),
    };
  });
}
