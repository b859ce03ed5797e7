import { installation } from '../../../environments/installation';

it('the sponsors are printed above the site once their picture has loaded, and a slow picture delays only one receipt', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  let drawn: string[] = [];
  const fillText = (text: string) => drawn.push(text);
  const drawImage = (image: HTMLImageElement, _x: number, _y: number, width: number, height: number) =>
    drawn.push(`${image.src} ${width}x${height}`);
  const context = { fillText, drawImage, measureText: () => ({ width: 100 }), fillRect: () => undefined };
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(context as never);
  const size = { naturalWidth: { value: 580 }, naturalHeight: { value: 160 } };
  let come = () => undefined as void;
  const answers = [
    // The first load fails after 15 seconds, while the second receipt is being printed.
    () => new Promise<void>((_, reject) => setTimeout(reject, 15_000)),
    () => new Promise<void>((resolve) => (come = resolve)),
  ];
  HTMLImageElement.prototype.decode = function () {
    Object.defineProperties(this, size);
    return answers.shift()!();
  };
  installation.sponsorsPicture = 'https://operator.test/sponsors.png';
  const [{ loadSponsors }, { footerBlock }, { Receipt }] = await Promise.all([
    import('./sponsors'),
    import('./footer-block'),
    import('./receipt'),
  ]);
  vi.useFakeTimers();
  const options = { width: 600, rateType: 'decimal' as const, address: '', printedAt: new Date() };
  /**
   * Prints a footer. Returns how many milliseconds the receipt waited for the sponsors' picture, and the footer's
   * content.
   */
  const print = async () => {
    const start = Date.now();
    const waiting = loadSponsors().then(() => Date.now() - start);
    await vi.advanceTimersByTimeAsync(10_000);
    const receipt = new Receipt({ ...options, isCompact: true, withoutParticipantsSection: false });
    footerBlock(receipt, {});
    drawn = [];
    receipt.paint();
    return [await waiting, ...drawn];
  };
  const site = location.hostname;
  expect([await print(), await print(), await print()]).toEqual([
    [5_000, site],
    [0, site],
    [0, site],
  ]);
  come();
  expect(await print()).toEqual([0, 'OFICJALNI SPONSORZY', 'https://operator.test/sponsors.png 290x80', site]);
  delete installation.sponsorsPicture;
  vi.useRealTimers();
  vi.restoreAllMocks();
});
