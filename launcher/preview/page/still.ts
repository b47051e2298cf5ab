/** Draws one view into the document that it runs in, for a screenshot. */
import type { View } from '../../screen/view.ts';
import { Painter } from './painter.ts';

const painter = new Painter(document, { resourceUrl: (address) => `/resource?${new URLSearchParams({ address })}` });

Object.assign(globalThis, { paintStill: (view: View) => painter.paint(view) });
