import type { ComponentProps } from 'react';
import { APP_ROOT } from '#runtime/display/styled/card/adapter.ts';

const APP_RELATIVE = /^\/(?!apps\/|quelm\/)/;

/** A link whose `href` may be a path within this app, such as "/me". */
export function AppLink({ href, ...props }: ComponentProps<'a'>) {
  return <a {...props} href={href && APP_RELATIVE.test(href) ? APP_ROOT + href : href} />;
}

export function MapReturnLink() {
  return (
    <a className="map-return-link" href="/map/?view=map" aria-label="返回 IXU 地图">
      <span aria-hidden="true">←</span>
      <strong>返回地图</strong>
    </a>
  );
}
