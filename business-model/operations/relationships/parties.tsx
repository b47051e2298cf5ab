/*
 * Creates business parties and shows the existing ones as cards. The form's values live with the
 * caller, while the desk runs the request under a key and supplies the success text. The cards
 * depend only on the list they are given, so they can be drawn without the form.
 */
import { api } from '../../api/api.ts';
import type { Party } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { entryOf } from '../../domain/tables.ts';
import { Button, Field, optionsOf, Select } from '../../kit/controls.tsx';
import { initialOf } from '../../kit/format.ts';
import { Card, Chip } from '../../kit/layout.tsx';
import { EmptyState } from '../../kit/messages.tsx';
import { type NetworkSection, partyTypeLabels } from './network.ts';
import type { NetworkForms } from './use-network-forms.ts';

export function PartyForm({ project, desk, form }: NetworkSection & { form: NetworkForms['partyForm'] }) {
  const { values, bind, finish } = form;
  // Trimmed once for both uses: a name of spaces keeps the button disabled, and the request
  // carries the same trimmed text.
  const displayName = values.displayName.trim();

  async function createParty(): Promise<void> {
    // A blank number becomes undefined, so no empty text is sent as a reference.
    const externalRef = values.externalRef.trim() || undefined;
    await api.createParty({ ...scopeOf(project), type: values.type, displayName, externalRef });
    // Reached only once the request has succeeded, so a failed one leaves the typed text alone.
    // The type is not among the blanked fields.
    finish(values, { displayName: '', externalRef: '' });
  }

  return (
    <Card title="创建统一业务主体">
      <div className="form-grid">
        <Select label="主体类型" options={optionsOf(partyTypeLabels)} {...bind('type')} />
        <Field label="显示名称" {...bind('displayName')} />
        <Field label="外部编号" {...bind('externalRef')} />
        <Button
          tone="primary"
          disabled={desk.busy || !displayName}
          onClick={() => desk.perform('party', '业务主体已创建', createParty)}
        >
          保存主体
        </Button>
      </div>
    </Card>
  );
}

/**
 * An empty external number gives way to the party's id, so the second line still identifies the
 * party.
 */
export function PartyCards({ parties }: { parties: Party[] }) {
  return (
    <div className="card party-cards">
      {parties.map(({ id, type, displayName, externalRef, status }) => (
        <div key={id} className="record member">
          <span className="avatar">{initialOf(displayName)}</span>
          <div className="record-text">
            <strong>{displayName}</strong>
            <small>{`${entryOf(partyTypeLabels, type) ?? ''} · ${externalRef || id}`}</small>
          </div>
          {status === 'active' ? <Chip tone="live">有效</Chip> : <Chip>{status}</Chip>}
        </div>
      ))}
      {parties.length === 0 && <EmptyState>尚无主体。这里不会生成示例成员。</EmptyState>}
    </div>
  );
}
