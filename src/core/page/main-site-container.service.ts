import { Service } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/** Screens that need the whole width hide the side columns of wide editions. */
@Service()
export class MainSiteContainerService {
  readonly hideColumns = new BehaviorSubject(false);
}
