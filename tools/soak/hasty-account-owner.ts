import type { Page } from '@playwright/test';
import { AccountActions, type AccountAction } from '../../e2e/support/account-actions.ts';
import { pick } from '../../operator/random.ts';
import { HastyPerson } from './hasty-person.ts';
import { answers } from './troubles.ts';

/** Maximum number of bonuses that the player rejects. After that, he still has enough bonuses for `moveBonus`. */
const MOST_REJECTED = 6;
const TIMES = { no: 0, yes: 1, 'yes, twice': 2 };
const CHECKED_EVEN_IF_SENT_TWICE = ['registration', 'promo code'];

/** Simulates an impatient player who changes his account settings, and sometimes registers a new account. */
export class HastyAccountOwner extends HastyPerson {
  readonly #actions: AccountActions;
  readonly #hasKeys: boolean;
  #rejected = 0;

  constructor(page: Page, url: string, random: () => number, hasKeys: boolean) {
    super(page, url, random);
    this.#hasKeys = hasKeys;
    this.#actions = new AccountActions(page, this.control);
    this.#actions.password = 'Premia+2027';
  }

  async start(): Promise<void> {
    await this.control.setSwitches({ idempotencyKeys: this.#hasKeys });
    await this.restart();
  }

  protected async restart(): Promise<void> {
    await this.#actions.leave();
    await this.#actions.post('login/', { login: 'premia', password: this.#actions.password });
  }

  protected async act(): Promise<void> {
    const actions = this.#actions;
    await pick<() => Promise<unknown>>(this.random, [
      () => this.#try('password', actions.newPassword()),
      () => this.#try('password and PIN', actions.newPasswordAndPin()),
      () => this.#try('document', actions.document()),
      () => this.#try('telephone', actions.telephone()),
      // Each account can redeem the promo code only once. After that, the server refuses it.
      () => this.#try('promo code', actions.promoCode()),
      () => this.#try('bonus moved', actions.moveBonus(this.random() < 0.5 ? 'W GÓRĘ' : 'W DÓŁ')),
      () => (++this.#rejected > MOST_REJECTED ? this.act() : this.#try('bonus rejected', actions.rejectBonus())),
      () => this.#openAccount(),
    ])();
  }

  async #openAccount(): Promise<void> {
    if (await this.#try('registration', this.#actions.registration())) {
      // Answers the marketing dialog before it can open and cover the page.
      await this.#actions.post('gdpr_confirm/', {});
      await this.#try('promo code', this.#actions.promoCode());
    }
    await this.restart();
  }

  /** Makes one change with a random network fault. Returns whether the server has made the change. */
  async #try(name: string, prepared: Promise<AccountAction>): Promise<boolean> {
    const action = await prepared;
    this.trouble = pick(this.random, Object.keys(answers));
    const { reported, words, acted } = await this.#actions.send(action, answers[this.trouble], this.tap);
    this.stories.push({
      action: `${name}, ${this.#hasKeys ? 'with' : 'without'} keys`,
      trouble: this.trouble,
      reported,
    });
    const isSentTwice = !this.#hasKeys && !!answers[this.trouble]?.drop;
    // With idempotency keys, no change may be made twice, and the app must always report a definite result.
    const isTrue = reported === 'unknown' ? !this.#hasKeys : acted === TIMES[reported] && (acted < 2 || !this.#hasKeys);
    if (!isTrue && (!isSentTwice || CHECKED_EVEN_IF_SENT_TWICE.includes(name)))
      this.complain(`${name} done ${acted} times, told ${reported}: ${words}`);
    return acted > 0;
  }
}
