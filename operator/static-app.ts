import type { FastifyInstance } from 'fastify';
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readFile, stat } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { HttpError } from './errors.ts';
import { gateways } from './office.ts';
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

// Files are compressed quickly rather than well, as every browser test starts a new server. The build has already
// compressed what the start page waits for.
const packers = {
  br: (data: Buffer) => promisify(brotliCompress)(data, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: (data: Buffer) => promisify(gzip)(data),
};
type Encoding = keyof typeof packers;

/** Addresses that begin like this belong to services: an unknown one is an error, never a page of the app. */
const SERVICES = [...gateways, '/control', '/_v3'];

/** The script that tells the page about this installation's services, before the app starts. */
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

/** Serves the built app. Every path that names no file is a page of the app. */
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
      const data = path === page ? withInstallation(await readFile(path, 'utf8')) : await readFile(path);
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
    // An address that doesn't end like a file is a page of the app. It may hold a dot all the same: a match's address
    // has the players' names in it.
    if (!file && !(extname(asked) in TYPES)) file = await load((path = page));
    if (!file) throw new HttpError(404, 'Nie znaleziono');

    const type = extname(path);
    // The build adds a hash of their content to file names; "first-request.js" has none and may change.
    const hasMark = /[\\/](main|chunk|polyfills|styles)-[\w-]{8}\.(js|css)$/.test(path);
    const isPicture = /^(img|media|fonts)\//.test(asked);
    const keep = hasMark ? 'public, max-age=31536000, immutable' : isPicture ? 'public, max-age=86400' : 'no-cache';
    reply
      .type(TYPES[type] ?? 'application/octet-stream')
      .header('cache-control', keep)
      .header('etag', file.tag)
      .header('vary', 'Origin, Accept-Encoding');
    if (request.protocol === 'https') reply.header('strict-transport-security', 'max-age=31536000');
    // No other site may frame the app and lay its own buttons over it. This concerns the app's page alone: pages that
    // the app frames come from the services.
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

const withInstallation = (page: string): Buffer =>
  Buffer.from(page.replace('</body>', `<script src="${INSTALLATION}"></script></body>`));
