import { Directive, inject, output } from '@angular/core';
import { opensElsewhere } from '../../core/page/opens-elsewhere';
import { TapShieldService } from '../../core/page/tap-shield.service';

/**
 * For rows that the app opens in its own way and that are links all the same, so that they open in another tab, too.
 * Long lists have hundreds of them, and a router's link each would follow every navigation.
 */
@Directive({ selector: 'a[linkOpen]', host: { '(click)': 'onClick($event)' } })
export class LinkOpenDirective {
  private readonly tapShield = inject(TapShieldService);
  readonly linkOpen = output();

  protected onClick(event: MouseEvent): void {
    if (opensElsewhere(event, event.currentTarget as HTMLAnchorElement)) return;
    event.preventDefault();
    // The second half of a double tap would fall on what opens here.
    this.tapShield.raise(event);
    this.linkOpen.emit();
  }
}
