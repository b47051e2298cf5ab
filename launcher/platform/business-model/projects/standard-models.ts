/*
 * Defines the parameters of the five standard business models and the small builders they are
 * written with. Each builder fixes a type, a range and a default, and can tie the parameter to
 * feature switches by key. The definitions drive several other steps: they give a new project its
 * config, bound what may be saved, and tell the preflight which percentages count towards the
 * payout ceiling. A key here is therefore a contract with the code that reads the config.
 */
import type { ModelTemplate, ModelType, TemplateField } from '#business-model/domain/project.ts';

/**
 * Holds everything about a parameter except its identity and wording, so one builder call can
 * serve fields with different names.
 */
type Definition = Omit<TemplateField, 'key' | 'label' | 'description'>;

/** A parameter is in force while one of the switches named after its values is on. */
function dependingOn(switches: string[]): Partial<Definition> {
  // The two forms are exclusive: several switches go into a list, and one switch is stored alone.
  // Without switches enabledBy is undefined, which the preflight reads as always in force. The
  // names are plain strings that must equal the key of a boolean field in the same model. A
  // misspelt one raises no error, but a percentage tied to it would drop out of the payout
  // ceiling, since its switch is never found to be on.
  return switches.length > 1 ? { enabledByAny: switches } : { enabledBy: switches[0] };
}

/**
 * Marks a switch that turns a whole feature on or off, and is on by default. It is a function so
 * that each field gets an object of its own. It takes no switches, so a feature does not depend on
 * another one.
 */
const feature = (): Definition => ({ type: 'boolean', featureToggle: true, defaultValue: true });

/**
 * An ordinary yes or no setting, such as compression within a feature. Unlike a feature it has a
 * chosen default, can depend on switches and carries no feature mark.
 */
function toggle(defaultValue: boolean, ...switches: string[]): Definition {
  return { type: 'boolean', defaultValue, ...dependingOn(switches) };
}

/**
 * The keys of the labels become the stored values, so they are strings even when they look like
 * numbers: the retention window is '90', and a numeric 90 would be refused on saving. JavaScript
 * lists whole-number keys in ascending order before the others, so the windows appear as 30, 60,
 * 90 and 180 however they are written, while keys such as 'daily' keep their written order. The
 * default must be one of the keys.
 */
function choice(defaultValue: string, labels: Record<string, string>, ...switches: string[]): Definition {
  const options = Object.entries(labels).map(([value, label]) => ({ value, label }));
  return { type: 'select', defaultValue, options, ...dependingOn(switches) };
}

/**
 * A whole number within inclusive bounds. The range is passed as a pair so that the remaining
 * arguments can all be switches. A lower bound of 0, as for the cultivation depth, allows none at
 * all, while most counts start at 1.
 */
function count(defaultValue: number, [min, max]: [number, number], ...switches: string[]): Definition {
  return { type: 'number', defaultValue, min, max, step: 1, ...dependingOn(switches) };
}

/**
 * A count with a wide fixed range. It serves money in minor units, where 5000000 stands for
 * 50000.00 in a currency with two decimals, and also volume thresholds, so the field's description
 * has to state the unit.
 */
function amount(defaultValue: number, ...switches: string[]): Definition {
  return count(defaultValue, [0, 100_000_000], ...switches);
}

/**
 * The value is in percent, so 20 means twenty percent, and the policy steps multiply it by 100 to
 * get 2000 basis points. The step of 0.5 is a hint for input and is not checked on saving. The
 * upper bound can be replaced by spreading the result and setting max again, as the point
 * liability coverage does to allow up to 300.
 */
function percent(defaultValue: number, ...switches: string[]): Definition {
  return { type: 'percentage', defaultValue, min: 0, max: 100, step: 0.5, ...dependingOn(switches) };
}

/**
 * Parameters are required unless the definition says otherwise, because the definition is spread
 * last. It cannot change the key, label or description, since its type leaves them out.
 */
function field(key: string, label: string, description: string, definition: Definition): TemplateField {
  return { key, label, description, required: true, ...definition };
}

/**
 * Leaves out the id and the type: the type is already the key in the record below. The fields are
 * declared again so that they are a plain list of template fields here.
 */
type StandardModel = Omit<ModelTemplate, 'id' | 'type'> & { fields: TemplateField[] };

/**
 * The switches decide what the payout ceiling adds up. With the defaults of the first model, the
 * personal rate of 20 and the store rate of 5 give 2500 basis points, and turning
 * storeServiceEnabled off leaves 2000. Keys such as personalRetailRate and managementDepth are
 * read by name in the preflight and in the requirement analysis, so renaming one means changing
 * those places as well. Keys must be unique within a model but may recur across models, as
 * periodCap and settlementCycle do with different defaults.
 */
export const standardModels: Record<ModelType, StandardModel> = {
  experience_partner: {
    name: '体验零售与事业伙伴模型',
    shortName: '体验零售',
    description: '覆盖体验获客、客户保护、伙伴晋升、级差与门店服务收益。',
    fields: [
      field('personalTierEnabled', '个人阶梯功能', '按个人业绩所在阶梯计发零售收益。', feature()),
      field('differentialEnabled', '路径级差功能', '沿推荐路径计发等级之间的比例差额。', feature()),
      field('generationEnabled', '合格代 / 固定代功能', '按合格代或固定代计发管理收益。', feature()),
      field('storeServiceEnabled', '门店服务收益功能', '为提供服务的门店计发服务收益。', feature()),
      field('customerProtectionDays', '客户保护期', '客户归因冻结后保持不变的天数。', count(180, [1, 730])),
      field(
        'rankCount',
        '事业伙伴等级数',
        '事业伙伴可以晋升的等级数量。',
        count(5, [1, 20], 'personalTierEnabled', 'differentialEnabled', 'generationEnabled'),
      ),
      field(
        'personalRetailRate',
        '个人与级差最高比例',
        '个人零售与级差收益合计的比例上限。',
        percent(20, 'personalTierEnabled', 'differentialEnabled'),
      ),
      field('managementDepth', '合格管理代数', '管理收益向下计算的合格代数。', count(3, [1, 20], 'generationEnabled')),
      field('compression', '不合格层压缩', '跳过不合格层级，由上一合格层承接。', toggle(true, 'generationEnabled')),
      field(
        'storeServiceRate',
        '门店服务费上限',
        '门店服务收益占有效业绩的比例上限。',
        percent(5, 'storeServiceEnabled'),
      ),
      field('periodCap', '周期综合封顶', '每人每周期的收益上限，以最小币种单位计。', amount(5_000_000)),
    ],
  },
  health_community: {
    name: '健康顾问与社群模型',
    shortName: '健康社群',
    description: '覆盖内容归因、客户留存、顾问职级与加权奖金池。',
    fields: [
      field('poolEnabled', '加权奖金池功能', '从净收入中提取奖金池并按权重分配。', feature()),
      field('referralWindowDays', '推荐归因窗口', '推荐发生后仍可归因成交的天数。', count(30, [1, 365])),
      field(
        'retentionWindowDays',
        '客户留存窗口',
        '观察客户是否复购留存的时间范围。',
        choice('90', { '30': '30 天', '60': '60 天', '90': '90 天', '180': '180 天' }),
      ),
      field('rankCount', '顾问与领导等级数', '顾问与领导职级的总数量。', count(4, [1, 20])),
      field('qualifiedMarketMinVolume', '合格市场最低业绩', '分支成为合格市场所需的周期业绩。', amount(3000)),
      field('poolRate', '奖金池预算比例', '净收入中划入奖金池的比例。', percent(8, 'poolEnabled')),
      field('qualityAdjustment', '启用质量系数', '按留存、合规与退款表现调整分配权重。', toggle(true, 'poolEnabled')),
      field('periodCap', '周期综合封顶', '每人每周期的收益上限，以最小币种单位计。', amount(5_000_000)),
    ],
  },
  binary_network: {
    name: '二叉网络市场模型',
    shortName: '二叉网络',
    description: '覆盖推荐与安置双树、左右碰对、培育与管理奖励。',
    fields: [
      field('pairingEnabled', '左右区碰对功能', '按左右两区的匹配业绩计发奖励。', feature()),
      field('directSponsorEnabled', '直接推荐收益功能', '为直接推荐人计发推荐收益。', feature()),
      field('cultivationEnabled', '培育代收益功能', '沿推荐树按合格代计发培育收益。', feature()),
      field('managementEnabled', '管理职级与管理代功能', '评定管理职级并计发管理代收益。', feature()),
      field(
        'pairingRatio',
        '左右匹配比例',
        '一次匹配消耗的左右业绩之比。',
        choice('1:1', { '1:1': '1 : 1', '1:2': '1 : 2', '2:1': '2 : 1' }, 'pairingEnabled'),
      ),
      field('pairingRate', '匹配奖励比例', '匹配业绩中作为奖励发放的比例。', percent(10, 'pairingEnabled')),
      field('carryForward', '剩余业绩结转', '未匹配的业绩保留到下一周期。', toggle(true, 'pairingEnabled')),
      field(
        'periodCap',
        '周期匹配封顶',
        '每个位置每周期的匹配奖励上限，以最小币种单位计。',
        amount(2_000_000, 'pairingEnabled'),
      ),
      field(
        'settlementCycle',
        '匹配结算周期',
        '左右匹配的结算频率。',
        choice('weekly', { daily: '每日', weekly: '每周', monthly: '每月' }, 'pairingEnabled'),
      ),
      field(
        'directSponsorRate',
        '直接推荐奖励比例',
        '被推荐人业绩中发给推荐人的比例。',
        percent(8, 'directSponsorEnabled'),
      ),
      field(
        'sponsorPersonalPvMin',
        '推荐收益个人 PV 资格',
        '领取推荐收益所需的周期个人 PV。',
        amount(100, 'directSponsorEnabled', 'cultivationEnabled'),
      ),
      field(
        'cultivationDepth',
        '培育奖励合格代数',
        '培育奖励向下计算的合格代数。',
        count(2, [0, 20], 'cultivationEnabled'),
      ),
      field(
        'cultivationCompression',
        '培育代资格压缩',
        '计算培育代时跳过不合格成员。',
        toggle(true, 'cultivationEnabled'),
      ),
      field('managementRankCount', '管理职级数量', '制度包含的管理职级数量。', count(2, [0, 20], 'managementEnabled')),
      field(
        'managementCompression',
        '管理代职级压缩',
        '计算管理代时跳过未达职级的成员。',
        toggle(true, 'managementEnabled'),
      ),
      field(
        'identityTotalPeriodCap',
        '身份周期综合封顶',
        '同一身份每周期全部奖励的上限，以最小币种单位计。',
        amount(5_000_000),
      ),
      field('maximumPayoutRate', '试算最高拨出率', '试算拨出率超过该值时不能通过闸门。', percent(45)),
      field(
        'carryTransitionPolicy',
        '制度切换结转策略',
        '切换制度时如何处理未消耗的结转业绩。',
        choice('RESET', { RESET: '新制度清零', MIGRATE: '迁移未消耗来源' }),
      ),
      field('spillover', '自动寻找空位', '指定位置已占用时向下寻找空位。', toggle(true)),
      field('maxPositionsPerIdentity', '单身份最大位置数', '同一身份最多可以持有的位置数。', count(3, [1, 15])),
    ],
  },
  channel_project: {
    name: '授权渠道与项目销售模型',
    shortName: '渠道项目',
    description: '覆盖渠道准入、项目报备、报价、返利与市场发展基金。',
    fields: [
      field('dealProtectionDays', '项目保护期', '报备项目获批后受保护的天数。', count(90, [1, 730])),
      field('partnerTierCount', '渠道伙伴等级数', '渠道伙伴划分的等级数量。', count(3, [1, 10])),
      field('baseDiscountRate', '基础渠道折扣上限', '渠道价相对目录价的基础折扣上限。', percent(20)),
      field('rebatePoolRate', '年度返利预算比例', '渠道净收入中用于返利的预算比例。', percent(6)),
      field('mdfRate', '市场发展基金比例', '渠道净收入中用于市场活动的预算比例。', percent(2)),
      field('sellOutRequired', '返利要求终端销售', '只有具备终端销售凭证的收入参与返利。', toggle(true)),
      field('regionalExclusivity', '启用区域独家保护', '同一区域与产品线只授权一个伙伴。', toggle(false)),
    ],
  },
  merchant_points: {
    name: '区域商户与消费积分模型',
    shortName: '商户积分',
    description: '覆盖商户让利、消费积分、BD 激活与区域分成。',
    fields: [
      field('merchantConcessionRate', '商户默认让利比例', '商户每笔交易默认让出的比例。', percent(10)),
      field('pointLiabilityCoverage', '积分负债最低覆盖率', '专项资金对未履约积分的最低覆盖比例。', {
        ...percent(100),
        max: 300,
      }),
      field('regionalShareRate', '区域净收入分成上限', '平台净收入中分给区域的比例上限。', percent(15)),
      field(
        'bdActivationReward',
        '商户激活奖励',
        '商户完成首笔真实交易后发给 BD 的奖励，以最小币种单位计。',
        amount(5000),
      ),
      field('pointExpiryDays', '积分有效期', '积分自发行起的有效天数。', count(365, [1, 1825])),
      field('refundClawback', '退款自动冲回', '退款时同步冲回积分与分成。', toggle(true)),
      field(
        'settlementCycle',
        '商户结算周期',
        '商户应付款的结算频率。',
        choice('t1', { t1: 'T+1', weekly: '每周', monthly: '每月' }),
      ),
    ],
  },
};
