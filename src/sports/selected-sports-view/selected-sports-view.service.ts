import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

@Service()
export class SelectedSportsViewService {
  /** Whether the page of the chosen leagues is on screen. */
  readonly visible = new BehaviorSubject(false);
}
