/** Unit tests run in a page that draws nothing: whatever is in it counts as seen. */
Element.prototype.checkVisibility = () => true;
