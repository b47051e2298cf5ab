import type { PanelProps } from '../../back-office/panel-props.ts';
import { can } from '../../domain/access-control.ts';
import { useDesk } from '../shared/use-desk.ts';
import { emptyBooks, loadBooks } from './books.ts';
import { EarningLedger, VolumeLedger } from './entry-ledgers.tsx';
import { useOrderForm } from './order-form.tsx';
import { Orders } from './orders.tsx';

/** Three views of the same books. The order form lives here, so that it outlasts a look at the two ledgers. */
export function BusinessLedgerPanel({
  project,
  pageId,
  activeMember,
}: Pick<PanelProps, 'project' | 'pageId' | 'activeMember'>) {
  const form = useOrderForm();
  const desk = useDesk({
    panel: 'ledger',
    project,
    activeMember,
    initial: emptyBooks,
    read: () => loadBooks(project),
    loadFailure: '业务账本加载失败',
    onLoaded: form.fillChoices,
  });

  if (pageId === 'volume-ledger') return <VolumeLedger desk={desk} />;
  if (pageId === 'earning-ledger') return <EarningLedger desk={desk} />;
  return (
    <Orders project={project} desk={desk} form={form} mayManage={can(activeMember, 'business.operations.manage')} />
  );
}
