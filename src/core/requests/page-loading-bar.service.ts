import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/** One flag, not a count: the first request that ends hides the bar. */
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
