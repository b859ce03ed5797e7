import { Service, effect, inject } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/**
 * The open page's name for the window's title. Only pages whose route can't name them set it, such as the results of a
 * match.
 */
@Service()
export class PageName extends BehaviorSubject<string | undefined> {
  constructor() {
    super(undefined);
  }
}

/** Shows this name in the window's title for as long as the calling page is open. */
export function namePage(name: () => string | undefined): void {
  const pageName = inject(PageName);
  effect((onCleanup) => {
    pageName.next(name());
    onCleanup(() => pageName.next(undefined));
  });
}
