import { type HttpErrorResponse } from '@angular/common/http';
import { Component, inject, viewChild } from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { catchError, map, of, tap, throwError } from 'rxjs';
import { SnackbarService } from '../../core/messages/snackbar.service';
import { reading } from '../../core/requests/loaded';
import { commands } from '../../session/commands';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { serverMessage } from '../../ui/forms/server-messages';
import { HtmlPipe } from '../../ui/pipes/html.pipe';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { requireFields } from '../../core/requests/require-fields';
import { InboxService } from './inbox.service';

const INBOX_ROUTE_PATH = '/pl/ustawienia/skrzynka odbiorcza';

@Component({
  selector: 'inbox-details-page',
  imports: [HtmlPipe, LoadingStateComponent, ModalComponent, RouterLink, TapOnceDirective],
  templateUrl: './inbox-details-page.component.html',
  styleUrls: ['../pages/page.css', '../dialogs/question.css', './inbox-details-page.component.css'],
})
export class InboxDetailsPageComponent {
  private readonly inboxService = inject(InboxService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly router = inject(Router);
  private readonly deleteModal = viewChild.required<ModalComponent>('deleteModal');
  protected readonly INBOX_ROUTE_PATH = INBOX_ROUTE_PATH;
  protected readonly changes = commands();

  protected readonly message = reading({
    params: inject(ActivatedRoute).paramMap.pipe(map((params) => params.get('id') ?? '')),
    read: (id) =>
      this.inboxService.getMessage(id).pipe(
        requireFields('id', 'text'),
        tap(() => this.inboxService.setShouldReloadMessages()),
      ),
    explain: serverMessage,
  });

  delete(): void {
    this.deleteModal().show();
  }

  protected async confirmDelete(id: number): Promise<void> {
    void this.deleteModal().close();
    const result = await this.changes.send(this.inboxService.deleteMessage(id), {
      checkOutcome: () =>
        this.inboxService.getMessage(id).pipe(
          map(() => false),
          catchError((error: HttpErrorResponse) => (error.status === 404 ? of(true) : throwError(() => error))),
        ),
    });
    if (result?.state === 'done')
      // Going back must not lead to the deleted message.
      void this.router.navigate([INBOX_ROUTE_PATH], { queryParamsHandling: 'preserve', replaceUrl: true });
    else if (result) this.snackbarService.show({ content: result.message });
  }
}
