import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/** Shows and hides the page's loading bar. It is one flag, not a count: the first request that ends hides the bar. */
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
