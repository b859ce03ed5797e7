import { Directive, inject } from '@angular/core';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** Keeps the second tap of a double tap from hitting another button that has just replaced the tapped one. */
@Directive({ selector: '[appTapOnce]', host: { '(click)': 'tapShield.raise($event)' } })
export class TapOnceDirective {
  protected readonly tapShield = inject(TapShieldService);
}
