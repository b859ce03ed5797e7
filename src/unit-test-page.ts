// Unit tests run in a page that isn't rendered, so every element in it counts as visible.
Element.prototype.checkVisibility = () => true;

// Each test starts with an empty storage. The previous test's app may still have changes to store: "pagehide" makes it
// store them before everything is cleared.
beforeEach(() => {
  dispatchEvent(new Event('pagehide'));
  localStorage.clear();
});

// Compilers run at the same time: code that a test waits for may take long to load.
const { waitFor } = vi;
vi.waitFor = (call, options = 20_000) => waitFor(call, options);
