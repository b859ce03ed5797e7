import { createServer } from 'node:net';
import { availableParallelism } from 'node:os';

/**
 * Returns the first of `count` consecutive free ports. The stand-in server needs two: one for the services, and the
 * next one for the cash provider's pages.
 */
export async function freePorts(count: number): Promise<number> {
  // Each test worker searches its own range of ports. Otherwise, two workers could find the same free ports before
  // their servers have opened them.
  const parts = availableParallelism();
  const part = Number(process.env['TEST_PARALLEL_INDEX'] ?? Math.floor(Math.random() * parts)) % parts;
  const steps = Math.floor(10_000 / parts / count);
  for (;;) {
    // These ports are below the range that operating systems assign automatically. Choosing at random makes it unlikely
    // that parallel runs pick the same ones.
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
