import { Service } from '@angular/core';

const WITHOUT_BETSLIP = ['payments', 'my-bets', 'settings', 'results-center', 'my-bonuses', '/daily-reports'];
const WITHOUT_SPORTS_GROUPS = ['settings'];

/** The section that the app is in, and what stands beside its pages. */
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
