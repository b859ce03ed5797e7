import { Component, Injector, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterOutlet } from '@angular/router';
import { distinctUntilChanged, map } from 'rxjs';
import { BetslipComponent } from '../../betting/betslip/screens/betslip.component';
import { ToggleService } from '../../betting/betslip/toggle.service';
import { terminalHost } from '../../native/terminal-host';
import { AuthorizationService } from '../../session/authorization.service';

/** Pixels of a receipt's width where no printer says its own. */
const MOBILE_PRINTER_WIDTH = 500;

/** Where every page opens, with the betslip beside it. */
@Component({
  selector: 'main-mobile-container',
  imports: [BetslipComponent, RouterOutlet],
  template: `
    <main><router-outlet /></main>
    <!-- The first odds come first. -->
    @defer (on timer(3s); when toggleService.betslipActive) {
      <betslip />
    }
  `,
  styles: `
    :host {
      display: block;
      padding-bottom: var(--qv-bottom-bar);
    }
  `,
})
export class MainMobileContainerComponent {
  protected readonly toggleService = inject(ToggleService);
  private readonly injector = inject(Injector);

  constructor() {
    inject(ActivatedRoute)
      .queryParamMap.pipe(
        map((params) => !!params.get('fakeApi')),
        distinctUntilChanged(),
        takeUntilDestroyed(),
      )
      .subscribe((isFake) => {
        if (isFake) void this.imitateTerminalHost();
        else terminalHost.TerminalPrinterWidth ??= () => MOBILE_PRINTER_WIDTH;
      });
  }

  private async imitateTerminalHost(): Promise<void> {
    const { FakeTerminalApiService } = await import('../../shop/terminal-host/fake-terminal-api.service');
    this.injector.get(FakeTerminalApiService).initTerminalFakeApiIfNeeded();
    this.injector.get(AuthorizationService).refreshSession();
  }
}
