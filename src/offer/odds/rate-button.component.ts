/*
 * Draws the state of one selection as a native button, with the odds picked from `rate` by
 * `rateType`. The template unwraps two signals, the input and the state inside it. Until the input
 * is set, the button is empty but enabled. Suspended and stale odds both disable it, but the pale
 * style applies only to those that aren't suspended. The name appears inside the button or,
 * failing that, in its `aria-label`.
 */
import { Component, type Signal, ViewEncapsulation, computed, input } from '@angular/core';
import { isPhoneBrowser } from '../../core/device/device-type.service';
import type { RateButtonData } from './rate-button-data.model';

/**
 * Odds button of one selection. The input holds a signal, so that changed odds render only this button again. The
 * parent component handles taps.
 */
@Component({
  selector: 'rate-button',
  host: { class: 'qv-cell' },
  template: `
    @let button = data()?.();
    <button
      type="button"
      class="qv-odds"
      [class.qv-odds-named]="hasName()"
      [class.is-active]="button?.isActive"
      [class.is-suspended]="button?.isSuspended"
      [class.is-increased]="button?.isIncreased"
      [class.is-decreased]="button?.isDecreased"
      [disabled]="button?.isSuspended || button?.isStale"
      [attr.aria-pressed]="button?.isActive"
      [attr.aria-label]="hasName() || !button ? null : button.name + ' ' + button.rate[button.rateType]"
    >
      @if (hasName()) {
        <span class="name">{{ button?.name }}</span>
      }
      {{ button?.rate?.[button.rateType] }}
    </button>
    @if (hasTooltip()) {
      <span class="qv-odds-tip" aria-hidden="true">{{ button?.name }}</span>
    }
  `,
  styles: `
    /*
     * Unconfirmed odds turn pale only after a second. Usually the server has responded by then, so the odds of a new
     * page don't blink.
     */
    .qv-odds:disabled:not(.is-suspended) {
      opacity: 0.5;
      transition: opacity var(--qv-fast) 1s;
    }
    /* Shows the full name where the button truncates it. */
    .qv-odds-tip {
      position: absolute;
      z-index: 1;
      bottom: calc(100% + var(--qv-1));
      justify-self: center;
      padding: var(--qv-1) var(--qv-2);
      border-radius: var(--qv-r-sm);
      background: var(--qv-night);
      color: var(--qv-on-night);
      font-size: var(--qv-text-sm);
      white-space: nowrap;
      opacity: 0;
      pointer-events: none;
      transition: opacity var(--qv-fast);
    }
    .qv-odds:has(.name:hover) + .qv-odds-tip,
    .qv-odds:focus-visible + .qv-odds-tip {
      opacity: 1;
    }
  `,
  encapsulation: ViewEncapsulation.None,
})
export class RateButtonComponent {
  readonly data = input<Signal<RateButtonData>>();
  /** With "entry", the button shows the selection's name before the odds. */
  readonly displayType = input<'entry' | ''>('');
  readonly showName = input(false);
  /**
   * If the name is visible, the template leaves out the `aria-label`, because the button's own
   * text already contains both name and odds.
   */
  protected readonly hasName = computed(() => this.displayType() === 'entry' || this.showName());
  /**
   * Only the `showName` form gets a tooltip. With "entry" there is none, even if `showName` is
   * also true. The styles reveal it on hover or keyboard focus, and phone browsers don't get the
   * element at all.
   */
  protected readonly hasTooltip = computed(
    () => this.showName() && this.displayType() !== 'entry' && !isPhoneBrowser(),
  );
}
