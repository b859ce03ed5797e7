import { Service, computed, inject, signal } from '@angular/core';
import { Type } from '../../../../records/betslip.enums';
import { BetsService } from '../../services/bets/bets.service';
import { TypeService } from '../../services/types/type.service';

/** Tabs of the betslip for the bet type "System". */
export const SystemsTab = { Systems: 0, Events: 1, Bankers: 2 } as const;
export type SystemsTab = (typeof SystemsTab)[keyof typeof SystemsTab];

/** Remembers which system tab is open, even while the betslip is closed or shows another bet type. */
@Service()
export class SystemsTabService {
  private readonly betsService = inject(BetsService);
  private readonly tab = signal<SystemsTab>(SystemsTab.Systems);
  readonly activeSystemsTab = this.tab.asReadonly();

  readonly systemTabStates = computed(() =>
    Object.entries(SystemsTab).map(([name, id]) => ({
      id,
      name,
      active: id === this.tab(),
      /** Marks the tab "Events" if a bet is suspended or in conflict. */
      error: id === SystemsTab.Events && !this.betsService.areAllBetsCombinable(),
    })),
  );

  constructor() {
    const typeService = inject(TypeService);
    this.betsService.betsChanged.subscribe(() => {
      if (typeService.checkMinNumberOfBetsExceed(Type.System)) this.setActiveSystemsTab(SystemsTab.Systems);
    });
  }

  setActiveSystemsTab(tab: SystemsTab): void {
    this.tab.set(tab);
  }
}
