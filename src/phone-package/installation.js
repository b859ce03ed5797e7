// Where this installation's services are. Fill in before the package is built; see src/environments/installation.ts.
globalThis.quorvaInstallation = {
  // A stand-in server on the developer's machine, reached over the cable: adb reverse tcp:4300 tcp:4300
  origin: 'http://localhost:4300',
  // Leave this out unless the sportsbook books each key once.
  idempotencyKeys: true,
};
