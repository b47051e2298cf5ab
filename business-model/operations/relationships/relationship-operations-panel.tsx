/*
 * Puts together the page for parties and their relationships or positions, depending on the page
 * id. The desk loads the network and runs the actions, and after a load it hands the data to
 * fillChoices so that the forms can suggest parties. The same desk and project go to every form,
 * so they share one busy state and one pair of messages in the header.
 */
import { GitBranch, Network, Plus, Users } from 'lucide-react';
import { useState } from 'react';
import type { PanelProps } from '../../back-office/panel-props.ts';
import { can } from '../../domain/access-control.ts';
import { entryOf } from '../../domain/tables.ts';
import { Button } from '../../kit/controls.tsx';
import { DeskHeader } from '../shared/desk-header.tsx';
import { useDesk } from '../shared/use-desk.ts';
import { emptyNetwork, loadNetwork, pageDefaultRelationship } from './network.ts';
import { PartyCards, PartyForm } from './parties.tsx';
import { PlacementTable, PositionForm } from './placements.tsx';
import { RelationshipForm, RelationshipTable } from './relationships.tsx';
import { useNetworkForms } from './use-network-forms.ts';

const POSITION_PAGES = ['positions', 'placement-tree'];

function markOf(pageId: string) {
  // Position pages are tested first because placement-tree would also match the pattern below.
  // There, tree and ownership match anywhere in the id, while channel-hierarchy has to be the
  // whole of it; regions matches nothing and gets Users.
  if (POSITION_PAGES.includes(pageId)) return Network;
  return /tree|ownership|^channel-hierarchy$/.test(pageId) ? GitBranch : Users;
}

export function RelationshipOperationsPanel({
  project,
  pageId,
  activeMember,
}: Pick<PanelProps, 'project' | 'pageId' | 'activeMember'>) {
  const [showPartyForm, setShowPartyForm] = useState(false);
  const { partyForm, relationForm, positionForm, fillChoices } = useNetworkForms(pageId);
  const desk = useDesk({
    panel: 'network',
    project,
    activeMember,
    initial: emptyNetwork,
    read: () => loadNetwork(project),
    loadFailure: '主体与关系数据加载失败',
    onLoaded: fillChoices,
  });
  const { parties, relationships } = desk.data;
  const section = { project, desk };
  const mayManage = can(activeMember, 'business.operations.manage');
  const onPositionPage = POSITION_PAGES.includes(pageId);
  const pageType = entryOf(pageDefaultRelationship, pageId);
  // A page without a default type lets every relationship through, while regions keeps only
  // TERRITORY. The header counts from this filtered list, leaving out those with an end date.
  const visible = relationships.filter(({ type }) => !pageType || type === pageType);

  const formToggle = (
    <Button tone="primary" onClick={() => setShowPartyForm(!showPartyForm)}>
      <Plus size={14} />
      新增主体
    </Button>
  );

  // A position needs one party as its owner, a relationship two different ones, hence the limits
  // of 0 and 1 on the forms below.
  return (
    <div className="stack">
      <DeskHeader
        icon={markOf(pageId)}
        title={onPositionPage ? '实名主体与经营位置' : '主体与生效关系'}
        note={`${parties.length} 个主体 · ${visible.filter(({ endsAt }) => !endsAt).length} 条有效关系`}
        action={mayManage && formToggle}
        {...desk.header}
      />
      {mayManage && showPartyForm && <PartyForm {...section} form={partyForm} />}
      <PartyCards parties={parties} />
      {onPositionPage ? (
        <>
          {mayManage && parties.length > 0 && <PositionForm {...section} form={positionForm} />}
          <PlacementTable network={desk.data} />
        </>
      ) : (
        <>
          {mayManage && parties.length > 1 && <RelationshipForm {...section} form={relationForm} />}
          <RelationshipTable {...section} relationships={visible} mayManage={mayManage} />
        </>
      )}
    </div>
  );
}
