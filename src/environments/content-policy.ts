import { type GatewaysUrl, type Installation } from './installation';

/**
 * What the page may load, run, frame and connect to: the app's own files, and what the installation record names. The
 * same policy applies to every build, however it is served. The app's script sets it, as only the script knows the
 * installation record; until then the page contains nothing but its own markup.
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
    // The script from the receipt printer's maker uses `eval`. Only shops have such a printer.
    'script-src': [...outside, receiptPrinter?.scriptUrl, receiptPrinter && "'unsafe-eval'"],
    // Angular puts the components' styles into the page as `<style>` elements.
    'style-src': ["'unsafe-inline'", ...outside],
    'font-src': outside,
    // The operator's content documents show pictures from any site; receipts and codes are drawn in memory.
    'img-src': ['data:', 'blob:', 'https:', ...Object.values(gateways)],
    'media-src': [cms],
    // The worker that encodes receipts as images is created in memory.
    'worker-src': ['blob:'],
    // Live connections (wss) need entries of their own, as an https address doesn't allow them.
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
 * An address in the policy allows everything on its host, so only its origin is named. Schemes and keywords stay as
 * they are.
 */
const originOf = (source: string): string =>
  source.includes('//') && URL.canParse(source) ? new URL(source).origin : source;

export function applyContentPolicy(policy: string): void {
  const meta = document.createElement('meta');
  meta.httpEquiv = 'Content-Security-Policy';
  meta.content = policy;
  document.head.append(meta);
}
