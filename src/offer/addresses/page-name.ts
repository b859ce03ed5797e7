import { Service, effect, inject } from '@angular/core';
import { BehaviorSubject } from 'rxjs';

/**
 * Name of the open page for the window's title, such as the match whose results are shown. Most pages set no name,
 * because their route already has a label.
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
