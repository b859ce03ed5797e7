import { Service, computed, inject, signal } from '@angular/core';
import { Subject, Subscription, defer, retry } from 'rxjs';
import { BonusService } from '../../bonus/bonus.service';
import { SnackContentEnum, SnackbarService } from '../../../core/messages/snackbar.service';
import { onAppResume } from '../../../core/live/on-app-resume';
import { backoff } from '../../../core/requests/backoff';
import { AuthorizationService } from '../../../session/authorization.service';
import { ClientService } from '../../../session/client.service';
import { commands } from '../../../session/commands';
import { oddsChangeState } from '../../../records/betslip.enums';
import type { OddsChangePolicy } from '../../../records/system-settings.model';

/** The odds policies as requests and answers name them, in the order of `oddsChangeState`. */
const POLICIES: readonly OddsChangePolicy[] = ['none', 'accept_any', 'accept_higher'];

/** What the betslip knows of the player: whether he is logged in, his odds policy and his bonus. */
@Service()
export class UserService {
  private readonly authorization = inject(AuthorizationService);
  private readonly client = inject(ClientService);
  private readonly bonusService = inject(BonusService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly commands = commands();
  private readonly isLogged = signal(false);
  private readonly shownPolicy = signal<oddsChangeState>(oddsChangeState.None);
  /** The odds policy that the sportsbook is known to apply. */
  private appliedPolicy: oddsChangeState = oddsChangeState.None;
  private saves = Promise.resolve();
  private lastSave = 0;
  /** Counts how often `isLoggedIn` has emitted. An answer is ignored if that has happened again since its request. */
  private session = 0;
  private reading = Subscription.EMPTY;

  readonly logged = this.isLogged.asReadonly();
  /** Emits whenever `AuthorizationService.isLoggedIn` does, also with an unchanged value. */
  readonly userLoggedChanged = new Subject<boolean>();
  private readonly activeBonus = computed(() => (this.logged() ? this.bonusService.activeBonus() : null));
  /** Win multiplier in force; 1 without an active bonus. */
  readonly multiplier = computed(() => this.activeBonus()?.bonusWinMultiplier ?? 1);
  /** Money of the active bonus. */
  readonly bonusMoney = computed(() => this.activeBonus()?.bonusMoney ?? null);
  /** The odds policy that the sportsbook applies to the player's bets. */
  readonly oddsChange = this.shownPolicy.asReadonly();

  constructor() {
    this.authorization.isLoggedIn.subscribe((isLoggedIn) => this.onLoginState(!!isLoggedIn));
    onAppResume(() => void this.refresh());
  }

  /**
   * Reads the player's odds policy and bonus again: since the login he may have chosen another odds policy in another
   * tab or on a phone, or the operator may have granted a bonus.
   */
  async refresh(): Promise<void> {
    const { lastSave, session } = this;
    // An answer from before a save would show the old odds policy while the new one holds.
    await this.saves;
    if (!this.logged() || session !== this.session) return;
    this.reading.unsubscribe();
    this.reading = this.readClient(lastSave);
  }

  /** A win multiplier is active: the combination's stake is the bonus money. */
  isActivMultiplier(): boolean {
    return (this.bonusMoney() ?? 0) > 0;
  }

  /**
   * Shows the new odds policy at once. If saving fails, the earlier one is shown again, with a notice about the
   * problem.
   */
  saveOddsBetslipBehavior(policy: oddsChangeState): Promise<void> {
    this.shownPolicy.set(policy);
    const save = ++this.lastSave;
    const session = this.session;
    // Odds policies are saved one after the other, so that the sportsbook ends with the last choice.
    return (this.saves = this.saves.then(() => this.save(policy, save, session)));
  }

  private async save(policy: oddsChangeState, save: number, session: number): Promise<void> {
    // Somebody else has logged in since: this odds policy was not his choice.
    if (session !== this.session) return;
    const name = POLICIES[policy] ?? 'none';
    const result = await this.commands.send(this.client.setOddsChange(name), {
      // After a lost answer the odds policy is looked up: if it was saved but not shown, bets would be placed at odds
      // that the player means to refuse.
      lookUp: async () => (await this.client.getClient(true)).odds_betslip_behavior === name,
    });
    if (!result || session !== this.session) return;
    const isSaved = result.state === 'done';
    if (!isSaved)
      this.snackbarService.show({
        content: result.state === 'unknown' ? result.message : SnackContentEnum.CONNECTION_PROBLEM,
      });
    if (isSaved) this.appliedPolicy = policy;
    if (save === this.lastSave) this.shownPolicy.set(this.appliedPolicy);
    // Answers that came during the failed save were ignored, so the odds policy is read again. Not on a terminal: there
    // each read may cause another save, without end.
    if (!isSaved && !this.authorization.isLoggedInAsTerminal()) void this.refresh();
  }

  private onLoginState(isLoggedIn: boolean): void {
    this.session++;
    this.isLogged.set(isLoggedIn);
    this.userLoggedChanged.next(isLoggedIn);
    this.takePolicy(oddsChangeState.None);
    this.reading.unsubscribe();
    if (isLoggedIn) this.reading = this.readClient();
  }

  private readClient(lastSave = this.lastSave): Subscription {
    return defer(() => this.client.getClient(true))
      .pipe(retry({ delay: (_, attempt) => backoff(attempt) }))
      .subscribe((client) => {
        void this.bonusService.getBonuses();
        const policy = POLICIES.indexOf(client.odds_betslip_behavior);
        // An odds policy that the player has chosen since the request is newer than this answer.
        if (policy < 0 || lastSave !== this.lastSave) return;
        this.takePolicy(policy as oddsChangeState);
        // All customers of a terminal share its account: none may choose an odds policy for the next one.
        if (policy !== oddsChangeState.None && this.authorization.isLoggedInAsTerminal())
          void this.saveOddsBetslipBehavior(oddsChangeState.None);
      });
  }

  private takePolicy(policy: oddsChangeState): void {
    this.appliedPolicy = policy;
    this.shownPolicy.set(policy);
  }
}
