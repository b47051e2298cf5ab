/*
 * Draws the bar at the top of the home page and the footer at its end, both opening with the same
 * button back to the top. The bar's links lead to other pages, while its main button only scrolls
 * to the selection section.
 */
import { TitleLines } from '../../kit/blocks.tsx';
import { BrandName, type NavLink } from '../../kit/chrome.tsx';
import { Button } from '../../kit/controls.tsx';
import { scrollToTop } from '../../lib/navigation.ts';
import { scrollToSelection } from './selection-anchor.ts';

/**
 * Each pair is a label and an address. The address is also the React key, so no two entries may
 * share one.
 */
const LINKS: NavLink[] = [
  ['我的 PAMU', '/quelm/me'],
  ['注册 / 使用流程', '/quelm/start'],
  ['卡商接入工作台', '/quelm/provider'],
];

function BrandButton() {
  return (
    <button type="button" className="select-brand" aria-label="回到顶部" onClick={scrollToTop}>
      <BrandName />
    </button>
  );
}

export function HomeNav() {
  return (
    <header className="select-nav home-nav">
      <BrandButton />
      <nav>
        {LINKS.map(([label, href]) => (
          <a key={href} className="provider-nav-link" href={href}>
            {label}
          </a>
        ))}
      </nav>
      <Button tone="primary" onClick={scrollToSelection}>
        开始选择
      </Button>
    </header>
  );
}

/**
 * The page passes `live` as true for a 'ready' catalogue alone, so loading, empty and failed all
 * show the waiting line.
 */
export function HomeFooter({ live }: { live: boolean }) {
  return (
    <footer className="select-footer">
      <BrandButton />
      <p>
        <TitleLines title={['最好的推荐，不是展示最多选择。', '而是让差异变得足够清楚。']} />
      </p>
      <small>{`PAMU SELECT · ${live ? 'LIVE CATALOG' : 'WAITING FOR VERIFIED PRODUCTS'}`}</small>
    </footer>
  );
}
