/*
 * Turns the data of a message into the text and the optional action button of a snackbar. After
 * the first rendering, it also starts a repeated check that moves the message off important
 * buttons, and this check runs until the component is destroyed.
 */
import { Component, DestroyRef, ElementRef, afterNextRender, computed, inject } from '@angular/core';
import { MAT_SNACK_BAR_DATA, MatSnackBarRef } from '@angular/material/snack-bar';
import { type SnackContentEnum, type SnackMessage } from '../../core/messages/snackbar.service';
import { CONNECTION_PROBLEM } from '../../core/requests/loaded';
import { keepOffButtons } from './keep-off-buttons';

/**
 * The Record type requires a text for each key, so a new key without one doesn't compile.
 */
const TEXTS: Record<SnackContentEnum, string> = {
  'cannot-map-new-terminal': 'Brak możliwości mapowania nowego terminala',
  'logged-as-terminal': 'Zalogowany jako terminal',
  'cannot-login-as-terminal': 'Brak możliwości logowania jako terminal',
  'cannot-payout': 'brak możliwości wypłaty',
  'not-logged': 'niezalogowany',
  'connection-problem': CONNECTION_PROBLEM,
  'cash-acceptor-enabled': 'Przyjmowanie gotówki jest możliwe.',
  'cash-acceptor-disabled': 'Przyjmowanie gotówki na tym terminalu nie jest możliwe, ponieważ został osiągnięty limit.',
  'cashvio-disabled':
    'Przyjmowanie wplat za pomocą Cashvio na tym terminalu nie jest możliwe, ponieważ został osiągnięty limit.',
};

/** The default content of a message: a line of text, and a button if the message has an action. */
@Component({
  selector: 'ui-error-snack',
  template: `
    {{ content() }}
    @if (message.action; as action) {
      <button type="button" class="qv-btn qv-btn-main qv-btn-sm" (click)="snack.dismiss(); action.run()">
        {{ action.name }}
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--qv-3);
    }
    button {
      flex: none;
    }
  `,
})
export class UiErrorSnackComponent {
  protected readonly message = inject<SnackMessage>(MAT_SNACK_BAR_DATA);
  protected readonly snack = inject(MatSnackBarRef);

  /** A text that isn't a key of `TEXTS`, such as a printer's error, is shown unchanged. */
  protected readonly content = computed(() => {
    const { content, notTranslatedContent = '' } = this.message;
    // The cast only satisfies the compiler, since the lookup gives undefined for other texts. For
    // "cannot-payout" with the addition ": odmowa", the result is "brak możliwości wypłaty:
    // odmowa".
    return (TEXTS[content as SnackContentEnum] ?? content) + notTranslatedContent;
  });

  constructor() {
    const { nativeElement } = inject<ElementRef<HTMLElement>>(ElementRef);
    // Injected here because the callback below runs later, outside the injection context.
    const destroyed = inject(DestroyRef);
    afterNextRender(() => {
      // The panel is an ancestor created by the snackbar, so it can be found only once this
      // element is attached. Without a panel, the element itself is moved.
      const looking = keepOffButtons(nativeElement.closest('.snack-panel') ?? nativeElement);
      // The timer behind this subscription doesn't end by itself and would go on measuring a
      // removed element.
      destroyed.onDestroy(() => looking.unsubscribe());
    });
  }
}
