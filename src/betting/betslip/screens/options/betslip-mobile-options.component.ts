import { Component, ElementRef, afterRenderEffect, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatRadioButton, MatRadioGroup } from '@angular/material/radio';
import { BonusComponent } from '../../../bonus/bonus.component';
import { TapOnceDirective } from '../../../../ui/views/tap-once.directive';
import { oddsChangeState } from '../../../../records/betslip.enums';
import { isPersonLoggedIn } from '../../../../session/person-here';
import { BetslipService } from '../../services/bets/betslip.service';
import { UserService } from '../../services/user.service';

const POLICIES = [
  { id: oddsChangeState.AcceptAny, text: 'Akceptuj każdą zmianę kursu' },
  { id: oddsChangeState.AcceptHigher, text: 'Akceptuj tylko wyższy kurs' },
  { id: oddsChangeState.None, text: 'Nie akceptuj zmian kursów' },
] as const;

/**
 * Extra options of the betslip: which changes of odds to accept, whether to use the bonus, and whether to show the
 * buttons "maks" and "pokaż limity".
 */
@Component({
  selector: 'betslip-mobile-options',
  imports: [BonusComponent, MatCheckbox, MatRadioButton, MatRadioGroup, TapOnceDirective],
  templateUrl: './betslip-mobile-options.component.html',
  styleUrl: './betslip-mobile-options.component.css',
})
export class BetslipMobileOptionsComponent {
  protected readonly betslipService = inject(BetslipService);
  protected readonly userService = inject(UserService);
  protected readonly isPersonHere = isPersonLoggedIn();
  protected readonly expanded = signal(false);
  protected readonly policies = POLICIES;
  protected readonly selected = computed(() => POLICIES.find(({ id }) => id === this.userService.oddsChange())?.text);

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Scrolls to the options after they were opened, because they may be outside the visible part of the panel.
    afterRenderEffect(() => {
      if (this.expanded()) element.scrollIntoView({ block: 'nearest' });
    });
    this.betslipService.toggleMobileOptionsSubject.pipe(takeUntilDestroyed()).subscribe(() => this.toggle());
  }

  toggle(): void {
    this.expanded.update((expanded) => !expanded);
    if (this.expanded()) void this.userService.refresh();
  }
}
