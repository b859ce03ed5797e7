import { Directive, inject } from '@angular/core';
import { MenuLocation, MobileQuickMenuService } from './mobile-quick-menu.service';

/** Shared behaviour of all quick menus. At present there is only one. */
@Directive()
export abstract class BaseQuickMenuComponent {
  protected readonly menu = inject(MobileQuickMenuService);
  protected readonly menuLocation = MenuLocation;

  changeMenuLocation(location: MenuLocation): void {
    this.menu.location.set(location);
  }
}
