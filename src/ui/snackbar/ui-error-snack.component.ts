import { Component, computed, inject } from '@angular/core';
import { MAT_SNACK_BAR_DATA } from '@angular/material/snack-bar';
import { type SnackContentEnum, type SnackMessage } from '../../core/messages/snackbar.service';
import { CONNECTION_PROBLEM } from '../../core/requests/loaded';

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

/** One line of text for a condition that a service reports. */
@Component({ selector: 'ui-error-snack', template: `{{ content() }}` })
export class UiErrorSnackComponent {
  private readonly message = inject<SnackMessage>(MAT_SNACK_BAR_DATA);

  /** A text that is no label, such as a printer's error, is shown as it stands. */
  protected readonly content = computed(() => {
    const { content, notTranslatedContent = '' } = this.message;
    return (TEXTS[content as SnackContentEnum] ?? content) + notTranslatedContent;
  });
}
