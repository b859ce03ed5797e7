import { DOCUMENT, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

/**
 * In ms: a tap this soon after a visible change was meant for what was there before the change. Players need up to 520
 * ms to react.
 */
export const TAP_PAUSE = 550;
/** In pixels: how far apart the two taps of a double tap may be. */
const FINGER = 32;
/** In pixels: a button that has moved by less than this counts as unmoved. */
const MOVE_TOLERANCE = 8;
/** In ms: the longest expected delay between a tap and its handling. On a busy page, taps are handled late. */
const LATE = 10_000;
/**
 * In ms: a dialog that opens this soon after a tap counts as opened by that tap. Loading the dialog's code can take a
 * while.
 */
const OPENS_WITHIN = 3_000;
const TAPPABLE = 'a, button, input, select, textarea, label';
/**
 * Contains dropdown lists and calendars. They open only when the player taps for them, so their buttons are never
 * blocked.
 */
const OPENED_BY_TAP = '.cdk-overlay-container';
/** A button with this attribute ignores taps. The rule is in `base.css`. */
const HELD = 'data-held';

type Spot = Pick<MouseEvent, 'clientX' | 'clientY'>;
type ButtonPlace = readonly [Element, DOMRect];

/**
 * Blocks mistaken taps for a moment when the screen changes. A tap is mistaken if the player probably meant something
 * on the old screen.
 */
interface TapBlock {
  /**
   * End of the block; `Infinity` until the change is visible. For taps, compare it with their `timeStamp`, because a
   * busy page may handle them late.
   */
  until: number;
  isMistaken(tap: MouseEvent): boolean;
}

/**
 * Blocks taps that were meant for something that is no longer there. Call `guard` before a server's response changes
 * the screen, and `raise` when a layer over the page opens or closes. Double taps are blocked without a call.
 */
@Service()
export class TapShieldService {
  private readonly document = inject(DOCUMENT);
  private readonly shield = this.document.createElement('div');
  private blocks: TapBlock[] = [];
  private hasSnapshot = false;
  private raised?: TapBlock;
  private result?: TapBlock;
  private clickedAt = -Infinity;
  /** The blocked buttons. Each has the latest `TapBlock` that blocks it. */
  private readonly holders = new WeakMap<Element, TapBlock>();

  constructor() {
    this.shield.className = 'qv-tap-shield';
    this.shield.ariaHidden = 'true';
    // `mousedown` is checked as well, because it alone already focuses a field or opens a list.
    for (const kind of ['mousedown', 'click'])
      fromEvent<MouseEvent>(this.document, kind, { capture: true })
        .pipe(takeUntilDestroyed())
        .subscribe((tap) => this.judge(tap));
  }

  /**
   * Call this just before the screen changes without a tap, for example when a response has arrived. For a moment, it
   * blocks buttons that the player could hit by mistake.
   */
  guard(): void {
    // `guard` was already called in this frame.
    if (this.hasSnapshot) return;
    this.hasSnapshot = true;
    const before = [...this.buttonsInSight()];
    const isThere = ([button, place]: ButtonPlace) => isSame(button.getBoundingClientRect(), place);
    /** Finds the buttons that have appeared or moved. The player can't have meant them yet. */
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
    const block = this.blockMistakenTaps(
      (tap) => findNew().has(this.buttonAt(tap)!),
      () => {
        const held = findNew();
        for (const button of held) {
          this.holders.set(button, block);
          button.setAttribute(HELD, '');
        }
        block.isMistaken = (tap) => {
          const button = this.buttonAt(tap);
          // Browsers ignore blocked buttons (`pointer-events: none`), so only the tap's position shows which button the
          // player meant.
          return button ? held.has(button) : [...held].some((one) => contains(one.getBoundingClientRect(), tap));
        };
        return () => {
          for (const button of held) {
            // If a later call of `guard` has blocked this button for longer, only the later call may release it.
            if (this.holders.get(button) !== block) continue;
            // Frees memory: as long as this button exists, its entry in `holders` would keep elements of earlier pages
            // alive.
            this.holders.delete(button);
            button.removeAttribute(HELD);
          }
        };
      },
    );
  }

  /**
   * Blocks taps on the page for a moment, even on iframes. Call this when a layer over the page has opened or closed.
   * With `tap`, only taps at the same place are blocked.
   */
  raise(tap?: Spot): void {
    const { style, isConnected } = this.shield;
    // The shield already covers the whole page, and must not shrink to the place of one tap.
    if (tap && isConnected && !style.clipPath) return;
    style.clipPath = tap ? `circle(${FINGER}px at ${tap.clientX}px ${tap.clientY}px)` : '';
    this.document.body.append(this.shield);
    const raised = this.blockMistakenTaps(
      // If the whole page is blocked, elements above the shield, such as an open dropdown list, still accept taps. If
      // the shield is already gone, the tap was made while the shield was there, so the tap is blocked.
      (next) => (tap ? isNear(next, tap) : !this.shield.isConnected || next.target === this.shield),
      () => () => {
        if (this.raised === raised) this.shield.remove();
      },
    );
    this.raised = raised;
  }

  /**
   * Disables the back button for a moment. Call this just before a result appears: a player who presses Back at that
   * moment hasn't read the result.
   */
  pauseBackButton(): void {
    // Forgets the player's last tap, so that the next dialog doesn't count as opened by him.
    this.clickedAt = -Infinity;
    this.result = this.blockMistakenTaps(
      () => false,
      () => undefined,
    );
  }

  /**
   * Call this when a dialog opens: taps are ignored for a moment, because the player meant the page behind the dialog.
   * If the dialog opened without a tap, the back button is ignored as well.
   */
  raiseForDialog(): void {
    this.raise();
    if (performance.now() - this.clickedAt > OPENS_WITHIN) this.pauseBackButton();
  }

  get isBackButtonPaused(): boolean {
    return !!this.result && performance.now() < this.result.until;
  }

  private judge(tap: MouseEvent): void {
    // A click with a `detail` of 0 comes from the keyboard or was triggered by another click. Such clicks are never
    // blocked.
    if (!tap.detail) {
      this.clickedAt = performance.now();
    } else if (this.blocks.some((block) => tap.timeStamp < block.until && block.isMistaken(tap))) {
      tap.preventDefault();
      // Menus and on-screen keyboards close when the player taps outside them. A blocked tap must not close them.
      tap.stopImmediatePropagation();
    } else if (tap.type === 'click') {
      this.clickedAt = performance.now();
      const button = this.buttonAt(tap);
      const hasChanged = () => this.buttonAt(tap) !== button;
      this.blockMistakenTaps(
        (next) => isNear(next, tap) && hasChanged(),
        () => {
          if (hasChanged()) this.raise(tap);
        },
      );
    }
  }

  /**
   * Blocks mistaken taps until shortly after a change of the screen. Call this just before the change. `onSeen` runs
   * when the change is visible, and may return a function to run when the taps are no longer blocked.
   */
  private blockMistakenTaps(isMistaken: TapBlock['isMistaken'], onSeen: () => (() => void) | void): TapBlock {
    const block: TapBlock = { until: Infinity, isMistaken };
    const now = performance.now();
    this.blocks = [...this.blocks.filter(({ until }) => until > now - LATE), block];
    // Waits for two frames, because the player can see the change only when the second frame begins. Mistaken taps stay
    // blocked for `TAP_PAUSE` after that.
    requestAnimationFrame(() => {
      this.hasSnapshot = false;
      requestAnimationFrame(() => {
        block.until = performance.now() + TAP_PAUSE;
        const end = onSeen();
        if (end) setTimeout(end, TAP_PAUSE);
      });
    });
    return block;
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
