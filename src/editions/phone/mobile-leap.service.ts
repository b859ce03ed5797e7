import { Service } from '@angular/core';
import { LeapService, type VirtualSportData } from '../../content/leap-virtual-sports/leap.service';

/** A phone shows virtual games only in full screen. */
@Service()
export class MobileLeapService extends LeapService {
  override async updateLeap({ sportIdAttribute = '', fullscreen }: VirtualSportData): Promise<void> {
    if (!fullscreen) {
      this.closeGame();
      return;
    }
    this.fullscreen.next(true);
    await this.openGame(sportIdAttribute);
  }
}
