import {
  Component,
  DOCUMENT,
  DestroyRef,
  type ElementRef,
  afterNextRender,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';

/**
 * Milliseconds until the cover becomes visible. Most logouts take less time, and a short flash would startle the
 * player.
 */
const SHOWS_AFTER = 300;

/**
 * Covers the account during a logout, and blocks taps and keys even before the cover is visible. The cover also shows
 * the error if the logout fails, because an ordinary error dialog might not load without a connection.
 */
@Component({
  selector: 'logout-cover',
  template: `
    <dialog #cover aria-label="Wylogowanie" [class.is-shown]="isShown()" (close)="cover.showModal()">
      @if (hasFailed()) {
        <p role="alert">Nie udało się wylogować. Nadal jesteś zalogowany. Sprawdź połączenie i spróbuj ponownie.</p>
        <button type="button" class="qv-btn qv-btn-main" (click)="tryAgain.emit()">Spróbuj ponownie</button>
        <button type="button" class="qv-btn" (click)="stay.emit()">Wróć do konta</button>
      } @else {
        <p role="status">{{ isShown() ? 'Trwa wylogowanie…' : '' }}</p>
      }
    </dialog>
  `,
  styles: `
    dialog {
      visibility: visible;
      display: grid;
      place-content: center;
      gap: var(--qv-3);
      width: 100%;
      max-width: none;
      height: 100%;
      max-height: none;
      border: 0;
      outline: 0;
      color: inherit;
      background: none;
      text-align: center;
    }
    dialog::backdrop {
      background: none;
    }
    .is-shown {
      background: var(--qv-surface);
    }
    p {
      max-width: 22rem;
    }
  `,
})
export class LogoutCoverComponent {
  readonly hasFailed = input.required<boolean>();
  readonly tryAgain = output();
  readonly stay = output();

  private readonly cover = viewChild.required<ElementRef<HTMLDialogElement>>('cover');
  protected readonly isShown = signal(false);

  constructor() {
    const { activeElement, body } = inject(DOCUMENT);
    const { style } = body;
    afterNextRender(() => this.cover().nativeElement.showModal());
    const showing = setTimeout(() => {
      this.isShown.set(true);
      // Hides the covered page from the browser's text search and from printing, and removes its scrollbar.
      style.visibility = style.overflow = 'hidden';
    }, SHOWS_AFTER);
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(showing);
      style.visibility = style.overflow = '';
      if (activeElement instanceof HTMLElement) activeElement.focus({ preventScroll: true });
    });
  }
}
