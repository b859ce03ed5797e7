import { DOCUMENT, Service, inject } from '@angular/core';

/**
 * Takes the rise or fall mark off an odds button when its flash is over. The mark comes back when its flag has been
 * cleared and set anew. One native listener for all buttons: a listener in each template would mark every view up to
 * the root for checking, some thousand times a minute.
 */
@Service()
export class FlashEnd {
  constructor() {
    inject(DOCUMENT).addEventListener('animationend', ({ target }) => {
      if (target instanceof Element && target.classList.contains('qv-odds')) clearMarks(target);
    });
  }
}

export const clearMarks = (button: Element): void => button.classList.remove('is-increased', 'is-decreased');
