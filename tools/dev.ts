import { parseArgs } from 'node:util';
import { freePorts, takenPort } from './lib/ports.ts';
import { exitCode, ng, startNode, startOperator, uncached } from './lib/processes.ts';

const { values } = parseArgs({
  options: {
    port: { type: 'string' },
    /** "0.0.0.0" lets phones on the same network connect. */
    host: { type: 'string', default: 'localhost' },
    /** "web", "terminal", "tv", "jackpot" or "match-animation". Default: the phone app. */
    edition: { type: 'string' },
    cached: { type: 'boolean', default: false },
  },
});

// Consecutive ports for the page, the operator's services and the cash provider's pages.
const portsNeeded = 3;
const port = values.port ? Number(values.port) : await freePorts(portsNeeded);
const taken = await takenPort(port, portsNeeded);
if (taken !== undefined) {
  console.error(`Port ${taken} is taken: end the program that uses it, or run "npm run dev" for free ports.`);
  process.exit(1);
}

const operator = await startOperator(port + 1, '--host', values.host, '--origin', `http://localhost:${port}`);
operator.words.pipe(process.stdout);
// In development, the terminal's devices are imitated.
const edition = values.edition === 'terminal' ? 'terminal-test' : values.edition;
const target = ['client:build:development', ...(edition ? [edition] : [])].join();
const server = startNode(ng('serve', '--build-target', target, '--port', String(port), '--host', values.host), {
  env: { OPERATOR_PORT: String(port + 1), ...(values.cached ? {} : uncached) },
});
for (const signal of ['SIGINT', 'SIGTERM'] as const) process.on(signal, () => server.kill(signal));

void announce(`http://localhost:${port}/`);
const code = await exitCode(server);
operator.stop();
process.exit(code);

async function announce(address: string): Promise<void> {
  while (!(await fetch(address).catch(() => null))?.ok) await new Promise((resolve) => setTimeout(resolve, 300));
  console.log(`\nOpen ${address}\n`);
}
