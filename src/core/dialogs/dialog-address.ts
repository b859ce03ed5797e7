import { PRIMARY_OUTLET, UrlSegment, UrlSegmentGroup, type UrlSerializer, UrlTree } from '@angular/router';

export const DIALOG_OUTLET = 'modal';

/**
 * Removes the dialog from an address. A section can have its own dialogs, so every level of the address is searched.
 */
export function withoutDialog(tree: UrlTree, queryParams = tree.queryParams): UrlTree {
  return new UrlTree(prune(tree.root), queryParams, tree.fragment);
}

/** Path of the page that an address opens, without dialog, query and fragment. */
export const pageOf = (serializer: UrlSerializer, address: string): string =>
  serializer.serialize(withoutDialog(serializer.parse(address), {})).split('#')[0]!;

/** Adds a dialog to a page's address. If the address has no page yet, the dialog opens over the start page. */
export function withDialog(page: UrlTree, route: string, params: Record<string, string>, query: object): UrlTree {
  const root = prune(page.root);
  const children = { ...root.children };
  children[PRIMARY_OUTLET] ??= new UrlSegmentGroup([new UrlSegment('pl', {})], {});
  children[DIALOG_OUTLET] = new UrlSegmentGroup([new UrlSegment(route, params)], {});
  return new UrlTree(new UrlSegmentGroup(root.segments, children), { ...page.queryParams, ...query }, page.fragment);
}

/** Route name of the dialog that an address opens; undefined if it opens none. */
export function dialogOf(tree: UrlTree): string | undefined {
  return findDialog(tree.root);
}

function findDialog(group: UrlSegmentGroup): string | undefined {
  const own = group.children[DIALOG_OUTLET]?.segments[0]?.path;
  return own ?? Object.values(group.children).map(findDialog).find(Boolean);
}

function prune(group: UrlSegmentGroup): UrlSegmentGroup {
  const children = Object.entries(group.children)
    .filter(([outlet]) => outlet !== DIALOG_OUTLET)
    .map(([outlet, child]) => [outlet, prune(child)] as const);
  return new UrlSegmentGroup(group.segments, Object.fromEntries(children));
}
