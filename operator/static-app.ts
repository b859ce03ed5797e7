import type { FastifyInstance } from 'fastify';
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { HttpError } from './errors.ts';
import { gateways } from './server-context.ts';
import type { Switches } from './switches.ts';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
};
const PACKABLE = new Set(['.html', '.js', '.mjs', '.css', '.json', '.map', '.txt', '.svg']);

// Uses fast compression, because every browser test starts a new server. The build has already compressed the files
// that the start page needs first.
const packers = {
  br: (data: Buffer) => promisify(brotliCompress)(data, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: (data: Buffer) => promisify(gzip)(data),
};
type Encoding = keyof typeof packers;

/** Paths of services. An unknown address below them returns an error, not the app's page. */
const SERVICES = [...gateways, '/control', '/_v3'];

/** A script with this installation's settings. The page loads it before the app starts. */
const INSTALLATION = '/installation.js';
const installation = ({ idempotencyKeys }: Switches) => `globalThis.quorvaInstallation = {
  idempotencyKeys: ${idempotencyKeys},
  liveChat: { scriptUrl: location.origin + '/site/chat.js', buttonId: 'demo' },
  ...globalThis.quorvaInstallation,
};
`;

interface Stored {
  changed: number;
  tag: string;
  data: Buffer;
  packed: Partial<Record<Encoding, Promise<Buffer>>>;
}

/** Serves the built app. For a path that isn't a file, returns the app's page. */
export function serveApp(app: FastifyInstance, folder: string, switches: Switches): void {
  const root = resolve(folder);
  const page = join(root, 'index.html');
  if (!existsSync(page)) throw new Error(`No index.html in ${root}: build it first.`);
  const files = new Map<string, Stored>();

  const load = async (path: string): Promise<Stored | undefined> => {
    const info = await stat(path).catch(() => undefined);
    if (!info?.isFile()) return undefined;
    let file = files.get(path);
    if (file?.changed !== info.mtimeMs) {
      const data = await readFile(path);
      const tag = `"${createHash('sha1').update(data).digest('base64url')}"`;
      const packed = await readFile(`${path}.br`).catch(() => undefined);
      files.set(
        path,
        (file = { changed: info.mtimeMs, tag, data, packed: packed ? { br: Promise.resolve(packed) } : {} }),
      );
    }
    return file;
  };

  app.get(INSTALLATION, (_request, reply) =>
    reply.type(TYPES['.js']!).header('cache-control', 'no-cache').send(installation(switches)),
  );

  app.get('/*', async (request, reply) => {
    const asked = (request.params as { '*': string })['*'];
    let path = join(root, asked);
    const isService = SERVICES.some((base) => `/${asked}/`.startsWith(`${base}/`));
    if (isService || (path !== root && !path.startsWith(root + sep))) throw new HttpError(404, 'Nie znaleziono');
    let file = await load(path);
    // A path without a known file extension is a page of the app, even if it contains a dot, for example in a player's
    // name.
    if (!file && !(extname(asked) in TYPES)) file = await load((path = page));
    if (!file) throw new HttpError(404, 'Nie znaleziono');

    const type = extname(path);
    // The names of these files contain a hash of their content, so browsers can cache them for a long time. Other
    // scripts, such as first-request.js, keep their names when they change, so browsers must check for a new version.
    const hasMark = /[\\/](main|chunk|polyfills|styles)-[\w-]{8}\.(js|css)$/.test(path);
    const isPicture = /^(img|media|fonts)\//.test(asked);
    const keep = hasMark ? 'public, max-age=31536000, immutable' : isPicture ? 'public, max-age=86400' : 'no-cache';
    reply
      .type(TYPES[type] ?? 'application/octet-stream')
      .header('cache-control', keep)
      .header('etag', file.tag)
      .header('vary', 'Origin, Accept-Encoding');
    if (request.protocol === 'https') reply.header('strict-transport-security', 'max-age=31536000');
    // Prevents clickjacking: no other site may show the app in an iframe. The services' pages must not get this header,
    // because the app shows some of them in iframes from another origin.
    if (path === page)
      reply.header('content-security-policy', "frame-ancestors 'self'").header('x-content-type-options', 'nosniff');
    if (request.headers['if-none-match'] === file.tag) return reply.code(304).send();
    const accepted = String(request.headers['accept-encoding']);
    const encoding = (['br', 'gzip'] as const).find((one) => accepted.includes(one));
    if (!encoding || !PACKABLE.has(type)) return reply.send(file.data);
    return reply
      .header('content-encoding', encoding)
      .send(await (file.packed[encoding] ??= packers[encoding](file.data)));
  });
}
