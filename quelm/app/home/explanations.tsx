/*
 * Renders the explanatory sections of the home page: the method, the kinds of proof, the trust
 * rule and the way in for card providers. The sections take no props, keep no state and load
 * nothing; repeated content comes from the constant tables above them, the rest is written in the
 * markup. Table order is display order, so moving an entry moves its card or step.
 */
import { Facts, SectionHeading } from '../../kit/blocks.tsx';
import { classes } from '../../kit/classes.ts';
import { ButtonLink } from '../../kit/controls.tsx';
import { type Step, Steps } from '../../kit/steps.tsx';
import { ordinalOf } from '../../lib/format.ts';

/**
 * `label` is the React key and must stay unique. The order carries meaning: the cards are numbered
 * by position, and the last one is styled as the conclusion.
 */
const methodSteps = [
  {
    mark: '统',
    label: 'UNIFIED FACTS',
    title: '统一事实',
    text: '卡组织、地区、费率、限额、钱包与限制，写成同一份产品合约。',
    tag: '厂商确认',
  },
  {
    mark: '源',
    label: 'PUBLIC SOURCES',
    title: '公开来源',
    text: '每类事实都必须指向用户能打开的公开页面，而不是内部承诺。',
    tag: '三项必需',
  },
  {
    mark: '核',
    label: 'INDEPENDENT REVIEW',
    title: '独立核验',
    text: '逐项比对声明与来源，并记录核验时间。',
    tag: '平台留痕',
  },
  {
    mark: '凭',
    label: 'TRUST RECEIPT',
    title: '形成可信凭证',
    text: '用户确认时冻结证据；交接前发生任何变化，凭证即告失效。',
    tag: '交接前复核',
  },
];

/**
 * `as const` keeps each fact a pair and each `closing` a tuple of two; without it TypeScript would
 * widen them to string arrays of unknown length. `name` is the React key, so no two entries may
 * share one.
 */
const proofKinds = [
  {
    mark: '费',
    name: '费率与限额证据',
    title: '价格必须说得清。',
    text: '开卡费、月费、汇率加价、交易手续费和限额，都必须能在公开页面核对。',
    facts: [
      ['支持判断', '费用排序'],
      ['用户看到', '完整费率'],
      ['变化后', '重新确认'],
    ],
    closing: ['不是最低价标签', '是可核对价格'],
  },
  {
    mark: '能',
    name: '产品能力证据',
    title: '能不能用，必须有出处。',
    text: '钱包、地区、卡组织和场景能力，只有得到公开资料支持才参与匹配。',
    facts: [
      ['支持判断', '场景匹配'],
      ['用户看到', '能力来源'],
      ['不能证明', '不计入评分'],
    ],
    closing: ['不制造成功率', '只使用可证事实'],
  },
  {
    mark: '交',
    name: '用户交接证据',
    title: '下一步去哪里，提前说明。',
    text: '确认前就能看到目标域名，交接只携带来源标记和公开产品编号。',
    facts: [
      ['支持判断', '安全交接'],
      ['不会携带', '身份与余额'],
      ['证据撤销', '立即阻断'],
    ],
    closing: ['确认选择 ≠ 确认支付', '再次授权'],
  },
] as const;

/**
 * Numbers are written by hand here, unlike those of the method cards, so inserting a step means
 * renumbering the ones after it. `active` on the last step is a fixed highlight and does not
 * follow any progress of the user.
 */
const trustSteps: Step[] = [
  { number: '01', title: '卡商声明', note: '等待来源' },
  { number: '02', title: '三项公开来源', note: '等待核验' },
  { number: '03', title: '独立审核', note: '逐项留痕' },
  { number: '04', title: '用户可信凭证', note: '交接前复核', tag: 'SELECT', className: 'active' },
];

/**
 * Also numbered by hand, but without the leading zero that `trustSteps` uses.
 */
const providerSteps: Step[] = [
  { number: '1', title: '提交产品', note: '录入能力与测试接口' },
  { number: '2', title: '获得护照', note: '识别真正的场景优势' },
  { number: '3', title: '进入分配', note: '在正确需求中被推荐' },
];

/**
 * The `id` is what a link ending in `#standard` lands on, so renaming it breaks such links. The
 * closing style goes by position: with four steps the card at index 3 gets `final inverse`, and a
 * fifth step added at the end would take it over.
 */
export function MethodSection() {
  return (
    <section id="standard" className="stack">
      <SectionHeading
        eyebrow="PAMU CARD INTELLIGENCE"
        title="每个优势，都要有证据。"
        text="卡商可以声明自己的优势，但只有费率、能力和交接三项来源都通过独立核验，产品才会进入实时精选。"
      />
      <div className="columns">
        {methodSteps.map(({ mark, label, title, text, tag }, index) => (
          <article key={label} className={classes('card', index === methodSteps.length - 1 && 'final inverse')}>
            <header className="record-header">
              <span className="eyebrow">{ordinalOf(index)}</span>
              <i className="avatar">{mark}</i>
              <div>
                <small>{label}</small>
                <h3>{title}</h3>
              </div>
            </header>
            <p>{text}</p>
            <footer className="row">
              <span className="chip">{tag}</span>
            </footer>
          </article>
        ))}
      </div>
    </section>
  );
}

/**
 * The two `closing` texts are read by position, the first as small print and the second in bold,
 * so swapping them in the table swaps their weight. The REQUIRED chip is part of the markup, which
 * means a kind of proof added to the table is shown as required too.
 */
export function ProofPassportSection() {
  return (
    <section className="stack">
      <SectionHeading eyebrow="PUBLIC PROOF PASSPORT" title={['三类公开来源，', '才构成一次可信选择。']} />
      <div className="columns">
        {proofKinds.map(({ mark, name, title, text, facts, closing }, index) => (
          <article key={name} className="card">
            <header className="record-header">
              <i className="avatar">{mark}</i>
              <div>
                <small>{`PUBLIC SOURCE ${ordinalOf(index)}`}</small>
                <strong>{name}</strong>
              </div>
              <span className="chip">REQUIRED</span>
            </header>
            <div>
              <h3>{title}</h3>
              <p>{text}</p>
            </div>
            <div className="well">
              <Facts items={facts} />
            </div>
            <footer className="spread">
              <small>{closing[0]}</small>
              <strong>{closing[1]}</strong>
            </footer>
          </article>
        ))}
      </div>
    </section>
  );
}

/**
 * The wording promises that promotion is marked and never changes the ranking. It is fixed text
 * with no tie to the code that ranks, so a change there has to be matched here by hand.
 */
export function TrustRuleSection() {
  return (
    <section className="card inverse">
      <SectionHeading
        eyebrow="THE TRUST RULE"
        title={['优势可以被证明。', '不能被购买。']}
        emphasised
        text="卡商可以购买技术接入和推广，但买不到“最好”的标签。推广会被明确标记，也永远不改变自然排序。"
      />
      <Steps steps={trustSteps} />
    </section>
  );
}

/**
 * The `id` is the landing place for `#provider` links within the page, while the button leaves for
 * the separate address `/quelm/provider`.
 */
export function ProviderSection() {
  return (
    <section id="provider" className="card">
      <SectionHeading
        eyebrow="FOR CARD PROVIDERS"
        title={['让你的优势，', '被正确的用户看见。']}
        text="不需要开发新系统。接入一张卡产品，PAMU就能为它建立能力模型、完成场景测试，并在精选中展示。"
      />
      <Steps steps={providerSteps} arrows />
      <ButtonLink tone="primary" mark="→" href="/quelm/provider">
        进入卡商接入工作台
      </ButtonLink>
    </section>
  );
}
