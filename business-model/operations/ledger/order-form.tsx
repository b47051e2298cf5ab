import { api } from '../../api/api.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { chosenOr, partyOptions, positionOptions } from '../../kit/choices.ts';
import { Button, Field, Select } from '../../kit/controls.tsx';
import { toMinor } from '../../kit/entries.ts';
import { useForm } from '../../kit/use-form.ts';
import type { Desk } from '../shared/use-desk.ts';
import type { LedgerBooks } from './books.ts';

const VOLUME_TYPES = ['RV', 'PV', 'BV'] as const;

const newOrderNo = () => `IXU-${Date.now()}`;

export function useOrderForm() {
  const form = useForm(() => ({
    showCreate: false,
    orderNo: newOrderNo(),
    buyerPartyId: '',
    volumeOwnerPartyId: '',
    volumeOwnerPositionId: '',
    currency: 'USD',
    sku: 'SKU-001',
    quantity: '1',
    unitPrice: '100',
    RV: '100',
    PV: '100',
    BV: '100',
  }));

  function fillChoices({ parties, positions }: LedgerBooks): void {
    form.update((values) => ({
      buyerPartyId: chosenOr(values.buyerPartyId, parties[0]),
      volumeOwnerPartyId: chosenOr(values.volumeOwnerPartyId, parties[0]),
      volumeOwnerPositionId: chosenOr(values.volumeOwnerPositionId, positions[0]),
    }));
  }

  return { ...form, fillChoices };
}

export interface OrderFormProps {
  project: Project;
  desk: Desk<LedgerBooks>;
  form: ReturnType<typeof useOrderForm>;
}

export function OrderForm({ project, desk, form: { values, bind, update, finish } }: OrderFormProps) {
  const { orderNo, buyerPartyId, volumeOwnerPartyId, volumeOwnerPositionId, currency } = values;
  const positioned = project.modelType === 'binary_network';
  const complete = orderNo && buyerPartyId && volumeOwnerPartyId && (volumeOwnerPositionId || !positioned);
  const parties = partyOptions(desk.data.parties);

  async function createOrder(): Promise<void> {
    const line = {
      sku: values.sku,
      quantity: Number(values.quantity),
      unitPriceMinor: toMinor(values.unitPrice),
      unitVolumes: { RV: Number(values.RV), PV: Number(values.PV), BV: Number(values.BV) },
    };
    await api.createCommerceOrder({
      ...scopeOf(project),
      orderNo,
      buyerPartyId,
      volumeOwnerPartyId,
      ...(positioned && { volumeOwnerPositionId }),
      currency,
      lines: [line],
    });
    finish(values, { showCreate: false });
    update((current) => ({ orderNo: current.orderNo === orderNo ? newOrderNo() : current.orderNo }));
  }

  return (
    <div className="form-grid">
      <div className="wide">
        <Field label="订单号" {...bind('orderNo')} />
      </div>
      <Select label="购买主体" options={parties} {...bind('buyerPartyId')} />
      <Select label="业绩主体" options={parties} {...bind('volumeOwnerPartyId')} />
      {positioned && (
        <Select label="经营位置" options={positionOptions(desk.data)} {...bind('volumeOwnerPositionId')} />
      )}
      <Field
        label="币种"
        maxLength={3}
        value={currency}
        onChange={(typed) => update({ currency: typed.toUpperCase() })}
      />
      <Field label="SKU" {...bind('sku')} />
      <Field label="数量" type="number" min="1" {...bind('quantity')} />
      <Field label="单价" type="number" min="0" step="0.01" {...bind('unitPrice')} />
      {VOLUME_TYPES.map((type) => (
        <Field key={type} label={`${type} / 件`} type="number" min="0" {...bind(type)} />
      ))}
      <Button
        tone="primary"
        disabled={desk.busy || !complete}
        onClick={() => desk.perform('create', '订单已经创建', createOrder)}
      >
        {desk.isRunning('create') ? '创建中…' : '保存订单'}
      </Button>
    </div>
  );
}
