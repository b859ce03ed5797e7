// Unit tests run in a page that draws nothing: whatever is in it counts as seen.
Element.prototype.checkVisibility = () => true;

// Each test finds an empty storage: leaving the page makes the one before it write what it still holds back.
beforeEach(() => {
  dispatchEvent(new Event('pagehide'));
  localStorage.clear();
});
