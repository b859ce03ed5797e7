import { Service } from '@angular/core';

const WITHOUT_BETSLIP = ['payments', 'my-bets', 'settings', 'results-center', 'my-bonuses', '/daily-reports'];
const WITHOUT_SPORTS_GROUPS = ['settings'];

/** Which section of the app is open, and whether the betslip and the list of sports are shown beside its pages. */
@Service()
export class PageService {
  subPage?: string;

  get betslipVisible(): boolean {
    return !WITHOUT_BETSLIP.includes(this.subPage ?? '');
  }
  get sportsgroupVisible(): boolean {
    return !WITHOUT_SPORTS_GROUPS.includes(this.subPage ?? '');
  }
}
