import { Component, type Signal, computed, inject, input } from '@angular/core';
import { isPhoneBrowser } from '../../core/device/device-type.service';
import type { RateButtonData } from '../models/rate-button-data.model';
import { FlashEnd } from './flash-end';

/**
 * One selection's odds as a button. It takes the selection's signal, not its value, so that a change of odds repaints
 * this button alone. The screen that places it answers the tap.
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
      [disabled]="button?.isSuspended"
      [attr.aria-pressed]="button?.isActive"
    >
      @if (hasName()) {
        <span class="name" [attr.data-whole-name]="hasTooltip() ? button?.name : null">{{ button?.name }}</span>
      }
      {{ button?.rate?.[button.rateType] }}
    </button>
  `,
})
export class RateButtonComponent {
  readonly data = input<Signal<RateButtonData>>();
  /** "entry": the selection's name, then its odds. */
  readonly displayType = input<'entry' | ''>('');
  readonly showName = input(false);
  protected readonly hasName = computed(() => this.displayType() === 'entry' || this.showName());
  protected readonly hasTooltip = computed(() => this.displayType() !== 'entry' && !isPhoneBrowser());

  constructor() {
    inject(FlashEnd);
  }
}
