/** The development server hands everything that is the operator's over to the stand-in server. */
const operator = `http://localhost:${process.env.OPERATOR_PORT ?? 4301}`;
const paths = ['/sportsbook', '/user-api', '/wallet-api', '/payment-api', '/site', '/control'];

export default {
  ...Object.fromEntries(paths.map((path) => [path, { target: operator }])),
  '/_v3/ws': { target: operator, ws: true },
};
