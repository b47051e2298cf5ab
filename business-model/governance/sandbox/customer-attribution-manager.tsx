/*
 * Shows a project's customer attributions and, where editing is allowed, records new ones. One
 * hook owns the loaded lists, the entries and the action; its whole result is passed on to the
 * form, while the rows receive only data. An attribution is stored as a relationship that runs
 * from the customer to the owner. After a successful creation the lists are refreshed, so the new
 * row is one read from the server and not one put together here.
 */
import { api } from '../../api/api.ts';
import { eligibleParties, type Party, partyName, type Relationship } from '../../domain/party.ts';
import { type Project, scopeOf } from '../../domain/project.ts';
import { keptId, partyOptions } from '../../kit/choices.ts';
import { Field, Select } from '../../kit/controls.tsx';
import { compareTimes, isoDate, localDate } from '../../kit/dates.ts';
import { isBlank } from '../../kit/entries.ts';
import { formatDate } from '../../kit/format.ts';
import { Chip, RecordRow } from '../../kit/layout.tsx';
import { Messages } from '../../kit/messages.tsx';
import { untranslated } from '../../kit/untranslated.ts';
import { useAction } from '../../kit/use-action.ts';
import { useForm } from '../../kit/use-form.ts';
import { readAll, useLoader } from '../../kit/use-loader.ts';
import { ActionButton, Block } from '../shared/blocks.tsx';

const ATTRIBUTION = 'CUSTOMER_ATTRIBUTION';
/**
 * Limits only the rows drawn. The chip in the header counts over the full list, so with nine rows
 * of which seven are open it says 7 above six rows.
 */
const SHOWN_ATTRIBUTIONS = 6;

/**
 * Comparing b with a puts the latest start first, so the rows cut off by the display limit are the
 * oldest. The rows are copied because sort works in place.
 */
function readAttributions({ tenantId, id }: Project) {
  return readAll({
    parties: api.parties(tenantId, id).then(eligibleParties),
    attributions: api
      .relationships(tenantId, id, ATTRIBUTION)
      .then((rows) => [...rows].sort((a, b) => compareTimes(b.startsAt, a.startsAt))),
  });
}

function useAttributions(project: Project) {
  const action = useAction('attributions', project, '客户归因创建失败');
  const form = useForm(() => ({ customerId: '', ownerId: '', startsAt: localDate(), reason: '客户确认推荐归属' }));
  // After a load, the first and second parties are the fallbacks for customer and owner, so the
  // two start out different. With a single party there is no second one to fall back on.
  const { data, refresh } = useLoader({
    inputs: [project.id, project.tenantId],
    initial: { parties: [], attributions: [] },
    read: () => readAttributions(project),
    onLoaded: ({ parties }) =>
      form.update(({ customerId, ownerId }) => ({
        customerId: keptId(parties, customerId, parties[0]),
        ownerId: keptId(parties, ownerId, parties[1]),
      })),
    action,
    loadFailure: '客户归因读取失败',
  });

  // Makes no checks of its own: the disabled condition of the button in AttributionForm is what
  // keeps incomplete entries from getting here. Swapping the two ids would reverse the
  // attribution, since the customer is the "from" side and the owner the "to" side.
  function create(): void {
    const { customerId, ownerId, reason, startsAt } = form.values;
    const link = { type: ATTRIBUTION, fromPartyId: customerId, toPartyId: ownerId, reason };
    void action.run({
      key: 'create',
      // The entry holds a plain day and is converted only on sending, so the form keeps the text
      // that the date field needs.
      task: () => api.createRelationship({ ...scopeOf(project), ...link, startsAt: isoDate(startsAt) }),
      success: ({ protectedUntil }) =>
        `归因已冻结，保护至 ${protectedUntil ? formatDate(protectedUntil) : '制度规定日期'}`,
      followUp: refresh,
    });
  }

  return { ...data, action, form, create };
}

/** Lists to whom customers are attributed, and freezes new attributions. None is ever edited or ended here. */
export function CustomerAttributionManager({ project, editable }: { project: Project; editable: boolean }) {
  // The hook is called here and not in the form, because the rows need the same parties and the
  // messages the same action.
  const state = useAttributions(project);
  const { parties, attributions } = state;
  // An attribution with no end date counts as being in force. When none is left the chip turns to
  // the warning tone.
  const inForce = attributions.filter(({ endsAt }) => !endsAt).length;
  return (
    <Block
      aria-label="模型A客户保护归因"
      title="模型 A · 客户保护归因"
      caption="新订单按订单创建时点冻结一个归因主体；历史订单不随换绑变化。"
      aside={<Chip tone={inForce > 0 ? 'live' : 'warning'}>{`${inForce} 个有效归因`}</Chip>}
    >
      <Messages of={state.action} />
      {attributions.length > 0 && (
        <div className="records">
          {attributions.slice(0, SHOWN_ATTRIBUTIONS).map((attribution) => (
            <AttributionRow key={attribution.id} attribution={attribution} parties={parties} />
          ))}
        </div>
      )}
      {editable && <AttributionForm {...state} />}
    </Block>
  );
}

/**
 * An end date takes precedence: a row that has both dates is shown as ended, whatever its
 * protection says. With neither date it is simply in force.
 */
function protectionOf({ endsAt, protectedUntil }: Relationship): string {
  if (endsAt) return `${formatDate(endsAt)} 已结束`;
  return protectedUntil ? `保护至 ${formatDate(protectedUntil)}` : '当前有效';
}

function AttributionRow({ attribution, parties }: { attribution: Relationship; parties: Party[] }) {
  const { fromPartyId, toPartyId, startsAt, reason } = attribution;
  return (
    <RecordRow
      {...untranslated}
      title={`${partyName(parties, fromPartyId)} → ${partyName(parties, toPartyId)}`}
      detail={`${formatDate(startsAt)} 起 · ${reason}`}
    >
      <Chip>{protectionOf(attribution)}</Chip>
    </RecordRow>
  );
}

/**
 * Both selects offer the same parties, so the same one can be picked twice. The button then stays
 * disabled, as it does with a missing party or date or a blank reason, because nobody can be
 * attributed to themselves.
 */
function AttributionForm({ parties, form, action, create }: ReturnType<typeof useAttributions>) {
  const { customerId, ownerId, startsAt, reason } = form.values;
  const options = partyOptions(parties);
  return (
    <>
      <div className="form-grid">
        <Select label="客户主体" aria-label="客户归因客户主体" options={options} {...form.bind('customerId')} />
        <Select label="归因经营者" aria-label="客户归因经营者" options={options} {...form.bind('ownerId')} />
      </div>
      <Field label="生效日期" aria-label="客户归因生效日期" type="date" {...form.bind('startsAt')} />
      <Field label="证据说明" aria-label="客户归因证据说明" {...form.bind('reason')} />
      <ActionButton
        action={action}
        label="冻结归因"
        progress={['create', '冻结中…']}
        disabled={!customerId || !ownerId || customerId === ownerId || !startsAt || isBlank(reason)}
        onClick={create}
      />
    </>
  );
}
