import { Directive, inject } from '@angular/core';
import { MenuLocation, MobileQuickMenuService } from './mobile-quick-menu.service';

/** What every quick menu does, whatever it looks like. At present there is only one quick menu. */
@Directive()
export abstract class BaseQuickMenuComponent {
  protected readonly menu = inject(MobileQuickMenuService);
  protected readonly menuLocation = MenuLocation;

  changeMenuLocation(location: MenuLocation): void {
    this.menu.location.set(location);
  }
}
