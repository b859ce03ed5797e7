import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

@Service()
export class SelectedSportsViewService {
  /** Whether the page with the chosen leagues is open. */
  readonly visible = new BehaviorSubject(false);
}
