import { DOCUMENT, Service, inject } from '@angular/core';

/** A tap sooner than this after a layer has come or gone was meant for what stood there before. */
export const TAP_PAUSE = 500;

/**
 * Takes the taps that the player didn't mean: an unseen sheet lies over the whole page for a moment after a dialog,
 * the side menu, the betslip or its keypad has opened or closed. The keyboard isn't held back.
 */
@Service()
export class TapShieldService {
  private readonly document = inject(DOCUMENT);
  private shield?: HTMLElement;
  private lowering?: ReturnType<typeof setTimeout>;

  /** Call it when a layer has just opened or closed. */
  raise(): void {
    this.shield ??= this.makeShield();
    this.document.body.append(this.shield);
    clearTimeout(this.lowering);
    this.lowering = setTimeout(() => this.shield?.remove(), TAP_PAUSE);
  }

  private makeShield(): HTMLElement {
    const shield = this.document.createElement('div');
    shield.className = 'qv-tap-shield';
    shield.ariaHidden = 'true';
    return shield;
  }
}
