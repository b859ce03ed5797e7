import { Component, DestroyRef, afterNextRender, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { environment } from '../../environments/environment';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { AuthorizationService } from '../../session/authorization.service';
import { ModalComponent } from '../../ui/dialogs/modal.component';
import { ResponsibleGamingToolsService } from '../responsible-gaming-tools/responsible-gaming-tools.service';
import { TableLimitsFormComponent } from '../responsible-gaming-tools/table-limits-form.component';

/** Asks the player to set limits for the first time. */
@Component({
  selector: 'set-limits-modal',
  imports: [ModalComponent, TableLimitsFormComponent],
  template: `
    <app-modal #limitsModal [autoOpen]="false">
      <span class="modal-header">Odpowiedzialna Gra - Limity</span>
      <div class="modal-context">
        <p class="title">Graj odpowiedzailnie z Quorva</p>
        <p>
          Aby ułatwić proces, przygotowaliśmy dla Ciebie odpowiednie narzędzia. Ustaw limit swojego obrotu oraz czasu
          gry tak, aby ułatwić sobie kontrolę nad dziennymi i miesięcznymi wydatkami.
        </p>
        <a class="qv-link" target="_blank" rel="noopener" [href]="originUrl + 'pl/odpowiedzialna-gra'">Czytaj więcej</a>
        <table-limits-form
          [shortVersion]="true"
          [hidden]="!isParallel()"
          (saveLimitSuccess)="tableLimitsSaveSuccess()"
        />
        @if (!isParallel()) {
          <p>Twoje limity ustawisz po jednym na stronie „Moje limity”.</p>
          <button type="button" class="qv-btn qv-btn-main" (click)="openLimitsPage()">Przejdź do moich limitów</button>
        }
      </div>
    </app-modal>

    <app-modal #successModal [autoOpen]="false" (closeEvent)="readInfo()">
      <span class="modal-header">Zmiana zakończona sukcesem</span>
      <div class="modal-context">
        <p>Nowe limity zostały zapisane</p>
        <button type="button" class="qv-btn qv-btn-main" (click)="successModal.close()">Zamknij</button>
      </div>
    </app-modal>
  `,
  styleUrl: '../dialogs/account-dialog.css',
  styles: `
    .title {
      font-weight: var(--qv-bold);
    }
  `,
})
export class SetLimitsModalComponent {
  private readonly responsibleGamblingService = inject(ResponsibleGamingToolsService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly dialogs = inject(DialogOutletService);
  private readonly router = inject(Router);
  private readonly destroyRef = inject(DestroyRef);

  protected readonly originUrl = environment.gatewaysUrl.cms;
  protected readonly isParallel = signal(true);
  private readonly limitsModal = viewChild.required<ModalComponent>('limitsModal');
  private readonly successModal = viewChild.required<ModalComponent>('successModal');
  private readonly table = viewChild.required(TableLimitsFormComponent);

  constructor() {
    afterNextRender(() => this.createLimits());
  }

  createLimits(): void {
    this.responsibleGamblingService
      .getParallelLimits()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (isParallel) => {
          this.isParallel.set(isParallel);
          this.table().reload();
          this.limitsModal().show();
        },
        // If the limits can't be read, the dialog is closed. It opens again when the next user info arrives.
        error: () => void this.dialogs.close('responsible-gaming-set-limits'),
      });
  }

  tableLimitsSaveSuccess(): void {
    this.limitsModal().hide();
    this.successModal().show();
  }

  protected readInfo(): void {
    this.authorizationService.refreshSession();
  }

  protected openLimitsPage(): void {
    void this.router.navigateByUrl('/pl/ustawienia/moje-limity');
  }
}
