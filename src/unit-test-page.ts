Element.prototype.checkVisibility = () => true;
Element.prototype.scrollIntoView = () => undefined;

// Each test starts with an empty storage. "pagehide" makes the previous test's app store its pending changes now, not
// during the next test.
beforeEach(() => {
  dispatchEvent(new Event('pagehide'));
  localStorage.clear();
});

// `npm test` builds the app while the unit tests run. This can slow down the loading of code that a test waits for, so
// `waitFor` gets a longer timeout.
const { waitFor } = vi;
vi.waitFor = (call, options = 20_000) => waitFor(call, options);
