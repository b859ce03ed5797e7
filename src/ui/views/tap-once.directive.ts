import { Directive, inject } from '@angular/core';
import { TapShieldService } from '../../core/page/tap-shield.service';

/** For a button or link that is replaced by another one: the second half of a double tap doesn't reach the new one. */
@Directive({ selector: '[appTapOnce]', host: { '(click)': 'tapShield.raise($event)' } })
export class TapOnceDirective {
  protected readonly tapShield = inject(TapShieldService);
}
