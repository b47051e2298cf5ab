/*
 * Rewrites the rendered tree for the phone by dropping some nodes and replacing the brand. The
 * walk goes from the root down, carrying a record of what the ancestors were, and each child is
 * judged by that record before it is visited. Matching relies on the classes, tags, titles and
 * visible texts that the views produce, so a change to those in a view needs the same change here.
 */
import { hasClass } from '#runtime/display/components/renderer-node.ts';
import type { PropsNodeRecord } from '#runtime/trees.ts';

/** What a record's ancestors say about where it stands. */
interface Place {
  inTopbar: boolean;
  onDashboard: boolean;
  inHero: boolean;
  inSectionHeader: boolean;
  /**
   * Unlike the other flags this holds for direct children only. In a preview bar, the back button
   * is kept by its text; its own text node is then judged with the flag off, and would be dropped
   * if the flag were inherited.
   */
  childOfPreviewBar: boolean;
}

const TOP: Place = {
  inTopbar: false,
  onDashboard: false,
  inHero: false,
  inSectionHeader: false,
  childOfPreviewBar: false,
};

const TOPBAR_EXTRAS = ['breadcrumbs', 'environment', 'identity-switcher', 'avatar'];
const PROJECT_VIEWS = ['builder-layout', 'runtime-shell'];

/**
 * A record's own text wins, even an empty one; otherwise the texts of its descendants are joined
 * in order without separators.
 */
function textOf(record: PropsNodeRecord): string {
  return record.text ?? record.children.map(textOf).join('');
}

/**
 * Depth-first, testing the record itself before its children, so the first match in document order
 * is returned.
 */
function find(record: PropsNodeRecord, wanted: (record: PropsNodeRecord) => boolean): PropsNodeRecord | undefined {
  if (wanted(record)) return record;
  for (const child of record.children) {
    const found = find(child, wanted);
    if (found) return found;
  }
  return undefined;
}

function placeBelow(record: PropsNodeRecord, place: Place): Place {
  return {
    inTopbar: place.inTopbar || hasClass(record, 'topbar'),
    onDashboard: place.onDashboard || (record.type === 'main' && hasClass(record, 'page')),
    inHero: place.inHero || hasClass(record, 'hero'),
    inSectionHeader: place.inSectionHeader || hasClass(record, 'section-header'),
    childOfPreviewBar: hasClass(record, 'preview-bar'),
  };
}

function isTopbarExtra(record: PropsNodeRecord): boolean {
  // The settings button is recognised by its title, which must equal the one given in the top bar.
  if (record.type === 'button' && record.props.title === '系统设置') return true;
  return TOPBAR_EXTRAS.some((name) => hasClass(record, name));
}

/**
 * Each condition removes a whole subtree: a div inside the hero goes with its heading and
 * paragraph, while the hero's button stays.
 */
function isDashboardExtra(record: PropsNodeRecord, place: Place): boolean {
  return (
    (record.type === 'div' && place.inHero) ||
    hasClass(record, 'new-project-card') ||
    (hasClass(record, 'metric') && /^(标准模板|运行状态)/.test(textOf(record))) ||
    (record.type === 'small' && textOf(record) === '当前租户') ||
    (record.type === 'p' && place.inSectionHeader)
  );
}

function isBackToBuilder(record: PropsNodeRecord): boolean {
  return record.type === 'button' && textOf(record).trim() === '返回配置';
}

function isDropped(record: PropsNodeRecord, place: Place): boolean {
  return (
    (place.inTopbar && isTopbarExtra(record)) ||
    (place.onDashboard && isDashboardExtra(record, place)) ||
    (place.childOfPreviewBar && !isBackToBuilder(record))
  );
}

/** The brand is the way back to the project list while a project is open, and a plain title otherwise. */
function presentBrand(brand: PropsNodeRecord, projectOpen: boolean): PropsNodeRecord {
  const label = find(brand, (record) => record.type === '#text');
  const labelled = (text: string) => (label ? [{ ...label, text }] : []);
  if (projectOpen) return { ...brand, type: 'button', children: labelled('‹ 项目列表') };
  // Emptying the events makes the title inert; the button form above keeps the brand's own events
  // and so still leads home.
  return { ...brand, type: 'h2', events: [], children: labelled('层级技术模型') };
}

/** Removes or rewrites the parts of the views that the phone's layout has no room for. */
export function presentTree(tree: PropsNodeRecord): PropsNodeRecord {
  // Settled over the whole tree before the walk, because the brand can be reached before the
  // project view that decides its form.
  const projectOpen = Boolean(find(tree, (record) => PROJECT_VIEWS.some((name) => hasClass(record, name))));

  function present(record: PropsNodeRecord, place: Place): PropsNodeRecord {
    if (place.inTopbar && hasClass(record, 'brand')) return presentBrand(record, projectOpen);
    if (record.children.length === 0) return record;
    const below = placeBelow(record, place);
    const kept = record.children.filter((child) => !isDropped(child, below));
    // Changed levels are copied, so the input tree is not modified.
    return { ...record, children: kept.map((child) => present(child, below)) };
  }

  return present(tree, TOP);
}
