/*
 * Sets up the video client's page and connects it to the host. The node table and the style engine
 * made here are shared by the serialiser, the input path and the window, so that they agree on ids
 * and styles. The page is opened first, because the later steps work on its document, and the
 * display comes before navigation, files and media, which are handed its `requestRender`.
 */
import { defineCallbacks, host } from '../../../bridge.ts';
import type { StyledElementRecord } from '../../../trees.ts';
import { NodeTable } from '../../document/node-table.ts';
import { changeForeground, openPage } from '../../document/page.ts';
import { StyleEngine } from '../../style-engine/engine.ts';
import { orientation } from '../../style-engine/media.ts';
import { currentTheme, type LayoutOverrides, videoStyleOptions } from '../../style-engine/options.ts';
import type { StyleRule } from '../../style-engine/style-rule.ts';
import { installStyledDisplay, pageSkeleton } from '../display.ts';
import { type StyledContext, serialize } from '../serialize.ts';
import { installFiles } from './files.ts';
import { applyInput, dispatchInput } from './input.ts';
import { installMedia, mediaState } from './media.ts';
import { currentRoute, installNavigation } from './navigation.ts';
import { installElementBehaviour, installWindow } from './window.ts';

interface VideoAdapterOptions {
  styleRules: StyleRule[];
  overrideLayout: LayoutOverrides;
  beforePass(): void;
  /** Sees each click before the page's listeners do. */
  beforeClick(element: Element): void;
}

/** An `output` shows one text, under an id that stays the same however often the text is replaced. */
const OUTPUT_TEXT_ID_OFFSET = 1_000_000;

/**
 * Undefined lets the serialiser write the children as usual; a returned object is merged into the
 * record and replaces them.
 */
function specialContent(element: Element, { id, type, attrs, style }: StyledElementRecord) {
  if (type === 'video') return { media: { ...mediaState(element), src: attrs.src ?? '' } };
  if (type !== 'output') return undefined;
  // An output with the id 7 shows its text under 1000007. The ids stay distinct as long as the
  // node table's own remain below the offset.
  return { children: [{ id: id + OUTPUT_TEXT_ID_OFFSET, type: '#text' as const, text: element.textContent, style }] };
}

/** Gives the video client its document and browser objects, and keeps the host's picture of the page current. */
export function installVideoAdapter({ styleRules, overrideLayout, beforePass, beforeClick }: VideoAdapterOptions) {
  const config = host('config');
  openPage(pageSkeleton('quick-video'), config);
  const { documentElement, body } = document;

  const nodes = new NodeTable();
  const engine = new StyleEngine(styleRules, videoStyleOptions(overrideLayout));
  const context: StyledContext = { nodes, engine, specialContent };

  const display = installStyledDisplay({
    ...context,
    root: body,
    beforePass,
    buildTree: () => [
      { path: currentRoute(), theme: currentTheme() },
      serialize(context, body, { ...engine.style(documentElement), path: 'html' }),
    ],
    deliver(element, type, data) {
      // The input is applied first, so that both `beforeClick` and the page's listeners meet the
      // element in its new state.
      applyInput(element, data);
      if (type === 'click') beforeClick(element);
      dispatchInput(element, type, data, nodes);
    },
    viewportChanged() {
      // The new size is already in place here: 844 by 390 gives `mobile-landscape`. The attribute
      // is set before the event, so that resize listeners find it up to date.
      documentElement.setAttribute('data-client', `mobile-${orientation()}`);
      dispatchEvent(new Event('resize'));
    },
  });

  installNavigation(config.path, display.requestRender);
  installWindow(engine);
  installElementBehaviour(nodes, display);
  installFiles(nodes, display.requestRender);
  installMedia(nodes, display.requestRender);
  defineCallbacks({ __foreground: changeForeground });
}
