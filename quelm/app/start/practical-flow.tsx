/*
 * Draws the seven steps from opening the link to the card provider as numbered cards. The copy
 * sits in one module-level array, and the component maps each entry to a card whose three texts
 * become labelled rows in Facts. It holds no state and takes no props.
 */
import { Facts, SectionHeading } from '../../kit/blocks.tsx';
import { ordinalOf } from '../../lib/format.ts';

/**
 * The order here is the order on the page, and each number comes from the position, so moving a
 * step renumbers the rest. Titles serve as React keys and must stay distinct.
 */
const practicalFlow = [
  {
    title: '打开 H5',
    user: '打开PAMU链接，随意浏览。',
    pamu: '只确认可信登录身份，不创建新密码。',
    data: '不注册也能查看产品。',
  },
  {
    title: '说出需求',
    user: '用一句话说明准备怎么花钱。',
    pamu: '在当前会话中理解预算、地区、钱包与优先级。',
    data: '原始描述默认不保存。',
  },
  {
    title: '确认条件',
    user: '检查AI的理解，不对就修正。',
    pamu: '生成结构化消费条件，而不是替你决定。',
    data: '只有你确认过的条件才能保存，期限30天。',
  },
  {
    title: '查看精选',
    user: '看到最多三个证据完整的选择，或一个真实的空结果。',
    pamu: '按本次条件为已发布目录排序，从不用样例补位。',
    data: '排序不读取钱包余额，也不接受推广加权。',
  },
  {
    title: '核对证据',
    user: '查看费用、能力、限制和公开来源。',
    pamu: '再次核验费率、能力与安全交接地址。',
    data: '证据一旦变化，之前的选择立即失效。',
  },
  {
    title: '建立凭证',
    user: '明确确认一个产品，此时仍不付款。',
    pamu: '建立15分钟内有效的可信选择凭证。',
    data: '凭证只含产品快照、公开证据和来源标记。',
  },
  {
    title: '进入卡商',
    user: '再次确认离开PAMU，前往所选卡商。',
    pamu: '只交接产品编号和PAMU来源标记，不发卡。',
    data: 'KYC、开卡和支付绑定只在卡商处开始。',
  },
];

/**
 * The first entry has index 0, which ordinalOf turns into the text of the mark.
 */
export function PracticalFlow() {
  return (
    <section id="practical-flow" className="consumer-start-preview stack">
      <SectionHeading eyebrow="THE PRACTICAL FLOW" title={['从打开链接，', '到真正可以消费。']} />
      <div className="columns">
        {practicalFlow.map(({ title, user, pamu, data }, index) => (
          <article key={title} className="card">
            <header className="row">
              <i className="mark">{ordinalOf(index)}</i>
              <h3>{title}</h3>
            </header>
            <Facts
              className="lines"
              items={[
                ['你做什么', user],
                ['PAMU做什么', pamu],
                ['数据边界', data],
              ]}
            />
          </article>
        ))}
      </div>
    </section>
  );
}
