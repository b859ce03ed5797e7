import { DOCUMENT, Service, inject } from '@angular/core';

/** A tap sooner than this after a layer has come or gone was meant for what stood there before. Thumbs take up to 520. */
export const TAP_PAUSE = 550;
/** How far the second tap of two may miss the first, in pixels. */
const FINGER = 32;

/**
 * Takes the taps that the player didn't mean: an unseen sheet lies over the whole page for a moment after a dialog,
 * the side menu, the betslip or its keypad has opened or closed. The keyboard isn't held back.
 */
@Service()
export class TapShieldService {
  private readonly document = inject(DOCUMENT);
  private shield?: HTMLElement;
  private lowering?: ReturnType<typeof setTimeout>;
  private drawing = 0;

  /**
   * Call it when a layer has just opened or closed. With the tap that opened it, only the place below the finger is
   * covered: for keys that a practised hand goes on to press at once.
   */
  raise(tap?: Pick<MouseEvent, 'clientX' | 'clientY'>): void {
    this.shield ??= this.makeShield();
    const { style } = this.shield;
    style.clipPath = tap ? `circle(${FINGER}px at ${tap.clientX}px ${tap.clientY}px)` : '';
    this.document.body.append(this.shield);
    clearTimeout(this.lowering);
    cancelAnimationFrame(this.drawing);
    // A slow device shows the layer long after this call, and only then can a thumb see what it taps.
    this.drawing = requestAnimationFrame(() => {
      this.lowering = setTimeout(() => this.lowerSoon());
    });
  }

  private lowerSoon(): void {
    this.lowering = setTimeout(() => this.shield?.remove(), TAP_PAUSE);
  }

  /** Whoever asks what lies below a finger looks through the shield. */
  is(element: Element): boolean {
    return element === this.shield;
  }

  private makeShield(): HTMLElement {
    const shield = this.document.createElement('div');
    shield.className = 'qv-tap-shield';
    shield.ariaHidden = 'true';
    // Not even those who listen for taps beside their menu or keyboard hear of it.
    shield.addEventListener('click', (event) => event.stopPropagation());
    return shield;
  }
}
