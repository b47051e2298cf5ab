/*
 * Turns a style sheet and its imports into a flat list of rules for the style engine, and throws
 * at the place in the sheet where something cannot be used. Each file is parsed and its nodes are
 * walked in order: media rules narrow the condition handed down, imports are compiled where they
 * stand, and a plain rule gives an entry for each pair of selector and declaration block. One call
 * shares a single set of files already compiled.
 */
import { readFileSync } from 'node:fs';
import { dirname, resolve } from 'node:path';
import { type AtRule, type Container, type Declaration, parse, type Rule } from 'postcss';
import { expand, tokens } from '#runtime/display/style-engine/shorthands.ts';
import type { Orientation, StyleRule } from '#runtime/display/style-engine/style-rule.ts';
import type { Style } from '#runtime/trees.ts';
import { selectorFault, specificity } from './selector.ts';

type Condition = Pick<StyleRule, 'media' | 'client'>;

/**
 * Added to a selector's specificity, this lifts an important declaration above ordinary ones while
 * plain specificities stay below a million.
 */
const IMPORTANT_SPEC = 1_000_000;

/** Undoes a formatter's line breaks and spacing, which the engine's simple patterns do not expect. */
function tidy(text: string): string {
  return text.trim().replace(/\s+/g, ' ').replaceAll('( ', '(').replaceAll(' )', ')');
}

function entryOf({ prop, value }: Declaration): [string, string] {
  // Custom property names are case-sensitive, so they keep their spelling.
  const name = prop.startsWith('--') ? prop : prop.toLowerCase();
  return [name, name === 'font' ? tidy(value).replace(' / ', '/') : tidy(value)];
}

/**
 * The engine expands a rule's shorthands over its longhands, whatever their order. A longhand that follows its
 * shorthand therefore begins a new block, which becomes a later rule.
 */
function blocksOf(declarations: Declaration[]): Style[] {
  const blocks: Style[] = [];
  for (const [name, value] of declarations.map(entryOf)) {
    const block = blocks.at(-1);
    // A declaration fits if its value survives expansion together with the block so far. After
    // "margin: 0", a margin-top of 1px would come back as 0, so it has to open a new block.
    const fits = block && expand({ ...block, [name]: value }, { splitValue: tokens })[name] === value;
    if (fits) block[name] = value;
    else blocks.push({ [name]: value });
  }
  return blocks;
}

function compileRule(rule: Rule, condition: Condition): StyleRule[] {
  // Without this check, the filter below would drop nested rules silently.
  if (rule.some((node) => node.type === 'rule' || node.type === 'atrule')) throw rule.error('Rules cannot be nested');
  const declarations = rule.nodes.filter((node) => node.type === 'decl');
  const ordinary = blocksOf(declarations.filter(({ important }) => !important));
  const important = blocksOf(declarations.filter(({ important }) => important));

  return rule.selectors.map(tidy).flatMap((selector) => {
    const fault = selectorFault(selector);
    if (fault) throw rule.error(`"${selector}" cannot work: ${fault}`);
    const spec = specificity(selector);
    return [
      ...ordinary.map((values) => ({ selector, ...condition, spec, values })),
      ...important.map((values) => ({ selector, ...condition, spec: IMPORTANT_SPEC + spec, values })),
    ];
  });
}

function conditionWithin(media: AtRule, outer: Condition): Condition {
  const query = tidy(media.params);
  // Orientation goes into client and other queries stay as text in media, which is why one of each
  // can be combined.
  const client = /^\(orientation: ?(portrait|landscape)\)$/.exec(query)?.[1] as Orientation | undefined;
  if (client) return { ...outer, client };
  if (/\bprint\b|[<>]/.test(query)) throw media.error(`The style engine would take "${query}" as always met`);
  if (outer.media) throw media.error('Only an orientation can be nested with another media condition');
  return { ...outer, media: query };
}

/** Compiles a style sheet and those it imports into a rule table, in cascade order. */
export function compileStyleSheet(entry: string): StyleRule[] {
  const compiled = new Set<string>();

  function compileFile(file: string, condition: Condition): StyleRule[] {
    if (compiled.has(file)) return [];
    // Marked before parsing, so that files importing each other do not recurse for ever. A file
    // adds its rules only where it is first reached.
    compiled.add(file);
    return compileNodes(parse(readFileSync(file, 'utf8'), { from: file }), file, condition);
  }

  function compileAtRule(rule: AtRule, file: string, condition: Condition): StyleRule[] {
    if (rule.name === 'media') return compileNodes(rule, file, conditionWithin(rule, condition));
    // The path is false for another at-rule and undefined for an import with anything after its
    // address, such as a media query. Both are refused below.
    const path = rule.name === 'import' && /^(?:url\()?["']([^"']+)["']\)?$/.exec(rule.params)?.[1];
    if (!path) throw rule.error(`The style engine has no use for "@${rule.name} ${rule.params}"`);
    return compileFile(resolve(dirname(file), path), condition);
  }

  function compileNodes(container: Container, file: string, condition: Condition): StyleRule[] {
    return (container.nodes ?? []).flatMap((node) => {
      if (node.type === 'rule') return compileRule(node, condition);
      return node.type === 'atrule' ? compileAtRule(node, file, condition) : [];
    });
  }

  return compileFile(resolve(entry), { media: '' });
}
