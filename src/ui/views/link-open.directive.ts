import { Directive, inject, output } from '@angular/core';
import { opensElsewhere } from '../../core/page/opens-elsewhere';
import { TapShieldService } from '../../core/page/tap-shield.service';

/**
 * Emits when a link is tapped, so that the app can open it in its own way. Long lists use this, because hundreds of
 * `RouterLink`s would slow down every navigation.
 */
@Directive({ selector: 'a[linkOpen]', host: { '(click)': 'onClick($event)' } })
export class LinkOpenDirective {
  private readonly tapShield = inject(TapShieldService);
  readonly linkOpen = output();

  protected onClick(event: MouseEvent): void {
    if (opensElsewhere(event, event.currentTarget as HTMLAnchorElement)) return;
    event.preventDefault();
    // Blocks the second tap of a double tap, which would hit something on the new page.
    this.tapShield.raise(event);
    this.linkOpen.emit();
  }
}
