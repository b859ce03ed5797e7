// Where this installation's services are. Fill in before the package is built; see src/environments/installation.ts.
globalThis.quorvaInstallation = {
  // A stand-in server on the developer's machine, reached over the cable: adb reverse tcp:4300 tcp:4300
  origin: 'http://localhost:4300',
  // Leave this out unless sportsbook and payment service both act once on each `Idempotency-Key`, and both let that header
  // through to pages opened as files (`Access-Control-Allow-Headers`): otherwise every bet and every payment fails here.
  idempotencyKeys: true,
};
