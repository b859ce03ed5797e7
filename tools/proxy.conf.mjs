import { gateways } from '../operator/server-context.ts';

/** Address of the stand-in server, which receives all requests for the operator's services. */
const operator = `http://localhost:${process.env.OPERATOR_PORT ?? 4301}`;

export default {
  ...Object.fromEntries([...gateways, '/control'].map((path) => [path, { target: operator }])),
  '/_v3/ws': { target: operator, ws: true },
  // In development there is no installation record: its script is empty.
  '/installation.js': {
    bypass: (request, response) => {
      response.end();
      return request.url;
    },
  },
};
