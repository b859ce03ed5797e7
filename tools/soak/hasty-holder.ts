import type { Page } from '@playwright/test';
import { AccountActions, type AccountAction } from '../../e2e/support/account-actions.ts';
import { pick } from '../../operator/random.ts';
import { HastyPerson } from './hasty-person.ts';
import { answers } from './troubles.ts';

/** At most so many of the twelve bonuses in the queue are rejected: five must be left, or none can be moved. */
const MOST_REJECTED = 6;
const TIMES = { no: 0, yes: 1, 'yes, twice': 2 };
/**
 * Changes whose result the app checks even when a browser has sent them twice. For all others it believes the answer
 * that it gets.
 */
const FOLLOWED_UP = ['registration', 'voucher'];

/** Plays somebody who looks after his account, and now and then opens another one, with or without idempotency keys. */
export class HastyHolder extends HastyPerson {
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
      // An account can use the voucher's code only once: the operator refuses it from then on.
      () => this.#try('voucher', actions.voucher()),
      () => this.#try('bonus moved', actions.moveBonus(this.random() < 0.5 ? 'W GÓRĘ' : 'W DÓŁ')),
      () => (++this.#rejected > MOST_REJECTED ? this.act() : this.#try('bonus rejected', actions.rejectBonus())),
      () => this.#openAccount(),
    ])();
  }

  async #openAccount(): Promise<void> {
    if (await this.#try('registration', this.#actions.registration())) {
      // Without this answer the dialog about marketing would cover the page.
      await this.#actions.post('gdpr_confirm/', {});
      await this.#try('voucher', this.#actions.voucher());
    }
    await this.restart();
  }

  /** Sends one change, with some trouble on its way; true when the operator has made it. */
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
    // With idempotency keys nothing may be done twice, and the app must learn the outcome in the end.
    const isTrue = reported === 'unknown' ? !this.#hasKeys : acted === TIMES[reported] && (acted < 2 || !this.#hasKeys);
    if (!isTrue && (!isSentTwice || FOLLOWED_UP.includes(name)))
      this.complain(`${name} done ${acted} times, told ${reported}: ${words}`);
    return acted > 0;
  }
}
