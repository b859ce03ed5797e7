import { TestBed } from '@angular/core/testing';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { WebPlatformLocation } from './web-platform-location';

describe('WebPlatformLocation', () => {
  let location: WebPlatformLocation;
  const heard = vi.fn();
  let stopListening: VoidFunction;
  const go = (...addresses: string[]) => addresses.forEach((address) => location.pushState({}, '', address));
  const back = async () => {
    const step = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
    location.back();
    await step;
    return location.pathname + location.search;
  };

  beforeEach(() => {
    heard.mockClear();
    location = TestBed.inject(WebPlatformLocation);
    stopListening = location.onPopState(heard);
    go('/pl/first');
  });
  afterEach(() => {
    stopListening();
    vi.restoreAllMocks();
  });

  it.each([
    { name: 'a closed dialog', visited: ['/pl/a?x=1', '/pl/a(modal:login)?x=1&y=2', '/pl/a?x=1'] },
    { name: 'a dialog over a page without an entry', visited: ['/pl/a(modal:login)', '/pl/a'] },
    { name: 'dialogs that follow each other', visited: ['/pl/a', '/pl/a(modal:login)', '/pl/a(modal:pin)', '/pl/a'] },
    {
      name: 'a dialog that opens right after another',
      visited: ['/pl/a', '/pl/a(modal:login)', '/pl/a', '/pl/a(modal:x)', '/pl/a'],
    },
  ])('forgets $name', async ({ visited }) => {
    go(...visited);
    expect(location.pathname + location.search).toBe(visited.at(-1));
    expect(await back()).toBe('/pl/first');
    expect(heard).toHaveBeenCalledOnce();
  });

  it('replaces a dialog’s history entry with the page that is opened from the dialog', async () => {
    go('/pl/a', '/pl/a(modal:login)', '/pl/b');
    expect(await back()).toBe('/pl/a');
    expect(await back()).toBe('/pl/first');
  });

  it('adds a history entry for a page that opens below a dialog', async () => {
    go('/pl/a', '/pl/a(modal:terms)');
    location.pushState({ below: '/pl/b?x=1' }, '', '/pl/b(modal:terms)?x=1&y=2');
    expect(location.pathname).toBe('/pl/b(modal:terms)');
    expect(await back()).toBe('/pl/b?x=1');
    expect(await back()).toBe('/pl/a');
  });

  it('keeps a closed dialog’s history entry while the browser is loading another page', async () => {
    const step = vi.spyOn(history, 'go');
    dispatchEvent(new Event('beforeunload'));
    go('/pl/a', '/pl/a(modal:login)', '/pl/a');
    dispatchEvent(new Event('pointerdown'));
    await new Promise((resolve) => setTimeout(resolve));
    expect([location.pathname, step.mock.calls.length]).toEqual(['/pl/a', 0]);

    dispatchEvent(new Event('pageshow'));
    await vi.waitFor(() => expect(history.state).toMatchObject({ height: 0 }));
    expect(await back()).toBe('/pl/first');
  });

  it('goes back to the previous page with one press after a mail link has closed a menu', async () => {
    const layerEntry = (height: number) => vi.waitFor(() => expect(history.state).toMatchObject({ height }));
    go('/pl/a');
    dispatchEvent(new Event('beforeunload'));
    const menu = TestBed.inject(BackbuttonService).subscribe(() => undefined);
    await layerEntry(1);
    menu.unsubscribe();
    await new Promise((resolve) => setTimeout(resolve));

    location.back();
    await vi.waitFor(() => expect(location.pathname).toBe('/pl/first'));
    expect(heard).toHaveBeenCalledOnce();
  });

  it('closes a frame on top of a dialog before the dialog itself', async () => {
    go('/pl/a', '/pl/a(modal:register)');
    const close = vi.fn(() => frame.unsubscribe());
    const frame = TestBed.inject(BackbuttonService).subscribe(close);
    const add = vi.spyOn(history, 'pushState');
    location.back();
    await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
    expect(location.pathname).toBe('/pl/a(modal:register)');
    await vi.waitFor(() => expect(globalThis.location.pathname).toBe('/pl/a(modal:register)'));
    expect([heard, add].flatMap(({ mock }) => mock.calls)).toEqual([]);
    expect(await back()).toBe('/pl/a');
    expect(heard).toHaveBeenCalledOnce();
  });

  it('undoes a press of the back button just after a result has appeared, and adds no history entry', async () => {
    go('/pl/a');
    const add = vi.spyOn(history, 'pushState');
    const step = vi.spyOn(history, 'go');
    TestBed.inject(TapShieldService).pauseBackButton();
    history.back();
    await vi.waitFor(() => expect(step).toHaveBeenCalledWith(1));
    await vi.waitFor(() => expect(globalThis.location.pathname).toBe('/pl/a'));
    expect([heard, add].flatMap(({ mock }) => mock.calls)).toEqual([]);
  });

  it('doesn’t hang when a step back only moved a framed page', () => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    vi.spyOn(history, 'go').mockReturnValue();
    go('/pl/a', '/pl/a(modal:cashvio)', '/pl/a', '/pl/b');
    vi.advanceTimersByTime(3_000);
    expect(globalThis.location.pathname).toBe('/pl/b');
  });

  it('stays on the page if it is reloaded while a notice opens', async () => {
    go('/pl/reloaded');
    TestBed.inject(BackbuttonService).subscribe(() => undefined);
    await vi.waitFor(() => expect(history.state).toMatchObject({ height: 1 }));
    const stateOfNotice = history.state as { madeAt: number };
    stopListening();
    history.replaceState(stateOfNotice, '', '/pl/reloaded');
    vi.stubGlobal('performance', {
      timeOrigin: stateOfNotice.madeAt,
      now: () => 0,
      getEntriesByType: () => [{ type: 'reload' }],
    });
    onTestFinished(() => void vi.unstubAllGlobals());
    const step = vi.spyOn(history, 'go');
    TestBed.resetTestingModule();
    TestBed.inject(WebPlatformLocation);
    await new Promise((resolve) => setTimeout(resolve, 50));
    expect(step).not.toHaveBeenCalled();
    expect(history.state).toMatchObject({ height: 0 });
  });

  it('stays on the page when a dialog closes that the first address had opened', () => {
    location.replaceState({}, '', '/pl/a(modal:login)');
    go('/pl/a');
    expect(globalThis.location.pathname).toBe('/pl/a');
  });
});
