/*
 * Builds the description of a project's workspace: its modules and pages, accent colour, parameter
 * values and check messages. The model type picks one layout, which fills a single module among a
 * set common to all types. Custom modules are then appended and disabled ones removed. The result
 * is computed from the project alone and nothing is stored here; compiling the project attaches
 * it.
 */
import type {
  ManifestModule,
  ManifestPage,
  ModelType,
  Project,
  ProjectManifest,
} from '#business-model/domain/project.ts';
import { standardModels } from './standard-models.ts';

/**
 * Pages are tables unless another kind is given, so the layouts below name a kind only for trees,
 * the dashboard and the settings page.
 */
function page(id: string, title: string, description: string, kind = 'table'): ManifestPage {
  return { id, kind, title, description };
}

/**
 * Shared by several layouts as one object. Changing it in place for one model type would change it
 * for the others too.
 */
const sponsorTree = page('sponsor-tree', '推荐关系', '查看并维护成员之间的推荐关系。', 'tree');
const qualifiedMarkets = page('qualified-market-tree', '合格市场', '查看并维护合格市场的归属。', 'tree');

/**
 * Describes only the module that differs between model types. The accent goes to the brand of the
 * manifest, while the label, icon and pages go to the module itself.
 */
interface ModelLayout {
  accent: string;
  label: string;
  icon: string;
  pages: ManifestPage[];
}

/**
 * The Record type requires an entry for each model type, so adding a type without a layout fails
 * type checking.
 */
const layouts: Record<ModelType, ModelLayout> = {
  experience_partner: {
    accent: '#3658d6',
    label: '客户与伙伴',
    icon: 'Users',
    pages: [
      page('customers', '客户档案', '登记客户并维护客户归因。'),
      page('service-ownership', '服务归属', '维护顾问与门店的服务关系。'),
      sponsorTree,
      qualifiedMarkets,
    ],
  },
  health_community: {
    accent: '#0d8a6a',
    label: '顾问与社群',
    icon: 'Sun',
    pages: [
      page('advisors', '健康顾问', '登记顾问并维护顾问服务关系。'),
      page('community-ownership', '社群归属', '维护客户所属的社群。'),
      sponsorTree,
      qualifiedMarkets,
    ],
  },
  binary_network: {
    accent: '#6d45d1',
    label: '二叉网络',
    icon: 'Network',
    pages: [
      page('positions', '经营位置', '为成员开设经营位置。'),
      sponsorTree,
      page('placement-tree', '安置关系', '把位置安置到左区或右区。', 'tree'),
    ],
  },
  channel_project: {
    accent: '#b8600b',
    label: '渠道与项目',
    icon: 'Layers3',
    pages: [
      page('partners', '渠道伙伴', '准入渠道伙伴并登记协议。'),
      page('authorizations', '区域授权', '按区域和产品线授权伙伴。'),
      page('deal-registration', '项目报备', '报备项目并审批保护期。'),
      page('cpq-pricing', '项目报价', '为受保护的项目核定价格。'),
      page('rebates-mdf', '返利与 MDF', '登记终端销售并结算返利。'),
      page('channel-hierarchy', '渠道层级', '维护渠道账户之间的关系。', 'tree'),
    ],
  },
  merchant_points: {
    accent: '#c2366b',
    label: '商户与积分',
    icon: 'WalletCards',
    pages: [
      page('merchant-funnel', '商户拓展', '依次准入区域、BD 与商户。'),
      page('transaction-split', '交易分账', '登记消费交易并查看分账。'),
      page('points-liability', '积分负债', '核销积分并跟踪负债覆盖。'),
      page('merchant-risk', '风控与退款', '处理退款并查看冲回。'),
      page('regions', '区域主体', '维护区域主体及其归属。'),
      page('merchants', '商户主体', '维护商户与 BD 的关系。'),
      page('consumers', '消费者', '维护消费者及其归因。'),
    ],
  },
};

/**
 * The columns are added on top of the common page fields, because the page helper has no parameter
 * for them.
 */
const ruleTraces: ManifestPage = {
  ...page('rule-traces', '规则轨迹', '定制规则的逐主体执行记录。'),
  columns: [
    { key: 'rule', label: '规则' },
    { key: 'party', label: '主体' },
    { key: 'outcome', label: '结果' },
  ],
};

/**
 * The order of this array becomes the order of the modules in the manifest. The layout's part
 * always carries the id model, whatever the type, so disabling that id removes the type-specific
 * pages of any project.
 */
function modulesOf({ label, icon, pages }: ModelLayout): ManifestModule[] {
  return [
    {
      id: 'overview',
      label: '经营概览',
      icon: 'LayoutDashboard',
      pages: [page('dashboard', '运营总览', '来自账本的实时经营数据。', 'dashboard')],
    },
    { id: 'model', label, icon, pages },
    {
      id: 'plans',
      label: '制度',
      icon: 'SlidersHorizontal',
      pages: [
        page('plan-versions', '制度版本', '冻结、试算、审批并激活制度。'),
        page('model-settings', '模型参数', '当前已编译的模型参数。', 'settings'),
        ruleTraces,
      ],
    },
    {
      id: 'ledgers',
      label: '订单与账本',
      icon: 'Database',
      pages: [
        page('orders', '订单', '创建订单并推进到生效或退款。'),
        page('volume-ledger', '业绩账本', '订单产生和冲回的业绩。'),
        page('earning-ledger', '收益账本', '结算产生的收益明细。'),
      ],
    },
    {
      id: 'finance',
      label: '财务',
      icon: 'FileClock',
      pages: [page('settlement-runs', '结算与对账', '复核结算批次、入账并对账。')],
    },
    {
      id: 'system',
      label: '系统',
      icon: 'ShieldCheck',
      pages: [page('roles', '成员与角色', '管理项目成员及其权限。'), page('audit', '安全审计', '敏感操作的审计记录。')],
    },
  ];
}

export function manifestOf({ modelType, config, customizations, draftRevision }: Project): ProjectManifest {
  const { customFields, customRules, customModules, disabledModuleIds } = customizations;
  const layout = layouts[modelType];
  // Counts every custom field and rule, including rules that are switched off. Custom modules are
  // not part of the message.
  const overlay = `${customFields.length} 个定制参数、${customRules.length} 条定制规则已编译`;
  // The disabled ids are applied after the custom modules are joined in, so they can hide a
  // standard module or a custom one, and an unknown id has no effect. The revision is the last
  // part of the version, so revision 7 gives 1.0.7. The config is copied to keep the manifest's
  // values apart from the project's own object. The checks report counts; the values themselves
  // are checked when a config is saved.
  return {
    version: `1.0.${draftRevision}`,
    brand: { accent: layout.accent },
    modules: [...modulesOf(layout), ...customModules].filter(({ id }) => !disabledModuleIds.includes(id)),
    model: { type: modelType, name: standardModels[modelType].name, config: { ...config } },
    checks: [
      { code: 'PARAMETERS', level: 'pass', message: `${Object.keys(config).length} 个模型参数通过校验` },
      { code: 'CUSTOMIZATIONS', level: 'pass', message: overlay },
    ],
  };
}
