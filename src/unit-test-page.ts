// Unit tests run in a page that draws nothing: whatever is in it counts as seen.
Element.prototype.checkVisibility = () => true;

// Each test finds an empty storage. The app of the test before may not have stored all its changes yet: it does so at
// "pagehide", and then everything is cleared.
beforeEach(() => {
  dispatchEvent(new Event('pagehide'));
  localStorage.clear();
});

// Compilers run at the same time: code that a test waits for may take long to load.
const { waitFor } = vi;
vi.waitFor = (call, options = 20_000) => waitFor(call, options);
