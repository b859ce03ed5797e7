import { Directive, inject, output } from '@angular/core';
import { opensElsewhere } from '../../core/page/opens-elsewhere';
import { TapShieldService } from '../../core/page/tap-shield.service';

/**
 * For rows that the app opens in its own way. They are still links, so that they can be opened in another tab. Long
 * lists have hundreds of them, and with a `RouterLink` each would listen to every navigation.
 */
@Directive({ selector: 'a[linkOpen]', host: { '(click)': 'onClick($event)' } })
export class LinkOpenDirective {
  private readonly tapShield = inject(TapShieldService);
  readonly linkOpen = output();

  protected onClick(event: MouseEvent): void {
    if (opensElsewhere(event, event.currentTarget as HTMLAnchorElement)) return;
    event.preventDefault();
    // The second half of a double tap would hit whatever opens here.
    this.tapShield.raise(event);
    this.linkOpen.emit();
  }
}
