// The addresses of this installation's services. Fill them in before building the phone's package. All settings are
// described in src/environments/installation.ts.
globalThis.quorvaInstallation = {
  // A stand-in server on the developer's machine. To connect the phone to it over the USB cable, run:
  // adb reverse tcp:4300 tcp:4300
  origin: 'http://localhost:4300',
  // For a real operator, also set `gatewaysUrl: { cashvioApi: 'https://…' }`. Keep `idempotencyKeys` only if the
  // sportsbook, user, wallet and payment services support the header `Idempotency-Key` and their CORS rules allow the
  // header. Without support, bets and payments may be made twice. If the CORS rules forbid the header, no login, bet or
  // payment works.
  idempotencyKeys: true,
};
