import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/** Lets a page hide the columns at its sides if it needs the full width. */
@Service()
export class MainSiteContainerService {
  readonly hideColumns = new BehaviorSubject(false);
}
