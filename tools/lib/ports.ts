import { createServer } from 'node:net';

/** First of `count` free ports in a row: the cash provider's pages stand one port above the operator's. */
export async function freePorts(count: number): Promise<number> {
  for (;;) {
    // Below the range from which systems hand out ports; random and in steps, since several runs look at the same time.
    const first = 20_000 + count * Math.floor(Math.random() * (10_000 / count));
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
