/*
 * Supplies the Chinese and English display texts of the standard templates, nested by model type,
 * then parameter key, then option value. `field` builds each parameter entry, and the whole table
 * is plain data made once when the module loads. The Chinese half is more than a text to show:
 * builder-locale.ts passes each pair to `exact`, which gives the English half only if the
 * template's own text equals the Chinese one character for character. Whoever rewords a Chinese
 * text in a template must therefore reword it here too, or the English display silently falls back
 * to Chinese.
 */
import type { TextPair } from './display-locale.ts';
import type { ModelType } from './project.ts';

/**
 * Holds the texts of one parameter and nothing else. Its key, input type and list of options come
 * from the template's own `TemplateField`, so an entry here can't add a parameter or an option to
 * a form; it can only translate what the template already has. The type stays private to this
 * module, and other modules reach it through `CatalogModel`.
 */
interface CatalogField {
  /**
   * The order within the pair matters: index 0 is compared with the template's label, index 1 is
   * what English readers get. For `customerProtectionDays`, a label of '客户保护期' becomes 'Customer
   * protection period', while '客户保护期限' stays as it is, because it no longer equals the first half.
   */
  label: TextPair;
  /**
   * Matched on its own, apart from the label. If somebody has edited only the description, the
   * label is still translated and the edited description is shown unchanged, so one field can
   * appear in two languages.
   */
  description: TextPair;
  /** By option value. */
  options: Record<string, TextPair>;
}

/**
 * One template's texts. The short name isn't among them: `displayModelTemplate` gets it through
 * `displayTemplate`, from a table in display-locale.ts, so a new model type needs an entry in both
 * places. Both tables are typed as a `Record` over `ModelType`, which makes the compiler report a
 * model type that either one lacks.
 */
export interface CatalogModel {
  /**
   * Must equal the template's full name in its first half. The name and the description are
   * compared separately, so a change to one doesn't stop the translation of the other.
   */
  name: TextPair;
  description: TextPair;
  /**
   * Keyed by the `key` of the template's field. Keys are unique only within one model:
   * `settlementCycle` is the pairing cycle in `binary_network` but the merchant cycle in
   * `merchant_points`, and `rankCount` also differs between two models. A lookup must therefore
   * pick the model first. The keys are plain strings, so the compiler doesn't notice a misspelt or
   * forgotten one; that field simply keeps the template's own text in English.
   */
  fields: Record<string, CatalogField>;
}

/**
 * Most parameters are numbers or switches without named choices, hence the empty default for
 * `options`. It keeps `options` an object in each entry, so `displayModelField` can look up an
 * option value without first testing whether there is a table. Where options are given, their keys
 * must equal the option values as strings: '30' for 30 days, '1:2' for a ratio, 't1' for T+1. A
 * value without a key keeps the label that the template gave it.
 */
function field(label: TextPair, description: TextPair, options: CatalogField['options'] = {}): CatalogField {
  // The pairs go in as they are, without a check that either half is filled. The default object is
  // made anew for each call, so entries without options don't share one.
  return { label, description, options };
}

/** The texts of the five standard templates and their parameters, in Chinese and English. */
export const catalog: Record<ModelType, CatalogModel> = {
  experience_partner: {
    name: ['体验零售与事业伙伴模型', 'Experience retail and business partner model'],
    description: [
      '覆盖体验获客、客户保护、伙伴晋升、级差与门店服务收益。',
      'Covers trial-led acquisition, customer protection, partner ranks, differentials and store service earnings.',
    ],
    fields: {
      personalTierEnabled: field(
        ['个人阶梯功能', 'Personal tier rewards'],
        ['按个人业绩所在阶梯计发零售收益。', 'Pays retail earnings by the tier that personal volume reaches.'],
      ),
      differentialEnabled: field(
        ['路径级差功能', 'Path differential rewards'],
        ['沿推荐路径计发等级之间的比例差额。', 'Pays the rate difference between ranks along the referral path.'],
      ),
      generationEnabled: field(
        ['合格代 / 固定代功能', 'Qualified or fixed generations'],
        ['按合格代或固定代计发管理收益。', 'Pays management earnings by qualified or fixed generations.'],
      ),
      storeServiceEnabled: field(
        ['门店服务收益功能', 'Store service earnings'],
        ['为提供服务的门店计发服务收益。', 'Pays the store that provides the service.'],
      ),
      customerProtectionDays: field(
        ['客户保护期', 'Customer protection period'],
        ['客户归因冻结后保持不变的天数。', 'Days for which a customer attribution stays unchanged.'],
      ),
      rankCount: field(
        ['事业伙伴等级数', 'Business partner ranks'],
        ['事业伙伴可以晋升的等级数量。', 'Number of ranks a business partner can reach.'],
      ),
      personalRetailRate: field(
        ['个人与级差最高比例', 'Maximum personal and differential rate'],
        ['个人零售与级差收益合计的比例上限。', 'Highest combined rate of personal retail and differential earnings.'],
      ),
      managementDepth: field(
        ['合格管理代数', 'Qualified management generations'],
        ['管理收益向下计算的合格代数。', 'Qualified generations that count for management earnings.'],
      ),
      compression: field(
        ['不合格层压缩', 'Compress unqualified levels'],
        ['跳过不合格层级，由上一合格层承接。', 'Skips unqualified levels in favour of the next qualified one.'],
      ),
      storeServiceRate: field(
        ['门店服务费上限', 'Store service fee cap'],
        ['门店服务收益占有效业绩的比例上限。', 'Highest share of eligible volume paid for store service.'],
      ),
      periodCap: field(
        ['周期综合封顶', 'Total reward cap per period'],
        ['每人每周期的收益上限，以最小币种单位计。', 'Most that one person earns per period, in minor units.'],
      ),
    },
  },
  health_community: {
    name: ['健康顾问与社群模型', 'Health advisor and community model'],
    description: [
      '覆盖内容归因、客户留存、顾问职级与加权奖金池。',
      'Covers content attribution, customer retention, advisor ranks and a weighted bonus pool.',
    ],
    fields: {
      poolEnabled: field(
        ['加权奖金池功能', 'Weighted bonus pool'],
        ['从净收入中提取奖金池并按权重分配。', 'Funds a pool from net revenue and shares it by weight.'],
      ),
      referralWindowDays: field(
        ['推荐归因窗口', 'Referral attribution window'],
        ['推荐发生后仍可归因成交的天数。', 'Days after a referral in which a sale is still attributed to it.'],
      ),
      retentionWindowDays: field(
        ['客户留存窗口', 'Customer retention window'],
        ['观察客户是否复购留存的时间范围。', 'Time over which customer retention is observed.'],
        {
          '30': ['30 天', '30 days'],
          '60': ['60 天', '60 days'],
          '90': ['90 天', '90 days'],
          '180': ['180 天', '180 days'],
        },
      ),
      rankCount: field(
        ['顾问与领导等级数', 'Advisor and leadership ranks'],
        ['顾问与领导职级的总数量。', 'Total number of advisor and leadership ranks.'],
      ),
      qualifiedMarketMinVolume: field(
        ['合格市场最低业绩', 'Minimum qualified market volume'],
        ['分支成为合格市场所需的周期业绩。', 'Volume per period that makes a branch a qualified market.'],
      ),
      poolRate: field(
        ['奖金池预算比例', 'Bonus pool budget rate'],
        ['净收入中划入奖金池的比例。', 'Share of net revenue that goes into the bonus pool.'],
      ),
      qualityAdjustment: field(
        ['启用质量系数', 'Enable quality adjustment'],
        ['按留存、合规与退款表现调整分配权重。', 'Adjusts weights by retention, compliance and refunds.'],
      ),
      periodCap: field(
        ['周期综合封顶', 'Total reward cap per period'],
        ['每人每周期的收益上限，以最小币种单位计。', 'Most that one person earns per period, in minor units.'],
      ),
    },
  },
  binary_network: {
    name: ['二叉网络市场模型', 'Binary network market model'],
    description: [
      '覆盖推荐与安置双树、左右碰对、培育与管理奖励。',
      'Covers sponsor and placement trees, pairing, and cultivation and management rewards.',
    ],
    fields: {
      pairingEnabled: field(
        ['左右区碰对功能', 'Binary pairing'],
        ['按左右两区的匹配业绩计发奖励。', 'Pays on the volume matched between the left and right legs.'],
      ),
      directSponsorEnabled: field(
        ['直接推荐收益功能', 'Direct sponsor earnings'],
        ['为直接推荐人计发推荐收益。', 'Pays the direct sponsor.'],
      ),
      cultivationEnabled: field(
        ['培育代收益功能', 'Cultivation generation earnings'],
        ['沿推荐树按合格代计发培育收益。', 'Pays qualified generations of the sponsor tree.'],
      ),
      managementEnabled: field(
        ['管理职级与管理代功能', 'Management ranks and generations'],
        ['评定管理职级并计发管理代收益。', 'Awards management ranks and pays their generations.'],
      ),
      pairingRatio: field(
        ['左右匹配比例', 'Left-to-right pairing ratio'],
        ['一次匹配消耗的左右业绩之比。', 'Ratio of left to right volume that one pair consumes.'],
        { '1:1': ['1 : 1', '1 : 1'], '1:2': ['1 : 2', '1 : 2'], '2:1': ['2 : 1', '2 : 1'] },
      ),
      pairingRate: field(
        ['匹配奖励比例', 'Pairing reward rate'],
        ['匹配业绩中作为奖励发放的比例。', 'Share of matched volume paid as a reward.'],
      ),
      carryForward: field(
        ['剩余业绩结转', 'Carry forward remaining volume'],
        ['未匹配的业绩保留到下一周期。', 'Keeps unmatched volume for the next period.'],
      ),
      periodCap: field(
        ['周期匹配封顶', 'Pairing cap per period'],
        [
          '每个位置每周期的匹配奖励上限，以最小币种单位计。',
          'Most that one position earns from pairing per period, in minor units.',
        ],
      ),
      settlementCycle: field(
        ['匹配结算周期', 'Pairing settlement cycle'],
        ['左右匹配的结算频率。', 'How often pairing is settled.'],
        { daily: ['每日', 'Daily'], weekly: ['每周', 'Weekly'], monthly: ['每月', 'Monthly'] },
      ),
      directSponsorRate: field(
        ['直接推荐奖励比例', 'Direct sponsor reward rate'],
        ['被推荐人业绩中发给推荐人的比例。', 'Share of a referral’s volume paid to the sponsor.'],
      ),
      sponsorPersonalPvMin: field(
        ['推荐收益个人 PV 资格', 'Personal PV eligibility for sponsor earnings'],
        ['领取推荐收益所需的周期个人 PV。', 'Personal PV per period needed for sponsor earnings.'],
      ),
      cultivationDepth: field(
        ['培育奖励合格代数', 'Qualified cultivation generations'],
        ['培育奖励向下计算的合格代数。', 'Qualified generations that count for cultivation rewards.'],
      ),
      cultivationCompression: field(
        ['培育代资格压缩', 'Compress unqualified cultivation generations'],
        ['计算培育代时跳过不合格成员。', 'Skips unqualified members when counting cultivation generations.'],
      ),
      managementRankCount: field(
        ['管理职级数量', 'Management rank count'],
        ['制度包含的管理职级数量。', 'Number of management ranks in the plan.'],
      ),
      managementCompression: field(
        ['管理代职级压缩', 'Compress unqualified management generations'],
        ['计算管理代时跳过未达职级的成员。', 'Skips members without a rank when counting management generations.'],
      ),
      identityTotalPeriodCap: field(
        ['身份周期综合封顶', 'Total reward cap per identity and period'],
        [
          '同一身份每周期全部奖励的上限，以最小币种单位计。',
          'Most that one identity earns per period, in minor units.',
        ],
      ),
      maximumPayoutRate: field(
        ['试算最高拨出率', 'Maximum simulation payout rate'],
        ['试算拨出率超过该值时不能通过闸门。', 'A simulation that pays out more than this fails the gate.'],
      ),
      carryTransitionPolicy: field(
        ['制度切换结转策略', 'Carryover policy on plan change'],
        ['切换制度时如何处理未消耗的结转业绩。', 'What becomes of carried volume when the plan changes.'],
        {
          RESET: ['新制度清零', 'Reset under the new plan'],
          MIGRATE: ['迁移未消耗来源', 'Migrate unused volume sources'],
        },
      ),
      spillover: field(
        ['自动寻找空位', 'Automatically find an open position'],
        ['指定位置已占用时向下寻找空位。', 'Looks further down when the chosen position is taken.'],
      ),
      maxPositionsPerIdentity: field(
        ['单身份最大位置数', 'Maximum positions per identity'],
        ['同一身份最多可以持有的位置数。', 'Most positions that one identity may hold.'],
      ),
    },
  },
  channel_project: {
    name: ['授权渠道与项目销售模型', 'Authorized channel and project sales model'],
    description: [
      '覆盖渠道准入、项目报备、报价、返利与市场发展基金。',
      'Covers partner onboarding, deal registration, quotes, rebates and market development funds.',
    ],
    fields: {
      dealProtectionDays: field(
        ['项目保护期', 'Project protection period'],
        ['报备项目获批后受保护的天数。', 'Days for which an approved deal is protected.'],
      ),
      partnerTierCount: field(
        ['渠道伙伴等级数', 'Channel partner tiers'],
        ['渠道伙伴划分的等级数量。', 'Number of tiers that partners are divided into.'],
      ),
      baseDiscountRate: field(
        ['基础渠道折扣上限', 'Base channel discount cap'],
        ['渠道价相对目录价的基础折扣上限。', 'Highest base discount on the list price.'],
      ),
      rebatePoolRate: field(
        ['年度返利预算比例', 'Annual rebate budget rate'],
        ['渠道净收入中用于返利的预算比例。', 'Share of net channel revenue budgeted for rebates.'],
      ),
      mdfRate: field(
        ['市场发展基金比例', 'Market development fund rate'],
        ['渠道净收入中用于市场活动的预算比例。', 'Share of net channel revenue budgeted for marketing.'],
      ),
      sellOutRequired: field(
        ['返利要求终端销售', 'Require sell-out for rebates'],
        ['只有具备终端销售凭证的收入参与返利。', 'Only revenue with proof of sell-out earns rebates.'],
      ),
      regionalExclusivity: field(
        ['启用区域独家保护', 'Enable regional exclusivity'],
        ['同一区域与产品线只授权一个伙伴。', 'Authorizes one partner per territory and product line.'],
      ),
    },
  },
  merchant_points: {
    name: ['区域商户与消费积分模型', 'Regional merchant and consumer points model'],
    description: [
      '覆盖商户让利、消费积分、BD 激活与区域分成。',
      'Covers merchant contributions, consumer points, BD activation and regional shares.',
    ],
    fields: {
      merchantConcessionRate: field(
        ['商户默认让利比例', 'Default merchant contribution rate'],
        ['商户每笔交易默认让出的比例。', 'Share of each payment that a merchant contributes by default.'],
      ),
      pointLiabilityCoverage: field(
        ['积分负债最低覆盖率', 'Minimum points liability coverage'],
        ['专项资金对未履约积分的最低覆盖比例。', 'Least share of outstanding points that funding must cover.'],
      ),
      regionalShareRate: field(
        ['区域净收入分成上限', 'Regional net revenue share cap'],
        ['平台净收入中分给区域的比例上限。', 'Highest share of net platform revenue paid to a region.'],
      ),
      bdActivationReward: field(
        ['商户激活奖励', 'Merchant activation reward'],
        [
          '商户完成首笔真实交易后发给 BD 的奖励，以最小币种单位计。',
          'Paid to the BD after a merchant’s first real payment, in minor units.',
        ],
      ),
      pointExpiryDays: field(
        ['积分有效期', 'Points validity period'],
        ['积分自发行起的有效天数。', 'Days for which points are valid after issue.'],
      ),
      refundClawback: field(
        ['退款自动冲回', 'Automatic refund clawback'],
        ['退款时同步冲回积分与分成。', 'Reverses points and shares along with a refund.'],
      ),
      settlementCycle: field(
        ['商户结算周期', 'Merchant settlement cycle'],
        ['商户应付款的结算频率。', 'How often merchant payables are settled.'],
        { t1: ['T+1', 'T+1'], weekly: ['每周', 'Weekly'], monthly: ['每月', 'Monthly'] },
      ),
    },
  },
};
