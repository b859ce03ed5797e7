import { parseArgs } from 'node:util';
import { createOperator } from './server.ts';

const { values } = parseArgs({
  options: {
    port: { type: 'string' },
    host: { type: 'string' },
    seed: { type: 'string' },
    now: { type: 'string' },
    app: { type: 'string' },
    origin: { type: 'string', multiple: true },
    quiet: { type: 'boolean' },
  },
});

const port = Number(values.port ?? process.env['PORT'] ?? 0);
const operator = await createOperator({
  port,
  host: values.host,
  seed: values.seed === undefined ? undefined : Number(values.seed),
  now: values.now === undefined ? undefined : Date.parse(values.now),
  app: values.app,
  origins: values.origin,
}).catch((error: NodeJS.ErrnoException) => {
  if (error.code !== 'EADDRINUSE') throw error;
  console.error(`Port ${port} or the next one is taken: stop what runs there, or choose another with --port.`);
  process.exit(1);
});
if (!values.quiet) console.log(`operator listening on ${operator.url}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void operator.close().then(() => process.exit(0)));
}
