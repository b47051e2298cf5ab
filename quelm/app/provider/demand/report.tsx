/*
 * Draws a demand report within its privacy limits. The report's suppressed flag selects one of two
 * views: a locked panel with product counts, or the full figures with segments, coverage and
 * funnel. In the full view a single figure can still be withheld; it arrives as null and goes
 * through users or rate, which print a protected label in its place. No threshold is calculated
 * here: the components follow the flag, the nulls and the lists they are given.
 */
import { Fragment } from 'react';
import { EmptyState, Facts, MarkedList, Metrics, ProgressBar, SectionHeading } from '../../../kit/blocks.tsx';
import { type DemandReport, type DemandSignal, demandSegmentKinds, type Protected } from '../../../lib/demand.ts';
import { formatTime } from '../../../lib/format.ts';

/**
 * Lower limit for a bar's length in percent, so that small shares stay visible. A share of 3 draws
 * a bar of 8 and a share of 20 draws 20, while the printed figure keeps the real share.
 */
const NARROWEST_BAR = 8;
/**
 * One seat for each user needed to reach the threshold of five. The seats are identical and do not
 * show how many users have been reached.
 */
const THRESHOLD_SEATS = [1, 2, 3, 4, 5];

const neverShown = [
  '用户身份与联系方式',
  '用户输入的原始文字',
  '精确预算与消费细节',
  '任务、回执与单条选择',
  '少于5人的任何细分组',
];

/**
 * Compares with null and not for truthiness, so a real 0 prints as 0, or as 0% with the suffix,
 * and only a withheld value gets the label.
 */
function ProtectedValue({ value, suffix = '' }: { value: Protected; suffix?: string }) {
  return value === null ? <span className="protected-value">受保护</span> : `${value}${suffix}`;
}

/**
 * These two helpers return elements, so a figure that may be withheld can sit in the same Facts or
 * Metrics list as plain numbers.
 */
const users = (value: Protected) => <ProtectedValue value={value} />;
const rate = (value: Protected) => <ProtectedValue value={value} suffix="%" />;

/**
 * Prints the two product counts, which describe products and not users. Coverage also carries the
 * matched scenario count and the opportunities, and this view leaves both out.
 */
function PrivacyLock({ coverage }: Pick<DemandReport, 'coverage'>) {
  return (
    <EmptyState
      className="privacy-lock"
      mark="◌"
      eyebrow="正在建立隐私安全窗口"
      title={['信号需要形成群体，', '才值得被看见。']}
      text="样本尚未达到5个独立用户。卡商看不到个人、原始描述、精确预算、任务编号或单条选择记录。"
    >
      <div className="row">
        {THRESHOLD_SEATS.map((seat) => (
          <i key={seat} className="threshold-seat" />
        ))}
      </div>
      <Facts
        className="pair"
        items={[
          ['已录入产品', coverage.productCount],
          ['已发布产品', coverage.publishedCount],
        ]}
      />
    </EmptyState>
  );
}

/**
 * A segment with no signals keeps its card and says that the threshold has not been reached, so
 * the column does not vanish from the layout. Rows are keyed by position, which suits rows that
 * hold no state.
 */
function SegmentCard({ label, title, signals }: { label: string; title: string; signals: DemandSignal[] }) {
  return (
    <article className="segment-card card">
      <header>
        <span className="eyebrow">{label}</span>
        <h3>{title}</h3>
      </header>
      {signals.map((signal, place) => (
        <div key={place} className="segment-signal">
          <strong>{signal.label}</strong>
          <small>{`${signal.count} 个独立用户`}</small>
          <ProgressBar percent={Math.max(NARROWEST_BAR, signal.share)} />
          <b>{`${signal.share}%`}</b>
        </div>
      ))}
      {signals.length === 0 && <p>细分信号还没有达到匿名门槛</p>}
    </article>
  );
}

/**
 * The ratio puts published products before recorded ones, so 2 published out of 5 reads 2/5. Those
 * counts are plain numbers, whereas the matched scenario count is a protected value. Each
 * opportunity is drawn either as covered by a published product or as an open gap.
 */
function Coverage({ coverage }: Pick<DemandReport, 'coverage'>) {
  return (
    <section className="demand-coverage card">
      <SectionHeading
        eyebrow="PRODUCT COVERAGE"
        title={['不是猜用户喜欢什么。', '是看产品还缺什么。']}
        text="只用已发布产品的场景能力对照匿名需求，不用推广排名替代真实覆盖。"
      />
      <Facts
        items={[
          ['已发布', `${coverage.publishedCount}/${coverage.productCount}`],
          ['已覆盖场景', users(coverage.matchedScenarioCount)],
        ]}
      />
      {coverage.opportunities.map(({ label, count, covered }, place) => (
        <article key={place} className={`${covered ? 'covered' : 'open'} step`}>
          <i className="mark">{covered ? '✓' : '+'}</i>
          <div>
            <small>{covered ? '已有发布产品覆盖' : '真实需求缺口'}</small>
            <strong>{label}</strong>
          </div>
          <small>{`${count} 人群信号`}</small>
        </article>
      ))}
      {coverage.opportunities.length === 0 && <p>场景维度还需要更多独立用户才能对照产品覆盖。</p>}
    </section>
  );
}

/**
 * The totals all go through the protected helpers. For a listed product the prepared count is
 * printed directly, while its handed-off count and rate may still be withheld.
 */
function Funnel({ funnel }: Pick<DemandReport, 'funnel'>) {
  // The const assertion keeps each stage a label and value pair instead of a loose array, so
  // stage[0] can serve as the key and the whole stage can be passed to Facts as one item.
  const stages = [
    ['生成选择回执', users(funnel.preparedUsers)],
    ['用户确认交接', users(funnel.handedOffUsers)],
    ['安全交接率', rate(funnel.handoffRate)],
  ] as const;
  // An arrow precedes each stage except the first, which gives two arrows for the three stages.
  return (
    <section className="demand-funnel card inverse">
      <SectionHeading
        eyebrow="SELECTION FUNNEL"
        title="从被选中，到交给卡商。"
        text="只计算独立用户。任何小于5人的产品信号都不会出现。"
      />
      <div className="funnel-summary">
        {stages.map((stage, index) => (
          <Fragment key={stage[0]}>
            {index > 0 && <i>→</i>}
            <Facts items={[stage]} />
          </Fragment>
        ))}
      </div>
      {funnel.products.map((product) => (
        <article key={product.productId} className="well">
          <div>
            <small>{product.productCode}</small>
            <h3>{product.name}</h3>
          </div>
          <Facts
            items={[
              ['已选中', product.preparedUsers],
              ['已交接', users(product.handedOffUsers)],
              ['交接率', rate(product.handoffRate)],
            ]}
          />
        </article>
      ))}
      {funnel.products.length === 0 && <p>产品级选择信号尚未达到5个独立用户。</p>}
    </section>
  );
}

/**
 * The handed-off count and rate appear here as headlines and again in the funnel; both places read
 * the same fields through the same helpers, so they are withheld together. The segment columns
 * follow the order of demandSegmentKinds, and each key in that list is used to index
 * market.segments.
 */
function ReleasedFigures({ report: { market, coverage, funnel } }: { report: DemandReport }) {
  return (
    <>
      <Metrics
        className="demand-metrics"
        items={[
          ['30天活跃需求', users(market.activeDemandUsers), '独立用户，非任务数'],
          ['已开放趋势', market.unlockedSegments, '达到匿名门槛的维度'],
          ['已交接用户', users(funnel.handedOffUsers), '不足5人不显示'],
          ['交接率', rate(funnel.handoffRate), '仅在分子与分母都安全时显示'],
        ]}
      />
      <section className="columns">
        {demandSegmentKinds.map(({ key, label, title }) => (
          <SegmentCard key={key} label={label} title={title} signals={market.segments[key]} />
        ))}
      </section>
      <Coverage coverage={coverage} />
      <Funnel funnel={funnel} />
    </>
  );
}

/**
 * The boundary statement stays above either view. When the report is suppressed, ReleasedFigures
 * is not rendered at all, so its figures do not reach the page even in hidden form.
 */
export function Report({ report }: { report: DemandReport }) {
  return (
    <>
      <section className="demand-boundary card note done">
        <i className="mark">✓</i>
        <div>
          <small>当前数据边界</small>
          <strong>{`${report.provider.brand} · 仅限组织成员`}</strong>
          <p>{report.privacy.rule}</p>
        </div>
      </section>
      {report.privacy.suppressed ? <PrivacyLock coverage={report.coverage} /> : <ReleasedFigures report={report} />}
    </>
  );
}

export function NeverSees({ generatedAt }: Pick<DemandReport, 'generatedAt'>) {
  // Asks for numeric date parts and a 24-hour clock, so an afternoon time reads like 15:05 without
  // a day-period mark.
  const time = formatTime(generatedAt, {
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
    hour12: false,
  });
  return (
    <section className="card inverse">
      <SectionHeading eyebrow="PROVIDER NEVER SEES" title="有价值，不代表要看到更多。" />
      <MarkedList mark="×" items={neverShown} />
      <Facts items={[['生成时间', time]]} />
      <small>PAMU DEMAND V1 · NO PERSONAL EXPORT</small>
    </section>
  );
}
