import { gateways } from '../operator/office.ts';

/** The development server hands everything that is the operator's over to the stand-in server. */
const operator = `http://localhost:${process.env.OPERATOR_PORT ?? 4301}`;

export default {
  ...Object.fromEntries([...gateways, '/control'].map((path) => [path, { target: operator }])),
  '/_v3/ws': { target: operator, ws: true },
};
