/** The imitated printer that `?fakeApi=1` turns on in delivered packages. It shows each receipt in a new window. */
export const imitatedPrinter =
  (_injector?: unknown) =>
  (source: string): void => {
    const page = open('', '_blank', 'width=600,height=1000')?.document;
    if (!page) throw new Error('The browser has blocked the window for the receipt');
    const image = page.createElement('img');
    image.src = source;
    page.body.replaceChildren(image);
  };
