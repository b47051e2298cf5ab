/*
 * Renders the confirmed opportunity that the studio has opened: its goal, its action list, what it
 * brings into the form, and one link onward. The wording turns on two questions: whether the brief
 * is already implemented, and whether revisionTargetOf finds a product to revise. It keeps no
 * state; the brief and its boundary text arrive from useProductStudio through the page.
 */
import { Facts, MarkedList, Note, SectionHeading } from '../../../kit/blocks.tsx';
import { ButtonLink } from '../../../kit/controls.tsx';
import { labelOf } from '../../../lib/labels.ts';
import { forApplication } from '../../../lib/navigation.ts';
import { type OpportunityBrief, signalSizeOf } from '../../../lib/opportunities.ts';
import { revisionTargetOf } from './product-form.ts';
import type { OpenBrief } from './use-product-studio.ts';

const signalKindLabels = { scenario: '场景', region: '地区' };

/**
 * Implemented is tested first, so a brief that already has its draft reads that way even when its
 * target product is published or paused.
 */
function stateOf(brief: OpportunityBrief): string {
  if (brief.status === 'implemented') return '产品草稿已生成';
  const target = revisionTargetOf(brief);
  return target ? `升级 ${target.productCode}` : '正在受控实施';
}

/**
 * A revision target wins over the signal type, because prefill then starts from that product's
 * facts. A priority signal adds no field in signalFacts, hence its separate wording. Wallet has no
 * entry in signalKindLabels, so its word is passed to labelOf separately.
 */
function carriedOver(brief: OpportunityBrief): string {
  const target = revisionTargetOf(brief);
  if (target) return `${target.productCode} 当前公开事实 + ${brief.signalLabel}信号`;
  if (brief.signalType === 'priority') return '需求方向（不写入产品事实）';
  return `${brief.signalLabel} · ${labelOf(signalKindLabels, brief.signalType, '钱包')}`;
}

export function BriefPanel({ brief, boundary, applicationId }: OpenBrief & { applicationId: string }) {
  const reminder = revisionTargetOf(brief)
    ? '现有字段来自当前产品，并非新事实；保存前仍需逐项确认。原产品在新版本审核通过前保持不变。'
    : '网络、卡形态、币种、费率、限额、优势、限制和交接地址仍需人工据实填写。';
  return (
    <section className={`catalog-opportunity status-${brief.status} card`}>
      <SectionHeading eyebrow={`CONFIRMED OPPORTUNITY · ${brief.opportunityCode}`} title={brief.proposal.title}>
        <span className="chip good">{stateOf(brief)}</span>
      </SectionHeading>
      <div className="columns">
        <div className="well">
          <small>为什么做</small>
          <strong>{brief.proposal.objective}</strong>
          <Facts
            items={[
              ['匿名信号', brief.signalLabel],
              ['信号规模', signalSizeOf(brief)],
              ['参考产品', brief.targetProduct?.name ?? '新产品'],
            ]}
          />
        </div>
        <div className="well">
          <small>实施清单</small>
          <MarkedList ordered items={brief.proposal.actions} />
        </div>
      </div>
      <footer className="stack">
        <Facts items={[['PAMU 已带入', carriedOver(brief)]]} />
        <Note mark="i">{`${boundary} ${reminder}`}</Note>
        {brief.status === 'implemented' ? (
          <ButtonLink href={`#product-${brief.implementationProductId}`}>
            {`查看 ${brief.implementationProduct?.productCode ?? '产品草稿'}`}
          </ButtonLink>
        ) : (
          <ButtonLink href={forApplication('/quelm/provider/demand', applicationId)}>返回需求雷达</ButtonLink>
        )}
      </footer>
    </section>
  );
}
