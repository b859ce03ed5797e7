import { type ChildProcess, spawn, type StdioOptions } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { fileURLToPath } from 'node:url';

export const root = fileURLToPath(new URL('../..', import.meta.url)).replace(/\/$/, '');

/** Turns off Angular's build cache, which only one build at a time can use. */
export const uncached = { CI: 'true' };

interface Options {
  env?: NodeJS.ProcessEnv;
  stdio?: StdioOptions;
}

export const startNode = (args: readonly string[], { env, stdio = 'inherit' }: Options = {}): ChildProcess =>
  // Every browser test starts a stand-in server. `NODE_COMPILE_CACHE` cuts the server's start-up time by a third.
  spawn(process.execPath, args, {
    cwd: root,
    stdio,
    env: { NODE_COMPILE_CACHE: `${root}/.cache/node`, ...process.env, ...env },
  });

export const ng = (...args: readonly string[]): string[] => ['node_modules/@angular/cli/bin/ng.js', ...args];

export async function exitCode(child: ChildProcess): Promise<number> {
  const [code] = (await once(child, 'exit')) as [number | null];
  return code ?? 1;
}

/** Runs a script and waits for its end. If the script fails, this process exits, too. */
export async function runNode(args: readonly string[], options?: Options): Promise<void> {
  const code = await exitCode(startNode(args, options));
  if (code !== 0) process.exit(code);
}

export interface RunningOperator {
  url: string;
  /** The server's output after its first line, such as the demo's codes and e-mails. */
  words: Readable;
  stop(): void;
}

/** Starts a stand-in server and waits until it is ready. */
export async function startOperator(port: number, ...args: readonly string[]): Promise<RunningOperator> {
  const child = startNode(['operator/main.ts', '--port', String(port), ...args], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const ended = once(child, 'exit').then(([code]) => {
    throw new Error(`The stand-in server ended with code ${code}.`);
  });
  ended.catch(() => undefined);
  await Promise.race([once(child.stdout!, 'data'), ended]);
  child.stdout!.resume();
  return { url: `http://localhost:${port}`, words: child.stdout!, stop: () => void child.kill() };
}
