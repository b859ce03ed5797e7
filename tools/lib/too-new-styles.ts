import { createRequire } from 'node:module';
import type { CompatData, Identifier } from '@mdn/browser-compat-data';
import postcss, { type ChildNode, type Declaration } from 'postcss';

export const OLDEST_CHROMIUM = 109;

/** Properties that are purely cosmetic. Without them, the layout stays the same. */
const MAY_BE_MISSING = /^(scrollbar-(width|color)|text-wrap)$/;

const { css } = createRequire(import.meta.url)('@mdn/browser-compat-data') as CompatData;
const { properties, selectors, types, 'at-rules': atRules } = css as Record<string, Identifier>;

/** All CSS functions by name. The compatibility tables group them by type instead. */
const functions = new Map<string, Identifier>();
for (const kind of [...Object.values(types!), types!] as Identifier[])
  for (const [name, feature] of Object.entries(kind)) functions.set(name, feature as Identifier);

/**
 * Lists the CSS features that a style sheet uses but the oldest supported browser lacks. Features with a fallback are
 * left out.
 */
export function tooNewStyles(sheet: string): { line: number; name: string }[] {
  const found: { line: number; name: string }[] = [];
  const visit = (node: ChildNode): void => {
    if (node.type === 'atrule' && node.name === 'supports') return;
    if (node.type !== 'decl' || !hasFallback(node))
      for (const name of lacking(node)) found.push({ line: node.source!.start!.line, name });
    if ('nodes' in node) node.nodes?.forEach(visit);
  };
  postcss.parse(sheet).nodes.forEach(visit);
  return found;
}

/**
 * Old browsers skip a CSS value that they don't know, and use the earlier value of the same property instead. They
 * don't skip a value with `var()`, so the earlier value is lost.
 */
function hasFallback(declaration: Declaration): boolean {
  const { prop, value } = declaration;
  const before = declaration.prev();
  const isReplaced = before?.type === 'decl' && before.prop === prop && !prop.startsWith('--');
  return MAY_BE_MISSING.test(prop) || (isReplaced && !value.includes('var('));
}

function lacking(node: ChildNode): string[] {
  const among = (text: string, pattern: RegExp, find: (name: string) => Identifier | undefined) =>
    [...text.matchAll(pattern)].map(([, name]) => name!).filter((name) => isLacking(find(name)));

  if (node.type === 'comment') return [];
  if (node.type === 'decl') {
    const property = properties![node.prop];
    if (isLacking(property)) return [node.prop];
    const value = node.value.replace(/'[^']*'|"[^"]*"|--[\w-]+/g, '');
    return [
      ...among(value, /([a-z][\w-]*)\(/g, (name) => functions.get(name)),
      ...among(value, /([a-z][\w-]*)(?![\w(-])/g, (word) => property?.[word]),
      ...among(value, /\d([a-z]+)\b/g, (unit) => types!['length']![unit]),
    ];
  }
  // Old browsers can't read nested rules. The build doesn't flatten those in `public`, because it copies that folder
  // unchanged.
  if (node.parent?.type === 'rule') return ['nesting'];
  if (node.type === 'rule') return among(node.selector, /:([a-z-]+)/g, (name) => selectors![name]);
  const rule = atRules![node.name];
  return isLacking(rule) ? [`@${node.name}`] : among(node.params, /\(\s*([a-z-]+)/g, (name) => rule?.[name]);
}

/**
 * Whether the oldest supported browser lacks this CSS feature. A feature that isn't in the compatibility tables counts
 * as supported.
 */
function isLacking(feature: Identifier | undefined): boolean {
  const support = feature?.__compat?.support.chrome;
  if (!support) return false;
  return ![support].flat().some(({ version_added, flags, prefix, alternative_name }) => {
    const since = Number(String(version_added).replace('≤', ''));
    return since <= OLDEST_CHROMIUM && !flags && !prefix && !alternative_name;
  });
}
