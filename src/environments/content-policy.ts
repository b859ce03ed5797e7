import { type GatewaysUrl, type Installation } from './installation';

/**
 * Returns the page's Content Security Policy. It depends on the installation record, so the app sets it only when it
 * starts.
 */
export function contentPolicy(
  gateways: GatewaysUrl,
  { liveChat, receiptPrinter, errorReports, scripts = [], frames = [] }: Installation,
): string {
  const { cashvioApi, walletApi, cms } = gateways;
  const chat = liveChat?.scriptUrl;
  const outside = [...scripts, chat];
  const printer = receiptPrinter && ['http', 'https', 'ws', 'wss'].map((way) => `${way}://${receiptPrinter.host}:*`);
  const directives: Record<string, (string | undefined)[]> = {
    'default-src': ["'none'"],
    // The receipt printer's script uses `eval`. Only shops have such a printer.
    'script-src': [...outside, receiptPrinter?.scriptUrl, receiptPrinter && "'unsafe-eval'"],
    // Angular adds the components' styles to the page as `<style>` elements.
    'style-src': ["'unsafe-inline'", ...outside],
    'font-src': outside,
    // Content documents may show pictures from any site. Receipts and barcodes are created in memory (`data:`,
    // `blob:`).
    'img-src': ['data:', 'blob:', 'https:', ...Object.values(gateways)],
    'media-src': [cms],
    // The worker that creates images of receipts has no file. It is started from memory.
    'worker-src': ['blob:'],
    // An entry that begins with https doesn't allow live connections (wss). They need their own entries.
    'connect-src': [
      ...Object.values(gateways),
      errorReports,
      ...outside.flatMap((address) => [address, address?.replace(/^http/, 'ws')]),
      ...(printer ?? []),
    ],
    'frame-src': [cms, cashvioApi, walletApi, ...frames, chat],
    'form-action': ["'none'"],
    'base-uri': [],
  };
  return Object.entries(directives)
    .map(([name, sources]) => {
      const own = sources.includes("'none'") ? [] : ["'self'"];
      return [name, ...new Set([...own, ...sources.flatMap((source) => (source ? originOf(source) : []))])].join(' ');
    })
    .join('; ');
}

/**
 * Reduces an address to its origin, so that the policy allows everything on that host. Entries such as `blob:` stay
 * unchanged.
 */
const originOf = (source: string): string =>
  // Chromium encodes the asterisk of a wildcard, which would then match nothing.
  source.includes('//') && URL.canParse(source) ? new URL(source).origin.replace('%2A', '*') : source;

export function applyContentPolicy(policy: string): void {
  const meta = document.createElement('meta');
  meta.httpEquiv = 'Content-Security-Policy';
  meta.content = policy;
  document.head.append(meta);
}
