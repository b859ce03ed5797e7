import { Service, computed, inject, signal } from '@angular/core';
import { Type } from '../../../../records/betslip.enums';
import { BetsService } from '../../services/bets/bets.service';
import { TypeService } from '../../services/types/type.service';

/** Panes that the betslip has for the bet type System. */
export const SystemsTab = { Systems: 0, Events: 1, Bankers: 2 } as const;
export type SystemsTab = (typeof SystemsTab)[keyof typeof SystemsTab];

/** Which pane of the bet type System is shown. It stays chosen while the betslip is closed or has another bet type. */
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
      /** Some bet is in conflict or suspended: the pane with the events is marked. */
      error: id === SystemsTab.Events && !this.betsService.isEveryBetFree(),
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
