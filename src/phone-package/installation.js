// Where this installation's services are. Fill in before the phone's package is built; see
// src/environments/installation.ts.
globalThis.quorvaInstallation = {
  // A stand-in server on the developer's machine, reached over the cable: adb reverse tcp:4300 tcp:4300
  origin: 'http://localhost:4300',
  // On a real site also: gatewaysUrl: { cashvioApi: 'https://…' }, the cash provider's own origin.
  // Leave `idempotencyKeys` out unless sportsbook, user, wallet and payment service all act only once on each
  // `Idempotency-Key`, and all accept that header from pages opened as files (`Access-Control-Allow-Headers`):
  // otherwise no login, bet or payment works.
  idempotencyKeys: true,
};
