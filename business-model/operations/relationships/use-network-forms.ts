/*
 * Holds the values of the party, relationship and position forms in one hook, and offers a
 * function that suggests parties once the network has loaded.
 */
import type { Side } from '../../domain/party.ts';
import { entryOf } from '../../domain/tables.ts';
import { chosenOr } from '../../kit/choices.ts';
import { useForm } from '../../kit/use-form.ts';
import { type Network, pageDefaultRelationship } from './network.ts';

export type NetworkForms = ReturnType<typeof useNetworkForms>;

/** The three forms outlast a change of page, so their types start as those of the page that was opened first. */
export function useNetworkForms(pageId: string) {
  const partyForm = useForm({
    type: pageId === 'merchants' ? 'merchant' : 'individual',
    displayName: '',
    externalRef: '',
  });
  const relationForm = useForm({
    type: entryOf(pageDefaultRelationship, pageId) ?? 'SPONSOR',
    fromPartyId: '',
    toPartyId: '',
    reason: '经授权的后台业务配置',
  });
  // Without the cast the side would be inferred as a plain string and lose its limit to the two
  // sides.
  const positionForm = useForm({ ownerPartyId: '', label: '经营位置', parentPositionId: '', side: 'LEFT' as Side });

  // With parties A and B the source is offered A and the target B, so the suggested ends differ.
  // With a single party there is no suggestion for the target.
  function fillChoices({ parties: [first, second] }: Network): void {
    relationForm.update(({ fromPartyId, toPartyId }) => ({
      fromPartyId: chosenOr(fromPartyId, first),
      toPartyId: chosenOr(toPartyId, second),
    }));
    positionForm.update(({ ownerPartyId }) => ({ ownerPartyId: chosenOr(ownerPartyId, first) }));
  }

  return { partyForm, relationForm, positionForm, fillChoices };
}
