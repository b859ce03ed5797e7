// The addresses of this installation's services. Fill them in before building the phone's package. All settings are
// described in src/environments/installation.ts.
globalThis.quorvaInstallation = {
  // A stand-in server on the developer's machine. To connect the phone to it over the USB cable, run:
  // adb reverse tcp:4300 tcp:4300
  origin: 'http://localhost:4300',
  // For a real operator, also set `gatewaysUrl: { cashvioApi: 'https://…' }`. Remove `idempotencyKeys` unless the
  // sportsbook, user, wallet and payment services support the header `Idempotency-Key`. If their CORS rules don't allow
  // it, no login, bet or payment works.
  idempotencyKeys: true,
};
