import { createServer } from 'node:net';
import { availableParallelism } from 'node:os';

/** First of `count` free ports in a row: the cash provider's pages are one port above the operator's. */
export async function freePorts(count: number): Promise<number> {
  // Each test worker looks for ports in a range of its own: a server opens its ports a second or more after this
  // search, and until then another worker would find them free, too.
  const parts = availableParallelism();
  const part = Number(process.env['TEST_PARALLEL_INDEX'] ?? Math.floor(Math.random() * parts)) % parts;
  const steps = Math.floor(10_000 / parts / count);
  for (;;) {
    // The ports lie below the range that systems hand out. They are picked at random and in steps, since several runs
    // look at the same time.
    const first = 20_000 + count * (part * steps + Math.floor(Math.random() * steps));
    if ((await takenPort(first, count)) === undefined) return first;
  }
}

export async function takenPort(first: number, count: number): Promise<number | undefined> {
  for (let port = first; port < first + count; port++) {
    if (!(await isFree(port, '127.0.0.1')) || !(await isFree(port, '::1'))) return port;
  }
  return undefined;
}

function isFree(port: number, host: string): Promise<boolean> {
  return new Promise((resolve) => {
    const server = createServer()
      .once('error', (error: NodeJS.ErrnoException) => resolve(error.code !== 'EADDRINUSE'))
      .once('listening', () => server.close(() => resolve(true)))
      .listen(port, host);
  });
}
