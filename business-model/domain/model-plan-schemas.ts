/*
 * Describes, for each model type, how the plan designer lays out its parameters and which of them
 * are payout rates. It is constant data tied to the field definitions by key alone:
 * groupPlanFields looks up each section's keys among a project's fields, and payoutRateCeiling
 * reads the rate keys from its configuration. Labels, limits and values live with the fields, so a
 * change to a key has to be made here as well as there.
 */
import type { ModelType } from './project.ts';

/**
 * Layout only: a section names its fields and holds neither definitions nor values.
 */
export interface ModelPlanSection {
  /**
   * Distinguishes a section within its own model only, since 'feature-selection' occurs in
   * several. The id 'custom' is the one groupPlanFields gives to its extra section, so a section
   * added here needs another.
   */
  id: string;
  title: string;
  description: string;
  /**
   * The order here is the order in which groupPlanFields returns the fields. The keys are plain
   * strings, so the compiler does not catch a misspelt one; the lookup finds no field for it and
   * the section comes out shorter.
   */
  fieldKeys: readonly string[];
}

/** How the plan designer groups a model's parameters. The parameters themselves come with each project. */
export interface ModelPlanSchema {
  /**
   * Repeats the key under which the schema is stored, so that a schema passed around by itself
   * still tells its model. The two must agree.
   */
  modelType: ModelType;
  title: string;
  purpose: string;
  /** "operational": a formal executor is connected; "schema_ready": only the parameter schema is. */
  executionStatus: 'operational' | 'schema_ready';
  /** The parameters that are direct payout rates, in percent. */
  payoutRateKeys: readonly string[];
  /**
   * Sentences for people, with no key or condition attached that code could evaluate.
   */
  guardrails: readonly string[];
  /**
   * Kept in this order by groupPlanFields, which puts the section for unlisted fields after the
   * last one.
   */
  sections: readonly ModelPlanSection[];
}

/**
 * The Record type demands an entry for each member of modelTypes, so a new model type does not
 * compile until it has a schema here. The same key may serve several models, as rankCount and
 * periodCap do, but within one model it belongs to a single section. Each payout rate key also
 * appears in one of its model's sections, so the rate can be edited there. Rates that act as a
 * limit or a discount, such as maximumPayoutRate and baseDiscountRate, stay out of payoutRateKeys
 * because the keys named there are added together.
 */
export const modelPlanDesignerSchemas: Record<ModelType, ModelPlanSchema> = {
  experience_partner: {
    modelType: 'experience_partner',
    title: '体验零售与事业伙伴制度',
    purpose: '冻结客户保护、伙伴晋升、个人零售、合格部门和门店服务的制度边界。',
    executionStatus: 'operational',
    payoutRateKeys: ['personalRetailRate', 'storeServiceRate'],
    guardrails: [
      '客户归属变更必须留存生效时间和原因',
      '个人零售与门店服务不得对同一服务事实重复计奖',
      '退款必须按原制度版本回溯冲回',
    ],
    sections: [
      {
        id: 'attribution',
        title: '客户归因与保护',
        description: '定义新客户在推荐、顾问和门店之间的默认保护边界。',
        fieldKeys: ['customerProtectionDays'],
      },
      {
        id: 'feature-selection',
        title: '算法功能选择',
        description: '每项功能均可明确选择加入或不加入；加入后才展开对应参数。',
        fieldKeys: ['personalTierEnabled', 'differentialEnabled', 'generationEnabled', 'storeServiceEnabled'],
      },
      {
        id: 'organization',
        title: '伙伴晋升与合格部门',
        description: '定义伙伴等级、管理深度和不合格层压缩方式。',
        fieldKeys: ['rankCount', 'managementDepth', 'compression'],
      },
      {
        id: 'reward-risk',
        title: '奖励与封顶',
        description: '控制个人与级差比例、门店服务和单周期综合支出上限。',
        fieldKeys: ['personalRetailRate', 'storeServiceRate', 'periodCap'],
      },
    ],
  },
  health_community: {
    modelType: 'health_community',
    title: '健康顾问与社群制度',
    purpose: '冻结内容归因、客户留存、顾问职级、合格市场和动态奖金池边界。',
    executionStatus: 'schema_ready',
    payoutRateKeys: ['poolRate'],
    guardrails: [
      '奖金池资金来源必须是已实现净收入',
      '质量系数需要保存每个指标的原始快照',
      '合格市场压缩不得修改历史推荐关系',
    ],
    sections: [
      {
        id: 'feature-selection',
        title: '算法功能选择',
        description: '明确选择是否加入加权奖金池；加入后才展开池比例和质量参数。',
        fieldKeys: ['poolEnabled'],
      },
      {
        id: 'lifecycle',
        title: '获客与客户生命周期',
        description: '定义推荐归因、留存观察窗口和质量调整开关。',
        fieldKeys: ['referralWindowDays', 'retentionWindowDays', 'qualityAdjustment'],
      },
      {
        id: 'market',
        title: '顾问职级与合格市场',
        description: '定义职级数量和分支进入合格市场的最低业绩。',
        fieldKeys: ['rankCount', 'qualifiedMarketMinVolume'],
      },
      {
        id: 'pool-risk',
        title: '奖金池与封顶',
        description: '控制净收入奖金池预算和个人周期最高支出。',
        fieldKeys: ['poolRate', 'periodCap'],
      },
    ],
  },
  binary_network: {
    modelType: 'binary_network',
    title: '二叉网络制度',
    purpose: '冻结推荐树、安置树、左右匹配、培育管理奖励、封顶和版本切换策略。',
    executionStatus: 'operational',
    payoutRateKeys: ['pairingRate', 'directSponsorRate'],
    guardrails: [
      '推荐树与安置树必须独立维护',
      '每笔左右业绩消耗必须回溯到来源订单',
      '激活前必须通过沙箱试算和财务合规双审',
    ],
    sections: [
      {
        id: 'feature-selection',
        title: '算法功能选择',
        description: '分别选择左右碰对、直接推荐、培育代和管理代是否加入制度。',
        fieldKeys: ['pairingEnabled', 'directSponsorEnabled', 'cultivationEnabled', 'managementEnabled'],
      },
      {
        id: 'pairing',
        title: '左右匹配',
        description: '定义匹配比例、奖励、结转和结算频率。',
        fieldKeys: ['pairingRatio', 'pairingRate', 'carryForward', 'settlementCycle'],
      },
      {
        id: 'sponsor',
        title: '推荐、培育与管理',
        description: '定义推荐资格、培育代、管理职级和压缩规则。',
        fieldKeys: [
          'directSponsorRate',
          'sponsorPersonalPvMin',
          'cultivationDepth',
          'cultivationCompression',
          'managementRankCount',
          'managementCompression',
        ],
      },
      {
        id: 'risk',
        title: '位置、封顶与版本切换',
        description: '定义位置数量、滑落、综合封顶、拨出率和历史结转迁移。',
        fieldKeys: [
          'periodCap',
          'identityTotalPeriodCap',
          'maximumPayoutRate',
          'carryTransitionPolicy',
          'spillover',
          'maxPositionsPerIdentity',
        ],
      },
    ],
  },
  channel_project: {
    modelType: 'channel_project',
    title: '授权渠道与项目销售制度',
    purpose: '冻结渠道准入、项目保护、价格权限、终端销售凭证、返利和 MDF 预算。',
    executionStatus: 'operational',
    payoutRateKeys: ['rebatePoolRate', 'mdfRate'],
    guardrails: [
      '项目保护必须经过查重和证据审核',
      '项目特价不得低于未经授权的最低价格',
      '返利和 MDF 必须分别核算、分别审批',
    ],
    sections: [
      {
        id: 'protection',
        title: '伙伴准入与项目保护',
        description: '定义渠道等级、项目保护期和区域独家授权开关。',
        fieldKeys: ['partnerTierCount', 'dealProtectionDays', 'regionalExclusivity'],
      },
      {
        id: 'pricing',
        title: '渠道价格',
        description: '控制标准渠道价相对目录价的基础折扣边界。',
        fieldKeys: ['baseDiscountRate'],
      },
      {
        id: 'incentive',
        title: '返利与市场基金',
        description: '定义返利预算、MDF 预算和终端销售凭证要求。',
        fieldKeys: ['rebatePoolRate', 'mdfRate', 'sellOutRequired'],
      },
    ],
  },
  merchant_points: {
    modelType: 'merchant_points',
    title: '区域商户与消费积分制度',
    purpose: '冻结商户让利、BD 激活、区域分成、积分负债覆盖和退款冲回边界。',
    executionStatus: 'schema_ready',
    payoutRateKeys: ['regionalShareRate'],
    guardrails: [
      '积分发行必须有可核验的资金或资产覆盖',
      'BD 激活奖励必须依赖审核通过后的首笔真实交易',
      '退款必须同步冲回积分、BD 奖励和区域分成',
    ],
    sections: [
      {
        id: 'economics',
        title: '商户交易经济',
        description: '定义商户让利和完成真实激活后可支付的 BD 固定奖励。',
        fieldKeys: ['merchantConcessionRate', 'bdActivationReward'],
      },
      {
        id: 'liability',
        title: '积分负债',
        description: '定义积分负债覆盖、有效期和退款自动冲回。',
        fieldKeys: ['pointLiabilityCoverage', 'pointExpiryDays', 'refundClawback'],
      },
      {
        id: 'settlement',
        title: '区域分成与结算',
        description: '控制区域净收入分成上限和商户结算频率。',
        fieldKeys: ['regionalShareRate', 'settlementCycle'],
      },
    ],
  },
};
