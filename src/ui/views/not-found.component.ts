import { Component, DestroyRef, inject } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';

const RETURN_DELAY = 10_000;

@Component({
  selector: 'not-found',
  imports: [RouterLink],
  template: `
    <section class="qv-state">
      <a [routerLink]="url" replaceUrl><img src="img/logo.svg" alt="Quorva logo" /></a>
      <hr />
      <h1>Strona nie znaleziona</h1>
      <p>Jeżeli uważasz, że to błąd, skontaktuj się z obsługą techniczną</p>
    </section>
  `,
  styles: `
    img {
      height: 2rem;
    }
    hr {
      width: 4rem;
      border: 0;
      border-top: 1px solid var(--qv-line-firm);
    }
    h1 {
      font-size: var(--qv-text-xl);
      color: var(--qv-ink);
    }
  `,
})
export class NotFoundComponent {
  protected readonly url = '/';

  constructor() {
    const router = inject(Router);
    const dialogs = inject(DialogOutletService);
    const timer = setInterval(() => {
      if (!dialogs.current) void router.navigateByUrl(this.url, { replaceUrl: true });
    }, RETURN_DELAY);
    // If the user has already left this page, he must not be sent to the start page.
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}
