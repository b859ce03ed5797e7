/*
 * Tests the carousel together with its two helpers, `slideTarget` for links and `readSlider` for
 * documents. The carousel gets its document from a fake `CmsService` and runs on fake timers, so
 * each movement, pause and hourly reload happens when a test advances the clock. Tests drive it
 * with dispatched DOM events and read the header of the frame that isn't `aria-hidden`.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { defer, of } from 'rxjs';
import { CmsService } from '../../core/content/cms.service';
import type { SliderDocument } from '../../core/content/documents';
import { RedirectUrlService } from '../../core/page/redirect-url.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { CarouselComponent } from './carousel.component';
import { slideTarget } from './slide-target';
import { readSlider } from './slider-document';

const slide = (header: string) => ({ header, text: '', href: '/pl', background: '', cssClass: '' });

/**
 * `shop-display` is read as a static host attribute, so it has to be written in a template. A
 * carousel created directly by `TestBed` has no such attribute and behaves as it does for players.
 */
@Component({ imports: [CarouselComponent], template: `<carousel shop-display />` })
class ShopDisplayComponent {}

// A path that starts with a language becomes a route, even when it is given as a full address on
// the CMS's own origin. The language must be a whole segment: "/plan" begins with "/pl" but stays
// an external address. Other paths are resolved against the CMS's origin, and links that aren't
// web addresses lead nowhere.
describe('where a slide leads', () => {
  it.each([
    ['/pl/promocje', { route: '/pl/promocje' }],
    ['/en/live?x=1#y', { route: '/en/live?x=1#y' }],
    ['https://bets.example/pl', { route: '/pl' }],
    ['https://bets.example/plan', { url: 'https://bets.example/plan' }],
    ['/regulamin', { url: 'https://bets.example/regulamin' }],
    ['https://other.example/pl/x', { url: 'https://other.example/pl/x' }],
    ['javascript:alert(1)', undefined],
    ['mailto:a@b.example', undefined],
    ['https://', undefined],
  ])('%s', (href, target) => expect(slideTarget(href, 'https://bets.example/site/')).toEqual(target));
});

it('reads the slides, and takes the last number other than 0 as the interval', () => {
  // JavaScript lists integer-like keys first, so slide A under key 1 comes before B although it is
  // written last. The interval may be a numeric string; 0 and "soon" are passed over.
  const document: SliderDocument = { b: slide('B'), speed: '5000', none: 0, text: 'soon', 1: slide('A') };
  expect(readSlider(document)).toEqual({ slides: [slide('A'), slide('B')], time: 5000 });
});

describe('CarouselComponent', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  function start(document: SliderDocument) {
    TestBed.configureTestingModule({
      providers: [provideRouter([]), { provide: CmsService, useValue: { getSlider: () => of(document) } }],
    });
    const fixture = TestBed.createComponent(CarouselComponent);
    fixture.detectChanges();
    // Lets the timer of `animateSoon` run out, so that movements are animated from here on.
    vi.advanceTimersByTime(20);
    const element = fixture.nativeElement as HTMLElement;
    const track = element.querySelector('.track')!;
    const inView = () => {
      fixture.detectChanges();
      return track.querySelector('[aria-hidden=false] b')?.textContent;
    };
    // The event is sent from the track itself, because `onTransitionEnd` ignores events from
    // elements inside it. The 20 ms afterwards let `animateSoon` allow the next movement.
    const endMovement = () => {
      track.dispatchEvent(new Event('transitionend'));
      vi.advanceTimersByTime(20);
    };
    const swipe = (by: number) => {
      track.dispatchEvent(new MouseEvent('pointerdown', { clientX: 200 }));
      window.document.dispatchEvent(new MouseEvent('pointerup', { clientX: 200 + by }));
    };
    return { element, inView, endMovement, swipe };
  }
  const three = { a: slide('A'), b: slide('B'), c: slide('C') };

  it('goes round both ways, one movement at a time', () => {
    const { inView, endMovement, swipe } = start(three);
    expect(inView()).toBe('A');
    // The first swipe moves from index 1 to 0, the copy of C. The second is ignored because the
    // movement hasn't ended. `endMovement` then jumps to the real C at index 3, which looks the
    // same.
    swipe(100);
    swipe(100);
    expect(inView()).toBe('C');
    endMovement();
    expect(inView()).toBe('C');
    swipe(-100);
    endMovement();
    swipe(-100);
    endMovement();
    expect(inView()).toBe('B');
    // Ten pixels are too few to count as a swipe.
    swipe(-10);
    expect(inView()).toBe('B');
  });

  it.each(['focusin', 'pointerenter', 'pointerdown'])(
    'moves by itself, a full interval after the last movement, until %s',
    (touch) => {
      const { element, inView, endMovement } = start({ ...three, time: 5000 });
      vi.advanceTimersByTime(5000);
      vi.advanceTimersByTime(500);
      endMovement();
      // The first movement starts at 5000 ms and ends at 5520 ms, so the next one is due at 10,520
      // ms. The clock now reaches 10,440 ms, where a timer counted from the start of the movement
      // would already have fired.
      vi.advanceTimersByTime(4900);
      expect(inView()).toBe('B');
      vi.advanceTimersByTime(200);
      endMovement();
      expect(inView()).toBe('C');
      element.dispatchEvent(new Event(touch));
      vi.advanceTimersByTime(60_000);
      expect(inView()).toBe('C');
    },
  );

  it('does not move by itself when the document sets no interval', () => {
    const { inView } = start({ ...three, time: 0 });
    vi.advanceTimersByTime(60_000);
    expect(inView()).toBe('A');
  });

  it.each([
    [AppType.web, 1],
    [AppType.terminal, 0],
  ])('opens an external page from a slide, but not on a terminal (%s)', (edition, times) => {
    const { app } = config;
    config.app = edition;
    const { element } = start({ a: { ...slide('A'), href: 'https://partner.example/' } });
    const leave = vi.spyOn(TestBed.inject(RedirectUrlService), 'redirectUrl').mockReturnValue();
    element.querySelector<HTMLElement>('[aria-hidden=false]')!.click();
    // `config` is shared by all tests, so it is restored before the expectation, which would skip
    // the rest of the test if it failed.
    config.app = app;
    expect(leave).toHaveBeenCalledTimes(times);
  });

  it("keeps a slide on a shop's screen when a new document has fewer slides", () => {
    const documents = [three, { a: slide('New') }];
    // `defer` takes the next document at each subscription, so the hourly repeat gets the second
    // one instead of the first again.
    const getSlider = () => defer(() => of(documents.shift() ?? {}));
    TestBed.configureTestingModule({
      providers: [provideRouter([]), { provide: CmsService, useValue: { getSlider } }],
    });
    const fixture = TestBed.createComponent(ShopDisplayComponent);
    fixture.detectChanges();
    vi.advanceTimersByTime(20);
    const element = fixture.nativeElement as HTMLElement;
    const track = element.querySelector('.track')!;
    // Two swipes to the left bring the carousel from index 1 to index 3, a position that the
    // second document doesn't have.
    for (let slide = 1; slide < 3; slide++) {
      track.dispatchEvent(new MouseEvent('pointerdown', { clientX: 200 }));
      window.document.dispatchEvent(new MouseEvent('pointerup', { clientX: 100 }));
      track.dispatchEvent(new Event('transitionend'));
      vi.advanceTimersByTime(20);
    }
    // After an hour the document with one slide arrives. Index 3 is then greater than the count of
    // 1, so `wrap` goes back to index 1.
    vi.advanceTimersByTime(60 * 60_000);
    fixture.detectChanges();
    expect(element.querySelector('[aria-hidden=false] b')?.textContent).toBe('New');
  });
});
