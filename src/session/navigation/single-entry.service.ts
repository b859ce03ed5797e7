import { Location } from '@angular/common';
import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { firstValueFrom } from 'rxjs';
import { selectPreviousBreadcrumb } from '../../core/router-state/router-selectors';
import { RouterStore } from '../../core/router-state/router-store.service';
import { NavigationDirectionTypes } from '../../records/app.enums';
import { NavigationDirectionService } from './navigation-direction.service';

/**
 * Skips lists with a single entry, such as one match. The entry opens in place of the list, and going back skips the
 * list, too.
 */
@Service()
export class SingleEntryService {
  private readonly direction = inject(NavigationDirectionService);
  private readonly state = inject(RouterStore);
  private readonly location = inject(Location);
  private readonly router = inject(Router);

  async pass(open: () => void): Promise<void> {
    const direction = await firstValueFrom(this.direction.getDirection());
    if (direction === NavigationDirectionTypes.forwardByRouter) open();
    else if (direction === NavigationDirectionTypes.backByBrowserButton) this.location.back();
    else await this.toParentCrumb();
  }

  private async toParentCrumb(): Promise<void> {
    const parent = await firstValueFrom(this.state.select(selectPreviousBreadcrumb));
    if (!parent) return;
    this.direction.setNavigateFromBreadcrumb();
    await this.router.navigate([parent.routerPath, ...parent.routerParams]);
  }
}
