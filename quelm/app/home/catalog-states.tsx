/*
 * Turns the catalogue's status into words on the home page: a status line with a product count,
 * and a panel that fills the product's place. Both look their wording up by status in constant
 * tables, so a new status needs an entry in each. The panel's button hands its work to the
 * selection, the shelf or the text box; no state is kept here.
 */
import { EmptyState } from '../../kit/blocks.tsx';
import { Button } from '../../kit/controls.tsx';
import type { CatalogStatus, Selection } from './use-selection.ts';
import type { Shelf } from './use-task-shelf.ts';

/**
 * The keys serve twice, for the lookup and as a CSS class on the line. Every `title` is a
 * function, even where the count is ignored, so that the caller can pass the count without asking
 * which status it has.
 */
const sourceLines = {
  loading: {
    mark: '···',
    title: () => '正在检查实时产品目录',
    detail: '正在核验费率、能力和交接来源，请稍候。',
    tag: 'CHECKING',
  },
  ready: {
    mark: '✓',
    title: (count: number) => `实时精选 · ${count}个证据完整产品`,
    detail: '只展示费率、能力和交接三项公开来源均已核验的产品；推广不会改变排序。',
    tag: '3/3 PROOF',
  },
  empty: {
    mark: '0',
    title: () => '当前条件下，没有可以负责任推荐的产品',
    detail: 'PAMU不会用虚构样例填补空位。你可以保存条件，产品达到证据门槛后再回来检查。',
    tag: 'NO MATCH',
  },
  error: {
    mark: '!',
    title: () => '实时目录暂时没有响应',
    detail: '没有取得实时数据时，PAMU不会展示缓存或猜测结果。请稍后重试。',
    tag: 'RETRY',
  },
};

export function CatalogSourceLine({ status, count }: { status: CatalogStatus; count: number }) {
  const { mark, title, detail, tag } = sourceLines[status];
  return (
    <div className={`catalog-source-line ${status}`}>
      <i className="mark">{mark}</i>
      <div>
        <strong>{title(count)}</strong>
        <small>{detail}</small>
        <span className="eyebrow">{tag}</span>
      </div>
    </div>
  );
}

const CHECKING = '正在检查已发布产品、三类公开证据和交接地址。';
const NO_MATCH = {
  mark: '0',
  eyebrow: 'NO PROOF-READY MATCH',
  title: ['这次没有合适的卡。', '这是一个真实结果。'],
} as const;

/**
 * `ready` has an entry because the panel looks up whatever status it is given; it pairs the
 * no-match heading with the checking text.
 */
const emptyPanels = {
  loading: { mark: '···', eyebrow: 'VERIFYING LIVE CATALOG', title: '正在寻找有证据的答案。', text: CHECKING },
  error: {
    mark: '!',
    eyebrow: 'LIVE CATALOG UNAVAILABLE',
    title: ['宁可暂时没有答案，', '也不展示不可信答案。'],
    text: '目录恢复后再重新检查。当前页面不会使用旧价格、体验卡或猜测数据代替实时结果。',
  },
  empty: {
    ...NO_MATCH,
    text: '可以保存这次选择条件。PAMU只保留结构化条件30天，不保存你的原始描述；符合条件的真实产品上线后，你可以一键重新检查。',
  },
  ready: { ...NO_MATCH, text: CHECKING },
} as const;

interface Props {
  selection: Selection;
  shelf: Shelf;
  focusTextBox(): void;
}

/**
 * `error` offers a retry and `empty` a way to go on; `loading` and `ready` get no button, as there
 * is nothing for the user to do yet.
 */
function WayOut({ selection: { catalogStatus, intent, retry }, shelf, focusTextBox }: Props) {
  if (catalogStatus === 'error') {
    return (
      <Button tone="primary" mark="→" onClick={retry}>
        重新检查实时目录
      </Button>
    );
  }
  if (catalogStatus !== 'empty') return null;
  // An intent that still needs clarification counts like none at all: the button leads to the text
  // box instead of saving conditions that are not settled. While a save runs the button is
  // disabled, so a second press cannot start another.
  return intent && !intent.needsClarification ? (
    <Button tone="primary" mark="→" disabled={shelf.saving} onClick={shelf.saveTask}>
      {shelf.saving ? '正在保存…' : '记住这次条件 · 30天'}
    </Button>
  ) : (
    <Button tone="primary" mark="→" onClick={focusTextBox}>
      告诉 PAMU 你的具体需求
    </Button>
  );
}

/** Stands in the product's place while there is none to show. */
export function EmptyCatalogPanel(props: Props) {
  return (
    <EmptyState className="catalog-empty" {...emptyPanels[props.selection.catalogStatus]}>
      <WayOut {...props} />
    </EmptyState>
  );
}
