/*
 * Creates binary positions, places them in the tree and lists the placements made. The form turns
 * one click into two requests, run as a single desk task. The table joins each placement to its
 * position and then to the owning party by id, using only the lists of the loaded network.
 */
import { api } from '../../api/api.ts';
import { type BinaryPlacement, positionName, type Side } from '../../domain/party.ts';
import { scopeOf } from '../../domain/project.ts';
import { entryOf } from '../../domain/tables.ts';
import { partyOptions, positionOptions } from '../../kit/choices.ts';
import { Button, Field, optionsOf, Select } from '../../kit/controls.tsx';
import { formatDate } from '../../kit/format.ts';
import { Card, type Column, Table } from '../../kit/layout.tsx';
import { idOf } from '../shared/cells.tsx';
import type { Network, NetworkSection } from './network.ts';
import type { NetworkForms } from './use-network-forms.ts';

/**
 * Used both as the placeholder of the parent choice and in the table, so a position without a
 * parent reads the same in both.
 */
const ROOT = '根位置';
const sideLabels: Record<Side, string> = { LEFT: '左区', RIGHT: '右区' };

export function PositionForm({ project, desk, form }: NetworkSection & { form: NetworkForms['positionForm'] }) {
  const { values, bind } = form;
  const { ownerPartyId, label, parentPositionId, side } = values;

  async function createPositionAndPlacement() {
    // The position has to exist first, because the placement refers to the id that this call
    // returns.
    const position = await api.createBinaryPosition({ ...scopeOf(project), ownerPartyId, label });
    // A side has meaning only under a parent. With parent p1 and side LEFT both are sent; with an
    // empty parent neither is, although the form still holds a side. The side choice is hidden in
    // the same case.
    const place = parentPositionId ? { parentPositionId, side } : {};
    return api.placeBinaryPosition({ ...scopeOf(project), positionId: position.id, ...place });
  }

  return (
    <Card title="创建并安置经营位置">
      <div className="form-grid">
        <Select label="实名主体" options={partyOptions(desk.data.parties)} {...bind('ownerPartyId')} />
        <Field label="位置名称" {...bind('label')} />
        <Select
          label="上级位置"
          placeholder={ROOT}
          options={positionOptions(desk.data)}
          {...bind('parentPositionId')}
        />
        {parentPositionId !== '' && <Select label="左右区" options={optionsOf(sideLabels)} {...bind('side')} />}
        <Button
          tone="primary"
          disabled={desk.busy || !ownerPartyId || !label.trim()}
          onClick={() => desk.perform('position', '经营位置已创建并完成不可变安置', createPositionAndPlacement)}
        >
          创建并安置
        </Button>
      </div>
    </Card>
  );
}

export function PlacementTable({ network: { parties, positions, placements } }: { network: Network }) {
  const findPosition = (positionId: string) => positions.find(({ id }) => id === positionId);

  // Gives undefined for a position that is not in the list, which lets the first column fall back
  // to the raw id.
  function nameOf(positionId: string): string | undefined {
    const position = findPosition(positionId);
    return position && positionName(parties, position);
  }

  // The dash stands for an unknown position. A known position whose owner is not among the parties
  // gives undefined instead.
  function ownerOf({ positionId }: BinaryPlacement): string | undefined {
    const position = findPosition(positionId);
    return position ? parties.find(({ id }) => id === position.ownerPartyId)?.displayName : '—';
  }

  // The side defaults to '' so that the lookup has a string to work with; it matches no label, and
  // the cell shows a dash.
  const columns: Column<BinaryPlacement>[] = [
    { label: '经营位置', cell: ({ positionId }) => nameOf(positionId) ?? positionId },
    { label: '实名主体', cell: ownerOf },
    { label: '上级位置', cell: ({ parentPositionId }) => (parentPositionId ? nameOf(parentPositionId) : ROOT) },
    { label: '区位', cell: ({ side = '' }) => entryOf(sideLabels, side) ?? '—' },
    { label: '溢出深度', cell: ({ spilloverDepth }) => spilloverDepth },
    { label: '安置时间', cell: ({ placedAt }) => formatDate(placedAt, 'dateTime') },
  ];

  return (
    <div className="card">
      <Table columns={columns} rows={placements} rowKey={idOf} empty="尚无安置记录。" />
    </div>
  );
}
