import { Component, ElementRef, afterRenderEffect, computed, inject, untracked } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { RateFormatTransformPipe } from '../../../offer/odds/rate-format-transform.pipe';
import { RateService } from '../../../offer/odds/rate.service';
import { PlaceBetService } from '../services/placing/place-bet.service';
import { BetslipSettingsService } from '../services/money/betslip-settings.service';
import { eError } from '../../../records/betslip.enums';
import { percentage } from '../../../core/money/money';
import { StakePipe } from '../../../ui/pipes/stake.pipe';
import { VirtualKeyboardService } from '../../../ui/virtual-keyboard/virtual-keyboard.service';
import { scrollIntoSight } from '../screens/stakes/summary.directive';
import { ErrorsService } from './errors.service';

export const MAXIMUM_SELECTIONS_TEXT = 'Limit dla tego typu kuponów został wyczerpany';

const TEXTS: Record<Exclude<eError, typeof eError.WinThresholdExceeded>, string> = {
  [eError.Conflict]:
    'Możesz postawić jedynie zakłady pojedyncze na wybrane rynki, gdyż wybrana kombinacja nie jest dozwolona. Jeśli chcesz postawić zakład kombi lub system, należy usunąć jedną z wyróżnionych selekcji.',
  [eError.Suspended]:
    'Wybór jest aktualnie zawieszony. Poczekaj aż będzie ponownie dostępny albo usuń go, aby postawić zakład.',
  [eError.LiveBetsSystem]: 'Nie można zawrzeć zakładu systemowego z zakładów "Na Żywo"',
  [eError.MaximumSelectionsNumber]: MAXIMUM_SELECTIONS_TEXT,
  [eError.MinimumSelectionsNumber]: 'Ten rodzaj kuponu musi zawierać więcej zakładów, aby został aktywowany.',
  [eError.RatesChanged]: 'Zmienił się kurs co najmniej jednego z wybranych wydarzeń',
  [eError.BonusRestrict]:
    'Mnożnik bonusowy jest dostępny tylko na zakładzie kombinacyjnym. Deaktywuj bonus jeżeli chcesz postawić zakład pojedynczy lub systemowy',
};

/** Banners that say why the betslip can't be placed, or what has changed. */
@Component({
  selector: 'betslip-errors-list',
  imports: [RateFormatTransformPipe],
  template: `
    @for (error of errors(); track error.id) {
      <div class="qv-banner" role="alert">
        <div>
          {{ error.text }}
          @if (error.id === eError.RatesChanged) {
            @for (change of placeBetService.changedRates(); track change.id) {
              <p>
                {{ change.match.participants.home }}
                @if (change.match.participants.away; as away) {
                  vs {{ away }}
                }
                ({{ change.name }}): z {{ change.before | rateFormatTransform: rateType() }} na
                <b>{{ change.now | rateFormatTransform: rateType() }}</b>
              </p>
            }
          }
        </div>
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--qv-2);
    }
    :host:empty {
      display: none;
    }
  `,
})
export class BetslipErrorsListComponent {
  protected readonly eError = eError;
  protected readonly placeBetService = inject(PlaceBetService);
  protected readonly rateType = toSignal(inject(RateService).type, { requireSync: true });
  private readonly errorsService = inject(ErrorsService);
  private readonly settingsService = inject(BetslipSettingsService);

  protected readonly errors = computed(() =>
    this.errorsService
      .errors()
      .filter(({ visible }) => visible)
      .map(({ id }) => ({ id, text: id === eError.WinThresholdExceeded ? this.payoutTaxText() : TEXTS[id] })),
  );

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const keyboard = inject(VirtualKeyboardService);
    // On short screens, the banners are hidden below the bets. So when a tap makes a banner appear, the panel scrolls
    // to that banner.
    const answers = computed(() =>
      this.errorsService.errors().filter(({ closeable, visible }) => closeable && visible),
    );
    let shown = answers().length;
    afterRenderEffect(() => {
      const { length } = answers();
      // Waits for the next frame, because the new banner changes the height of the summary.
      const show = () => requestAnimationFrame(() => scrollIntoSight(element));
      if (length > shown && !untracked(keyboard.currentElement)) requestAnimationFrame(show);
      shown = length;
    });
  }

  private payoutTaxText(): string {
    const threshold = new StakePipe().transform(
      this.settingsService.getTaxFromWinThreshold() ?? 0,
      this.settingsService.getCurrency() ?? '',
    );
    const percent = percentage(this.settingsService.getTaxFromWin() ?? 0);
    return `Proszę zwróć uwagę, że ustawowo każda jednorazowa wygrana powyżej kwoty ${threshold}, zgodnie z prawem Polskim, podlega opodatkowaniu w wysokości ${percent}%`;
  }
}
