/*
 * Turns a node and its descendants into plain records that share one sequence number. Functions
 * have no JSON form, so handlers such as `onClick` are listed by name in `events` and other
 * functions are left out.
 */
import type { PropsNodeRecord } from '../../trees.ts';
import type { RendererNode } from './renderer-node.ts';

const HANDLER_NAME = /^on[A-Z]/;

export function serialize(node: RendererNode, sequence: number): PropsNodeRecord {
  const props: PropsNodeRecord['props'] = {};
  const events: string[] = [];
  for (const name in node.props) {
    const value = node.props[name];
    if (name === 'children' || name === 'ref' || typeof value === 'symbol') continue;
    if (typeof value !== 'function') props[name] = value;
    else if (HANDLER_NAME.test(name)) events.push(name);
  }
  const children = node.children.map((child) => serialize(child, sequence));
  return { sequence, id: node.id, type: node.type, props, events, hidden: node.hidden, text: node.text, children };
}
