/*
 * Supplies the privacy notice's fixed wording and consent version to LegalDocument, so this module
 * keeps no state and sends no requests.
 */
import { PRIVACY_VERSION } from '../../runtime/consent-versions.ts';
import { LegalDocument, type LegalSection } from './legal-document.tsx';

/**
 * Each section is a pair with the heading first and its body second, and the array order is the
 * order handed to LegalDocument.
 */
const privacySections: LegalSection[] = [
  [
    '默认不保存原始描述',
    '你的原始消费描述只用于当前会话的理解，默认不写入PAMU数据库。只有你主动保存任务时，确认后的结构化条件才会按界面显示的期限保留。',
  ],
  ['最小账户', '账户只需要可信身份网关提供的稳定用户编号、邮箱、显示名称和同意版本。PAMU不创建也不保存登录密码。'],
  [
    '明确保存的内容',
    'PAMU可以保存你创建的结构化任务、守望状态、产品选择凭证，以及这些操作的最小审计数据。凭证包含产品快照、公开证据和到期时间。',
  ],
  [
    '不会进入PAMU的数据',
    '请不要向PAMU提供KYC文件、卡号、CVV、钱包余额、助记词、充值凭证或卡商账户密码。开卡与资金数据只留在你选择的卡商处。',
  ],
  [
    '用户控制',
    '你可以在“我的PAMU”即时下载数据副本、单条删除、清空任务或注销账户。删除PAMU数据不会删除卡商持有的数据，后者需要向卡商提出。',
  ],
  [
    '卡商看到什么',
    '卡商默认只能看到匿名聚合的需求，以及你主动交接时携带的PAMU来源标记和公开产品编号。卡商看不到原始描述、精确预算或涉及其他卡商的选择。',
  ],
];

/**
 * The version is imported rather than typed beside the text, so a change of wording here does not
 * change it.
 */
export function PrivacyPage() {
  return (
    <LegalDocument
      caption="MINIMUM PRIVACY"
      version={PRIVACY_VERSION}
      title="最小隐私说明"
      lead="我们不要求你相信一句“保护隐私”的承诺，而是把保存边界和删除按钮直接放在你面前。"
      sections={privacySections}
      closing="注册前，你可以先浏览和比较产品，不需要建立账户。"
      otherDocument={['查看服务边界说明 →', '/legal/terms']}
    />
  );
}
