import { Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  type Observable,
  auditTime,
  combineLatest,
  distinctUntilChanged,
  finalize,
  forkJoin,
  map,
  scan,
  startWith,
  switchMap,
} from 'rxjs';
import { CmsService } from '../../../core/content/cms.service';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { reading } from '../../../core/requests/loaded';
import type { ExtraStatements, PaymentMethod } from '../../../records/payments.model';
import { AuthorizationService } from '../../../session/authorization.service';
import { PlayerSession } from '../../../session/player-session';
import { LoadingStateComponent } from '../../../ui/views/loading-state.component';
import { PaymentsMenuComponent } from '../../payments-menu/payments-menu.component';
import { PaymentLogoComponent, guestLogoFile, logoFile } from '../payment-logo.component';
import { PaymentService } from '../payment.service';
import { DepositLimitsModalComponent } from './deposit-limits-modal.component';
import { DepositMethodComponent } from './deposit-method.component';
import { IncomeSourceModalComponent } from './income-source-modal.component';

interface Offer {
  /** For whoever is logged in. */
  methods: readonly PaymentMethod[];
  /** Guests see what they could pay with. */
  logos: readonly string[];
  isEmpty: boolean;
}

/** All ways to pay in; each one opens its form below itself. */
@Component({
  selector: 'deposit-page',
  imports: [
    DepositLimitsModalComponent,
    DepositMethodComponent,
    IncomeSourceModalComponent,
    LoadingStateComponent,
    PaymentLogoComponent,
    PaymentsMenuComponent,
  ],
  templateUrl: './deposit-page.component.html',
  styleUrl: '../payment-methods.css',
})
export class DepositPageComponent {
  private readonly paymentService = inject(PaymentService);
  private readonly cmsService = inject(CmsService);
  private readonly authorizationService = inject(AuthorizationService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly destroyRef = inject(DestroyRef);

  private readonly incomeSourceModal = viewChild.required(IncomeSourceModalComponent);
  private readonly depositLimitsModal = viewChild.required(DepositLimitsModalComponent);

  protected readonly offer = reading({ wish: this.whoIsThere(), read: ({ isLoggedIn }) => this.read(isLoggedIn) });
  /** The method whose statement is being asked for. */
  protected readonly asking = signal<number | undefined>(undefined);
  protected readonly logoFile = logoFile;
  protected readonly guestLogoFile = guestLogoFile;

  constructor() {
    this.paymentService.readDocuments();
  }

  protected toggleVisibilityDepositMethod(id: number, form: DepositMethodComponent): void {
    if (this.asking() !== undefined) return;
    this.asking.set(id);
    this.statementsAreMade()
      .pipe(
        takeUntilDestroyed(this.destroyRef),
        finalize(() => this.asking.set(undefined)),
      )
      .subscribe({
        next: (areMade) => {
          if (areMade) form.toggleVisibility();
        },
        error: () => this.snackbarService.show({ content: SnackContentEnum.CONNECTION_PROBLEM }),
      });
  }

  /** The server asks for one statement at most; the dialog of the other one says yes by itself. */
  private statementsAreMade(): Observable<boolean> {
    return this.authorizationService.getExtraTerms<ExtraStatements>().pipe(
      switchMap((statements) =>
        forkJoin([
          this.incomeSourceModal().checkIncomeSource(statements),
          this.depositLimitsModal().checkDepositLimits(statements),
        ]),
      ),
      map((answers) => answers.every(Boolean)),
    );
  }

  /** The login state repeats itself, which must not take away a form that is being filled in. */
  private whoIsThere(): Observable<{ isLoggedIn: boolean }> {
    const players = inject(PlayerSession).changed$.pipe(
      scan((count) => count + 1, 0),
      startWith(0),
    );
    const isLoggedIn = this.authorizationService.isLoggedIn.pipe(map(Boolean), distinctUntilChanged());
    // Both change in the same turn.
    return combineLatest({ isLoggedIn, players }).pipe(auditTime(0));
  }

  private read(isLoggedIn: boolean): Observable<Offer> {
    return isLoggedIn
      ? this.paymentService
          .getDepositMethods()
          .pipe(map((methods) => ({ methods, logos: [], isEmpty: !methods.length })))
      : this.cmsService.getPaymentsDescriptions().pipe(
          map((document) => ({
            methods: [],
            logos: document?.flatMap(({ name }) => name || []) ?? [],
            isEmpty: !document,
          })),
        );
  }
}
