import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/**
 * Shows and hides the page's loading bar. Requests aren't counted: if several are running, the first one that ends
 * hides the bar.
 */
@Service()
export class PageLoadingBarService {
  readonly shouldBeActivated = new BehaviorSubject(false);

  showLoadingBar(): void {
    this.shouldBeActivated.next(true);
  }

  hideLoadingBar(): void {
    this.shouldBeActivated.next(false);
  }
}
