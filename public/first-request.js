// Asks for the odds of the start page while the app's own script is still on its way; src/offer/store takes the answer.
(() => {
  if (location.protocol !== 'file:' && !/^\/(pl|en)?\/?$/.test(location.pathname)) return;
  const { origin = location.origin, gatewaysUrl } = globalThis.quorvaInstallation ?? {};
  const address = `${gatewaysUrl?.sportsBookApi ?? `${origin}/sportsbook/`}_api/v1/offer/matches/top/live/?limit=15`;
  const headers = { 'Accept-Language': 'pl,pl;q=0.5', 'Content-Language': 'pl' };
  const answer = fetch(address, { headers }).then((response) => (response.ok ? response.json() : Promise.reject()));
  // The app may never take this answer: then its failure must not count as an unhandled error.
  answer.catch(() => undefined);
  globalThis.quorvaFirstRequest = { address, answer, asked: performance.now() };
})();
