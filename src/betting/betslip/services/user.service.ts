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

/**
 * The numbers in `oddsChangeState` are positions in this list. If the order changed, bets could be placed at odds that
 * the player hasn't accepted.
 */
const POLICIES: readonly OddsChangePolicy[] = ['none', 'accept_any', 'accept_higher'];

/**
 * The player's data that the betslip needs: whether he is logged in, which changes of odds he accepts, and his bonus.
 */
@Service()
export class UserService {
  private readonly authorization = inject(AuthorizationService);
  private readonly client = inject(ClientService);
  private readonly bonusService = inject(BonusService);
  private readonly snackbarService = inject(SnackbarService);
  private readonly commands = commands();
  private readonly isLogged = signal(false);
  private readonly shownPolicy = signal<oddsChangeState>(oddsChangeState.None);
  /** The last odds policy that the sportsbook has confirmed. */
  private appliedPolicy: oddsChangeState = oddsChangeState.None;
  private saves = Promise.resolve();
  private lastSave = 0;
  /** Changes at every login and logout, so that responses to earlier requests can be ignored. */
  private session = 0;
  private reading = Subscription.EMPTY;

  readonly logged = this.isLogged.asReadonly();
  /** Emits whenever `AuthorizationService.isLoggedIn` emits, even if the value hasn't changed. */
  readonly userLoggedChanged = new Subject<boolean>();
  private readonly activeBonus = computed(() => (this.logged() ? this.bonusService.activeBonus() : null));
  /** The winnings are multiplied by this factor. Without an active bonus, it is 1. */
  readonly multiplier = computed(() => this.activeBonus()?.bonusWinMultiplier ?? 1);
  readonly bonusMoney = computed(() => this.activeBonus()?.bonusMoney ?? null);
  /** Which changes of odds the player accepts. */
  readonly oddsChange = this.shownPolicy.asReadonly();

  constructor() {
    this.authorization.isLoggedIn.subscribe((isLoggedIn) => this.onLoginState(!!isLoggedIn));
    onAppResume(() => void this.refresh());
  }

  /** Loads the player's odds policy and bonus again, because they may have changed on the server since the login. */
  async refresh(): Promise<void> {
    const { lastSave, session } = this;
    // Waits until the player's latest choice has been saved. Otherwise, the response could still contain the old odds
    // policy.
    await this.saves;
    if (!this.logged() || session !== this.session) return;
    this.reading.unsubscribe();
    this.reading = this.readClient(lastSave);
  }

  /**
   * Whether a win multiplier is active. This bonus pays the stake of one combination bet and multiplies the winnings.
   */
  isActivMultiplier(): boolean {
    return (this.bonusMoney() ?? 0) > 0;
  }

  /**
   * Shows the new odds policy immediately. If it can't be saved, the previous one is shown again, with an error
   * message.
   */
  saveOddsBetslipBehavior(policy: oddsChangeState): Promise<void> {
    this.shownPolicy.set(policy);
    const save = ++this.lastSave;
    const session = this.session;
    // The requests are sent one after another. Otherwise, the sportsbook could receive the player's last choice first.
    return (this.saves = this.saves.then(() => this.save(policy, save, session)));
  }

  private async save(policy: oddsChangeState, save: number, session: number): Promise<void> {
    // The player who chose this odds policy has logged out. It must not be saved for the next player.
    if (session !== this.session) return;
    const name = POLICIES[policy] ?? 'none';
    const result = await this.commands.send(this.client.setOddsChange(name), {
      // If the response is lost, `checkOutcome` checks whether the odds policy was saved. The player must see the
      // policy that really applies to his bets.
      checkOutcome: async () => (await this.client.getClient(true)).odds_betslip_behavior === name,
    });
    if (!result || session !== this.session) return;
    const isSaved = result.state === 'done';
    if (!isSaved)
      this.snackbarService.show({
        content: result.state === 'unknown' ? result.message : SnackContentEnum.CONNECTION_PROBLEM,
      });
    if (isSaved) this.appliedPolicy = policy;
    if (save === this.lastSave) this.shownPolicy.set(this.appliedPolicy);
    // After a failed save, the odds policy is loaded again, because responses that arrived during the save were
    // ignored. On a terminal, the policy isn't loaded, because loading could start another save, in an endless loop.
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
        // The response is outdated if the player has chosen another odds policy since the request was sent.
        if (policy < 0 || lastSave !== this.lastSave) return;
        this.takePolicy(policy as oddsChangeState);
        // All customers of a terminal share one account, so one customer's choice must not apply to the next.
        if (policy !== oddsChangeState.None && this.authorization.isLoggedInAsTerminal())
          void this.saveOddsBetslipBehavior(oddsChangeState.None);
      });
  }

  private takePolicy(policy: oddsChangeState): void {
    this.appliedPolicy = policy;
    this.shownPolicy.set(policy);
  }
}
