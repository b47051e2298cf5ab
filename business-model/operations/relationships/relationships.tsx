/*
 * Creates relationships between two parties, lists them and ends those that are still open. Both
 * the form and the table send their requests through the desk, which they also ask whether
 * something is running. The caller decides which relationships are listed and whether the member
 * may end them, so the table does no filtering of its own.
 */
import { api } from '../../api/api.ts';
import { partyName, type Relationship } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { entryOf } from '../../domain/tables.ts';
import { partyOptions } from '../../kit/choices.ts';
import { Button, Field, optionsOf, Select } from '../../kit/controls.tsx';
import { formatDate } from '../../kit/format.ts';
import { Card, Chip, type Column, Table } from '../../kit/layout.tsx';
import { idOf } from '../shared/cells.tsx';
import { type NetworkSection, relationshipLabels } from './network.ts';
import type { NetworkForms } from './use-network-forms.ts';

export function RelationshipForm({ project, desk, form }: NetworkSection & { form: NetworkForms['relationForm'] }) {
  const { values, bind } = form;
  const parties = partyOptions(desk.data.parties);
  // A party cannot be related to itself. Two unfilled ends are equal as well, so they also keep
  // the button disabled, as does a reason made of spaces.
  const complete = values.fromPartyId !== values.toPartyId && values.reason.trim();
  // Every form value is spread into the request, so a field added to the relation form is sent
  // too. The reason goes out as typed, since the trim above serves only as a test.
  const create = () => api.createRelationship({ ...scopeOf(project), ...values });

  return (
    <Card title="建立带生效时间的关系">
      <div className="form-grid">
        <div className="wide">
          <Select label="关系类型" options={optionsOf(relationshipLabels)} {...bind('type')} />
        </div>
        <Select label="来源主体" options={parties} {...bind('fromPartyId')} />
        <Select label="目标主体" options={parties} {...bind('toPartyId')} />
        <div className="wide">
          <Field label="变更原因" {...bind('reason')} />
        </div>
        <Button
          tone="primary"
          disabled={desk.busy || !complete}
          onClick={() => desk.perform('relation', '业务关系已生效', create)}
        >
          建立关系
        </Button>
      </div>
    </Card>
  );
}

interface TableProps extends NetworkSection {
  relationships: Relationship[];
  mayManage: boolean;
}

export function RelationshipTable({ project, desk, relationships, mayManage }: TableProps) {
  const { parties } = desk.data;

  function endButton({ id, endsAt }: Relationship) {
    // Any end date removes the button, even one that lies ahead, so a relationship offers this
    // action only while it has no end.
    if (!mayManage || endsAt) return '—';
    const end = () => api.endRelationship(id, project.tenantId, project.id);
    // The id in the key tells the rows' actions apart, while desk.busy disables the buttons of all
    // rows as long as any action runs.
    return (
      <Button tone="danger" disabled={desk.busy} onClick={() => desk.perform(`end-${id}`, '关系已按历史方式结束', end)}>
        结束关系
      </Button>
    );
  }

  const columns: Column<Relationship>[] = [
    { label: '关系', cell: ({ type }) => <Chip tone="ready">{entryOf(relationshipLabels, type)}</Chip> },
    { label: '来源主体', cell: ({ fromPartyId }) => partyName(parties, fromPartyId) },
    { label: '目标主体', cell: ({ toPartyId }) => partyName(parties, toPartyId) },
    { label: '开始', cell: ({ startsAt }) => formatDate(startsAt, 'dateTime') },
    { label: '结束/状态', cell: ({ endsAt }) => (endsAt ? formatDate(endsAt, 'dateTime') : '有效') },
    { label: '原因', cell: ({ reason }) => reason },
    { label: '操作', cell: endButton },
  ];

  return (
    <div className="card stacked-rows">
      <Table columns={columns} rows={relationships} rowKey={idOf} empty="尚无该类型的正式关系记录。" />
    </div>
  );
}
