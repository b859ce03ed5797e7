import { DOCUMENT, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

/** In ms: a tap sooner than this after a visible change was meant for what was there before. Thumbs take up to 520. */
export const TAP_PAUSE = 550;
/** How far apart the two taps of a double tap may be, in pixels. */
const FINGER = 32;
/** A button that has moved by fewer pixels than this is still under the finger. */
const MOVE_TOLERANCE = 8;
/** In ms: a busy page may handle a tap as late as this after it was made. */
const LATE = 10_000;
/**
 * In ms: a dialog that opens within this time after a tap counts as opened by it. The dialog's code may have to be
 * loaded first.
 */
const OPENS_WITHIN = 3_000;
const TAPPABLE = 'a, button, input, select, textarea, label';
/**
 * Lists and calendars over the page, whose buttons are never held back: they open only when the player taps for them,
 * and an experienced one chooses at once.
 */
const OPENED_BY_TAP = '.cdk-overlay-container';
/** Attribute of a button that takes no taps for a moment. The style sheet lets taps fall through such a button. */
const HELD = 'data-held';

type Spot = Pick<MouseEvent, 'clientX' | 'clientY'>;
type ButtonPlace = readonly [Element, DOMRect];

/** Why a tap may not have been meant. */
interface Doubt {
  /**
   * Taps made before this moment may not have been meant (their `timeStamp` is compared with it). `Infinity` until the
   * change can be seen.
   */
  until: number;
  isMistaken(tap: MouseEvent): boolean;
}

/**
 * Blocks taps that the player didn't mean, judged by the time at which they were made. The service itself notices a
 * double tap whose second half would hit another button. Other changes must be announced: call `guard` before an answer
 * from a server shows, and `raise` when a layer over the page opens or closes. Keyboard input is never blocked. The
 * phone's back button is blocked for a moment after a result has shown.
 */
@Service()
export class TapShieldService {
  private readonly document = inject(DOCUMENT);
  private readonly shield = this.document.createElement('div');
  private doubts: Doubt[] = [];
  private isPictureTaken = false;
  private raised?: Doubt;
  private result?: Doubt;
  /** When the player last clicked on purpose; `-Infinity` if a result has shown since. */
  private clickedAt = -Infinity;
  /** The buttons that take no taps for a moment, each with the latest `Doubt` that holds it. */
  private readonly holders = new WeakMap<Element, Doubt>();

  constructor() {
    this.shield.className = 'qv-tap-shield';
    this.shield.ariaHidden = 'true';
    // `mousedown` is judged, too: fields and lists open when a press begins.
    for (const kind of ['mousedown', 'click'])
      fromEvent<MouseEvent>(this.document, kind, { capture: true })
        .pipe(takeUntilDestroyed())
        .subscribe((tap) => this.judge(tap));
  }

  /**
   * Call it just before an answer shows, or anything else that the player hasn't just tapped for. Buttons that appear
   * or move because of it take no taps for a moment. Buttons that stay where they were can still be tapped, and so can
   * new ones that only fill an empty place, as on a page that was still loading.
   */
  guard(): void {
    // Nothing has changed on the screen since the last call.
    if (this.isPictureTaken) return;
    this.isPictureTaken = true;
    const before = [...this.buttonsInSight()];
    const isThere = ([button, place]: ButtonPlace) => isSame(button.getBoundingClientRect(), place);
    /** The buttons that have appeared or moved: no tap can be meant for them yet. */
    const findNew = (): Set<Element> => {
      const still = new Map(before.filter(isThere));
      const come = [...this.buttonsInSight()].filter(([button]) => !still.has(button));
      const isOnlyMore = still.size === before.length;
      return new Set(
        come
          .filter(([, place]) => !isOnlyMore || before.some(([, taken]) => overlap(taken, place)))
          .map(([button]) => button),
      );
    };
    const doubt = this.doubt(
      (tap) => findNew().has(this.buttonAt(tap)!),
      () => {
        const held = findNew();
        for (const button of held) {
          this.holders.set(button, doubt);
          button.setAttribute(HELD, '');
        }
        doubt.isMistaken = (tap) => {
          const button = this.buttonAt(tap);
          // A tap on a held button reaches no button at all, so only its position shows that it hit a held one.
          return button ? held.has(button) : [...held].some((one) => contains(one.getBoundingClientRect(), tap));
        };
        return () => {
          for (const button of held) {
            // The screen has changed again since, and that change holds this button back for longer.
            if (this.holders.get(button) !== doubt) continue;
            // A button left in `holders` would keep its doubt in memory, and with it all elements of earlier pages.
            this.holders.delete(button);
            button.removeAttribute(HELD);
          }
        };
      },
    );
  }

  /**
   * Call it when a layer over the page has just opened or closed: for a moment an invisible shield catches all taps,
   * even those into frames. With `tap`, it only covers the place under the finger: for buttons that change their
   * meaning without moving.
   */
  raise(tap?: Spot): void {
    const { style, isConnected } = this.shield;
    // The shield already covers the whole page: it isn't made smaller for a single tap.
    if (tap && isConnected && !style.clipPath) return;
    style.clipPath = tap ? `circle(${FINGER}px at ${tap.clientX}px ${tap.clientY}px)` : '';
    this.document.body.append(this.shield);
    const raised = this.doubt(
      // Whatever lies above the shield still gets its taps.
      (next) => (tap ? isNear(next, tap) : !this.shield.isConnected || next.target === this.shield),
      () => () => {
        if (this.raised === raised) this.shield.remove();
      },
    );
    this.raised = raised;
  }

  /**
   * Disables the back button for a moment. Call it just before a result shows: a player who goes back in that moment
   * was tired of waiting, and hasn't read the result.
   */
  pauseBackButton(): void {
    this.clickedAt = -Infinity;
    this.result = this.doubt(
      () => false,
      () => undefined,
    );
  }

  /**
   * Call it when a dialog opens. If the player hasn't just tapped for that dialog, the back button is disabled for a
   * moment, as it is before a result.
   */
  raiseForDialog(): void {
    this.raise();
    if (performance.now() - this.clickedAt > OPENS_WITHIN) this.pauseBackButton();
  }

  get isBackButtonPaused(): boolean {
    return !!this.result && performance.now() < this.result.until;
  }

  private judge(tap: MouseEvent): void {
    // A click whose `detail` is 0 comes from the keyboard, or was triggered by another click.
    if (!tap.detail) {
      this.clickedAt = performance.now();
    } else if (this.doubts.some((doubt) => tap.timeStamp < doubt.until && doubt.isMistaken(tap))) {
      tap.preventDefault();
      // Menus and keyboards close at a tap beside them. They mustn't notice a tap that is blocked here.
      tap.stopImmediatePropagation();
    } else if (tap.type === 'click') {
      this.clickedAt = performance.now();
      const button = this.buttonAt(tap);
      const hasChanged = () => this.buttonAt(tap) !== button;
      this.doubt(
        (next) => isNear(next, tap) && hasChanged(),
        () => {
          if (hasChanged()) this.raise(tap);
        },
      );
    }
  }

  /**
   * Treats taps as doubtful from now on, as the screen is about to change. `onSeen` runs when the change is visible.
   * The function that `onSeen` returns runs when the doubt ends.
   */
  private doubt(isMistaken: Doubt['isMistaken'], onSeen: () => (() => void) | void): Doubt {
    const doubt: Doubt = { until: Infinity, isMistaken };
    const now = performance.now();
    this.doubts = [...this.doubts.filter(({ until }) => until > now - LATE), doubt];
    // A slow device renders the change long after this call, and only then can the player see what he taps. The next
    // frame renders it, and when the one after that begins, it is visible.
    requestAnimationFrame(() => {
      this.isPictureTaken = false;
      requestAnimationFrame(() => {
        doubt.until = performance.now() + TAP_PAUSE;
        const end = onSeen();
        if (end) setTimeout(end, TAP_PAUSE);
      });
    });
    return doubt;
  }

  private buttonAt({ clientX, clientY }: Spot): Element | null | undefined {
    return this.document
      .elementsFromPoint(clientX, clientY)
      .find((element) => element !== this.shield)
      ?.closest(TAPPABLE);
  }

  private buttonsInSight(): Map<Element, DOMRect> {
    const height = this.document.defaultView!.innerHeight;
    return new Map(
      [...this.document.querySelectorAll(TAPPABLE)]
        .filter(
          (button) =>
            button.checkVisibility({ contentVisibilityAuto: true }) && !button.closest(`[inert], ${OPENED_BY_TAP}`),
        )
        .map((button) => [button, button.getBoundingClientRect()] as const)
        .filter(([, { top, bottom }]) => bottom > 0 && top < height),
    );
  }
}

const isNear = (one: Spot, other: Spot): boolean =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < FINGER;

const isSame = (one: DOMRect, other: DOMRect): boolean =>
  Math.abs(one.left - other.left) < MOVE_TOLERANCE && Math.abs(one.top - other.top) < MOVE_TOLERANCE;

const contains = ({ left, right, top, bottom }: DOMRect, { clientX, clientY }: Spot): boolean =>
  clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;

const overlap = (one: DOMRect, other: DOMRect): boolean =>
  one.left < other.right && other.left < one.right && one.top < other.bottom && other.top < one.bottom;
