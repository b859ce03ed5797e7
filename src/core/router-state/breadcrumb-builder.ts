import { type ActivatedRouteSnapshot, PRIMARY_OUTLET, type RouterStateSnapshot } from '@angular/router';
import type { Crumb } from './router-state';

interface Entry {
  label?: string;
  /** The configured paths from the root to this route, such as "/pl/:id/". */
  url: string;
  /** The segments of the page's address that belong to this route. */
  urlSegments: string[];
  isEmptyPath: boolean;
  visible?: boolean;
  subPage?: string;
}

/** Builds the breadcrumb of a single page. Create a new builder for each page. */
export class BreadcrumbBuilder {
  private breadcrumb: Crumb[] = [];
  private subPage?: string;
  private lastBreadcrumbVisible?: boolean = true;

  build(snapshot: RouterStateSnapshot): this {
    const entries = entriesOf(snapshot.root);
    this.subPage = entries.findLast((entry) => entry.subPage)?.subPage;
    const kept = entries.filter((entry) => entry.label || (hasParameters(entry) && !entry.isEmptyPath));
    if (kept.length) this.lastBreadcrumbVisible = kept.at(-1)?.visible;
    this.breadcrumb = crumbsOf(kept);
    const { fragment } = snapshot.root;
    if (fragment && kept.length > 1) for (const crumb of this.breadcrumb.slice(-2)) crumb.fragment = fragment;
    return this;
  }

  getBreadcrumb(): Crumb[] {
    return [...this.breadcrumb];
  }
  getSubPage(): string | undefined {
    return this.subPage;
  }
  /** The last crumb is hidden only if its route declares `breadcrumbVisible: false`. */
  isLastBreadcrumbVisible(): boolean {
    return this.lastBreadcrumbVisible !== false;
  }
}

export function primaryChain(root: ActivatedRouteSnapshot): ActivatedRouteSnapshot[] {
  const child = root.children.find(({ outlet }) => outlet === PRIMARY_OUTLET);
  return child ? [root, ...primaryChain(child)] : [root];
}

function entriesOf(root: ActivatedRouteSnapshot): Entry[] {
  let url = '/';
  return primaryChain(root).map(({ routeConfig, url: segments }) => {
    const path = routeConfig?.path ?? '';
    if (path) url += `${path}/`;
    const data = routeConfig?.data;
    return {
      label: routeConfig?.label,
      url,
      urlSegments: segments.map((segment) => segment.path),
      isEmptyPath: !path,
      visible: data ? (data['breadcrumbVisible'] as boolean | undefined) : true,
      subPage: data?.['subPage'] as string | undefined,
    };
  });
}

const hasParameters = ({ url }: Entry): boolean => url.includes(':');

function crumbsOf(entries: Entry[]): Crumb[] {
  const plain = entries
    .filter((entry) => !hasParameters(entry))
    .map(({ label = '', url }): Crumb => ({ label, routerPath: url, routerParams: [] }));
  const routerPath = plain.at(-1)?.routerPath ?? '/';
  return [...plain, ...entries.filter(hasParameters).flatMap((entry) => parameterCrumbs(entry, routerPath))];
}

/**
 * The first half of a page's parameters are ids. The second half are the names that belong to these ids. Each name gets
 * a crumb.
 */
function parameterCrumbs({ url, urlSegments }: Entry, routerPath: string): Crumb[] {
  const count = url.split(':').filter((piece) => !piece.slice(0, -1).includes('/')).length;
  const values = urlSegments.slice(0, count);
  const ids = values.slice(0, Math.floor(values.length / 2));
  const names = values.slice(ids.length);
  return names.map((label, at) => ({
    label,
    routerPath,
    routerParams: [...ids.slice(0, at + 1), ...names.slice(0, at + 1)],
  }));
}
