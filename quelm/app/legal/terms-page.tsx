/*
 * Supplies the service boundary statement's fixed wording and consent version to LegalDocument,
 * the component that the privacy page also fills.
 */
import { TERMS_VERSION } from '../../runtime/consent-versions.ts';
import { LegalDocument, type LegalSection } from './legal-document.tsx';

/**
 * Pairs run heading first, body second, and are passed on unchanged.
 */
const termsSections: LegalSection[] = [
  [
    'PAMU做什么',
    'PAMU把你给出的消费目标转换为结构化条件，筛选已发布的产品目录，展示费用、能力、限制与公开证据，并在你明确确认后建立短期有效的选择凭证。',
  ],
  [
    'PAMU不做什么',
    'PAMU不发卡、不托管资金，不保存卡号、助记词、钱包余额或KYC原件，也从不替你付款。发卡、身份审核、充值、退款和钱包激活都在你选择的卡商处完成。',
  ],
  [
    '推荐与决定',
    '排序用于减轻阅读负担，不构成保证；确认前你可以核对来源与限制。没有证据完整的产品时，PAMU会如实显示空结果，最终选择始终由你作出。',
  ],
  [
    '产品变化',
    '卡商的费率、地区、移动钱包能力和交接地址都可能变化。证据变化、产品版本变化或凭证到期后，你需要重新确认。',
  ],
  [
    '账户与退出',
    '你可以先浏览，在保存任务或建立凭证时再建立最小账户。PAMU内的数据可以在“我的PAMU”导出或删除，这不会删除卡商持有的数据。',
  ],
];

/**
 * The version has its own constant, separate from the privacy one, and editing the sections leaves
 * it as it is.
 */
export function TermsPage() {
  return (
    <LegalDocument
      caption="SERVICE BOUNDARY"
      version={TERMS_VERSION}
      title="服务边界说明"
      lead="PAMU帮助你看清选择，但从不托管资金、不替你开卡，也不替你付款。"
      sections={termsSections}
      closing="继续注册表示你确认理解上述产品边界。"
      otherDocument={['查看最小隐私说明 →', '/legal/privacy']}
    />
  );
}
