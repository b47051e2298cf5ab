/*
 * Puts together the first-use page: navigation, hero with the identity pass, the practical flow,
 * two explanatory sections and a closing call to action. The page itself keeps no state; its
 * sections are static copy handed to shared kit blocks. IdentityPass is placed as the hero's
 * child, so it stands beside the opening text.
 */
import { EmptyState, Hero, MarkedList, SectionHeading } from '../../kit/blocks.tsx';
import { ConsumerNav, PRODUCT_MARK } from '../../kit/chrome.tsx';
import { Button, ButtonLink } from '../../kit/controls.tsx';
import { type Step, Steps } from '../../kit/steps.tsx';
import { scrollToTop } from '../../lib/navigation.ts';
import { IdentityPass } from './identity-pass.tsx';
import { PracticalFlow } from './practical-flow.tsx';

/**
 * These numbers are typed by hand, unlike those of PracticalFlow, so inserting a stage means
 * renumbering the later ones. The limit of three and the 15 minutes are repeated in the
 * PracticalFlow copy and have to change together with it. The last stage carries its own class to
 * set the provider's side apart.
 */
const dataStages: Step[] = [
  { number: '01', title: '用户需求', note: '当前会话' },
  { number: '02', title: '意图条件', note: '用户确认' },
  { number: '03', title: '已核验目录', note: '最多三项' },
  { number: '04', title: '选择凭证', note: '15分钟' },
  { number: '05', title: '卡商开卡', note: 'KYC开始', className: 'provider-boundary' },
];

function DataFlow() {
  return (
    <section className="consumer-data-flow card inverse">
      <SectionHeading
        eyebrow="ONE CLEAR HANDOFF"
        title={['PAMU只陪用户走到', '“我确认选这张卡”。']}
        text="身份审核、开卡、充值和支付钱包激活，都在用户选定的持牌卡商处完成。"
      />
      <Steps steps={dataStages} arrows />
    </section>
  );
}

function TwoMoments() {
  return (
    <section className="registration-vs-card stack">
      <SectionHeading eyebrow="TWO DIFFERENT MOMENTS" title={['注册和开卡，', '不是一件事。']} />
      <div className="columns">
        <article className="card">
          <span className="eyebrow">PAMU最小注册</span>
          <h3>几秒钟，建立使用边界。</h3>
          <MarkedList items={['复用可信身份', '只保存邮箱与同意记录', '解锁任务保存与选择凭证']} />
          <small>没有新密码 · 没有KYC · 没有卡号</small>
        </article>
        <article className="card-opening card inverse">
          <span className="eyebrow">卡商开卡</span>
          <h3>用户选定产品后才发生。</h3>
          <MarkedList
            mark="→"
            items={['卡商执行KYC与地区审核', '卡商签发虚拟卡或实体卡', '卡商完成充值与Apple Pay等绑定']}
          />
          <small>资料只进入用户主动选择的卡商</small>
        </article>
      </div>
    </section>
  );
}

/**
 * The closing block offers two ways on: a link to the selection section of the product page, and a
 * button that calls scrollToTop, since the hero holding IdentityPass is at the start of this page.
 */
export function StartPage() {
  return (
    <main className="consumer-start">
      <ConsumerNav caption="FIRST USE" link={['返回产品', '/quelm/']} />
      <Hero
        className="consumer-start-hero"
        eyebrow="PAMU ID · MINIMUM BY DESIGN"
        title={['先开始使用。', '需要时再注册。']}
        text="浏览、描述需求和查看精选都不需要账户。只有保存30天消费任务或建立可信选择凭证时，才把当前可信身份初始化为PAMU最小账户。"
        points={['不创建新密码', '不提前收集KYC', '不读取钱包余额', '不保存原始消费描述']}
      >
        <IdentityPass />
      </Hero>
      <PracticalFlow />
      <DataFlow />
      <TwoMoments />
      <EmptyState
        className="consumer-final-action"
        mark={PRODUCT_MARK}
        title={['不注册也能先试。', '真正需要时，再留下最少的信息。']}
      >
        <ButtonLink tone="primary" mark="→" href="/quelm/#selection">
          直接体验产品
        </ButtonLink>
        <Button tone="quiet" onClick={scrollToTop}>
          查看注册状态
        </Button>
      </EmptyState>
    </main>
  );
}
