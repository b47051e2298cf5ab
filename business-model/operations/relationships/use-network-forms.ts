import type { Side } from '../../domain/party.ts';
import { entryOf } from '../../domain/tables.ts';
import { useForm } from '../../kit/use-form.ts';
import { chosenOr } from '../shared/options.ts';
import { type Network, pageDefaultRelationship } from './network.ts';

export type NetworkForms = ReturnType<typeof useNetworkForms>;

/** The three forms outlast a change of page, so their types start as those of the page that was opened first. */
export function useNetworkForms(pageId: string) {
  const party = useForm({
    open: false,
    type: pageId === 'merchants' ? 'merchant' : 'individual',
    displayName: '',
    externalRef: '',
  });
  const relation = useForm({
    type: entryOf(pageDefaultRelationship, pageId) ?? 'SPONSOR',
    fromPartyId: '',
    toPartyId: '',
    reason: '经授权的后台业务配置',
  });
  const position = useForm({ ownerPartyId: '', label: '经营位置', parentPositionId: '', side: 'LEFT' as Side });

  function fillChoices({ parties: [first, second] }: Network): void {
    const { fromPartyId, toPartyId } = relation.values;
    relation.update({ fromPartyId: chosenOr(fromPartyId, first), toPartyId: chosenOr(toPartyId, second) });
    position.update({ ownerPartyId: chosenOr(position.values.ownerPartyId, first) });
  }

  return { party, relation, position, fillChoices };
}
