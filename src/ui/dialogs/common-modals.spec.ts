/*
 * Tests the confirmation and error dialogs through the real router, where a dialog is a route in
 * the named outlet `modal` and so appears in the URL beside the page. `setUp` builds the routes
 * and returns helpers that wait for a message with its URL and press a button.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, RouterOutlet, provideRouter } from '@angular/router';
import { CommonModalService } from '../../core/messages/common-modal.service';
import { ConfirmationModalComponent } from './confirmation-modal.component';
import { ErrorModalComponent } from './error-modal.component';

@Component({ template: '' })
class Page {}
/**
 * The second outlet lets a dialog open without replacing the page in the first.
 */
@Component({ imports: [RouterOutlet], template: '<router-outlet /><router-outlet name="modal" />' })
class Root {}

async function setUp() {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([
        { path: 'confirmation', outlet: 'modal', component: ConfirmationModalComponent },
        { path: 'error', outlet: 'modal', component: ErrorModalComponent },
        { path: '', pathMatch: 'full', redirectTo: 'pl' },
        { path: 'pl', component: Page },
        { path: 'pl/mecz', component: Page },
      ]),
    ],
  });
  const fixture = TestBed.createComponent(Root);
  const router = TestBed.inject(Router);
  // Starts away from the start page, so that staying here and going to `/pl` can be told apart.
  await router.navigateByUrl('/pl/mecz');
  const element = fixture.nativeElement as HTMLElement;
  const message = () => element.querySelector('.message')?.textContent;
  // Navigation is asynchronous, so the view is refreshed and checked repeatedly until text and URL
  // both match. An `undefined` text means that no dialog is open.
  const shows = (text: string | undefined, url: string) =>
    vi.waitFor(() => {
      fixture.detectChanges();
      expect([message(), router.url]).toEqual([text, url]);
    });
  const tap = (text: string) =>
    [...element.querySelectorAll('button')].find((button) => button.textContent.includes(text))?.click();
  return { shows, tap, messages: TestBed.inject(CommonModalService) };
}

describe('shared dialogs', () => {
  it.each([
    { button: 'Potwierdź', runs: 1 },
    { button: 'anuluj', runs: 0 },
  ])('a confirmation answered with "$button" runs its action $runs times', async ({ button, runs }) => {
    const { shows, tap, messages } = await setUp();
    const bets = {
      cleared: 0,
      // Relies on `this`, so the count rises only if the callback, passed unbound, is called with
      // the given `context`.
      clear() {
        this.cleared++;
      },
    };
    messages.confirm({ message: 'Wyczyścić?', callback: bets.clear, context: bets });
    await shows('Wyczyścić?', '/pl/mecz(modal:confirmation)');
    tap(button);
    // Either answer closes the dialog and leaves the page as it was; only the count differs.
    await shows(undefined, '/pl/mecz');
    expect(bets.cleared).toBe(runs);
  });

  it('an error dialog replaces the previous one, and opens over the start page if requested', async () => {
    const { shows, messages } = await setUp();
    messages.error({ message: 'pierwszy' });
    await shows('pierwszy', '/pl/mecz(modal:error)');
    messages.error({ message: 'drugi' });
    await shows('drugi', '/pl/mecz(modal:error)');
    // With `true` the page changes too: the empty path redirects to `pl`, hence `/pl` in place of
    // `/pl/mecz`.
    messages.error({ message: 'wylogowano' }, true);
    await shows('wylogowano', '/pl(modal:error)');
  });
});
