import { Directive, inject } from '@angular/core';
import { MenuLocation, MobileQuickMenuService } from './mobile-quick-menu.service';

/** What any quick menu does, whatever it looks like. Today there is one. */
@Directive()
export abstract class BaseQuickMenuComponent {
  protected readonly menu = inject(MobileQuickMenuService);
  protected readonly menuLocation = MenuLocation;

  changeMenuLocation(location: MenuLocation): void {
    this.menu.location.set(location);
  }
}
