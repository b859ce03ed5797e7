type SlideTarget = { route: string } | { url: string } | undefined;

/** Where a slide leads: to a page of the app or to an external page. Undefined if its address isn't a web address. */
export function slideTarget(href: string, operatorSite: string): SlideTarget {
  const site = new URL(operatorSite);
  if (!URL.canParse(href, site.origin)) return undefined;
  const { protocol, origin, pathname, search, hash, href: url } = new URL(href, site.origin);
  if (!/^https?:$/.test(protocol)) return undefined;
  if (origin === site.origin && /^\/(pl|en)(\/|$)/.test(pathname)) return { route: pathname + search + hash };
  return { url };
}
