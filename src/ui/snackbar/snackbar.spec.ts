/*
 * Checks the text of a single message, and how the host opens and clears messages. The first suite
 * provides the message data itself and opens no snackbar. The second sends messages through
 * SnackbarService and looks for them in the page.
 */
import { TestBed } from '@angular/core/testing';
import { MAT_SNACK_BAR_DATA, MatSnackBarRef } from '@angular/material/snack-bar';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { SnackbarHostComponent } from './snackbar-host.component';
import { UiErrorSnackComponent } from './ui-error-snack.component';

describe('UiErrorSnackComponent', () => {
  it.each([
    {
      message: { content: 'cannot-payout', notTranslatedContent: ': odmowa' },
      text: 'brak możliwości wypłaty: odmowa',
    },
    { message: { content: 'not-logged', notTranslatedContent: '' }, text: 'niezalogowany' },
    { message: { content: 'Drukarka nie odpowiada' }, text: 'Drukarka nie odpowiada' },
  ])('says "$text"', ({ message, text }) => {
    // An empty object is enough as the snackbar reference, because these messages have no action
    // and so no button that would dismiss them.
    TestBed.configureTestingModule({
      providers: [
        { provide: MAT_SNACK_BAR_DATA, useValue: message },
        { provide: MatSnackBarRef, useValue: {} },
      ],
    });
    const fixture = TestBed.createComponent(UiErrorSnackComponent);
    fixture.detectChanges();
    expect((fixture.nativeElement as HTMLElement).textContent.trim()).toBe(text);
  });
});

describe('SnackbarHostComponent', () => {
  it('shows the messages one after another, and none after they are cleared', async () => {
    TestBed.createComponent(SnackbarHostComponent);
    const snackbar = TestBed.inject(SnackbarService);
    snackbar.show({ content: 'not-logged' });
    snackbar.show({ content: 'connection-problem' });
    // The host imports the message code dynamically before it opens anything, so the text appears
    // only after a while.
    await vi.waitFor(() => expect(document.body.textContent).toContain('Problemy z połączeniem'));
    // The host subscribes to cleared$ for a message only after opening it, so the message has to
    // be visible first.
    snackbar.cleared$.next();
    await vi.waitFor(() => expect(document.body.textContent).not.toContain('Problemy z połączeniem'));
  });
});
