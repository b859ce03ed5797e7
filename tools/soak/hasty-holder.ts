import type { Page } from '@playwright/test';
import { AccountWishes, type Wish } from '../../e2e/support/account-wishes.ts';
import { pick } from '../../operator/random.ts';
import { HastyPerson } from './hasty-person.ts';
import { answers } from './troubles.ts';

/** At most so many of the twelve bonuses in the queue are rejected: five must be left, or none can be moved. */
const MOST_REJECTED = 6;
const TIMES = { no: 0, yes: 1, 'yes, twice': 2 };
/** What the app follows up even where a browser has sent it twice. Of all else it believes the answer that it hears. */
const FOLLOWED_UP = ['document', 'registration', 'voucher'];

/**
 * Plays somebody who looks after his account, and now and then opens another one. The services book his keys or don't.
 */
export class HastyHolder extends HastyPerson {
  readonly #wishes: AccountWishes;
  readonly #hasKeys: boolean;
  #rejected = 0;

  constructor(page: Page, url: string, random: () => number, hasKeys: boolean) {
    super(page, url, random);
    this.#hasKeys = hasKeys;
    this.#wishes = new AccountWishes(page, this.control);
    this.#wishes.password = 'Premia+2027';
  }

  async start(): Promise<void> {
    await this.control.setSwitches({ idempotencyKeys: this.#hasKeys });
    await this.startAnew();
  }

  protected async startAnew(): Promise<void> {
    await this.#wishes.leave();
    await this.#wishes.post('login/', { login: 'premia', password: this.#wishes.password });
  }

  protected async wish(): Promise<void> {
    const wishes = this.#wishes;
    await pick<() => Promise<unknown>>(this.random, [
      () => this.#try('password', wishes.newPassword()),
      () => this.#try('password and PIN', wishes.newPasswordAndPin()),
      () => this.#try('document', wishes.document()),
      () => this.#try('telephone', wishes.telephone()),
      // An account can use the voucher's code only once: the operator refuses it from then on.
      () => this.#try('voucher', wishes.voucher()),
      () => this.#try('bonus moved', wishes.moveBonus(this.random() < 0.5 ? 'W GÓRĘ' : 'W DÓŁ')),
      () => (++this.#rejected > MOST_REJECTED ? this.wish() : this.#try('bonus rejected', wishes.rejectBonus())),
      () => this.#openAccount(),
    ])();
  }

  async #openAccount(): Promise<void> {
    if (await this.#try('registration', this.#wishes.registration())) {
      // Unanswered, the question about marketing would lie over the page.
      await this.#wishes.post('gdpr_confirm/', {});
      await this.#try('voucher', this.#wishes.voucher());
    }
    await this.startAnew();
  }

  /** Sends one wish, with some trouble on its way; true when the operator has done it. */
  async #try(name: string, prepared: Promise<Wish>): Promise<boolean> {
    const wish = await prepared;
    this.trouble = pick(this.random, Object.keys(answers));
    const { told, words, acted } = await this.#wishes.send(wish, answers[this.trouble], this.tap);
    this.stories.push({ wish: `${name}, ${this.#hasKeys ? 'with' : 'without'} keys`, trouble: this.trouble, told });
    const isSentTwice = !this.#hasKeys && !!answers[this.trouble]?.drop;
    // Where the operator books keys, nothing may be done twice, and the app must learn the outcome in the end.
    const isTrue = told === 'unknown' ? !this.#hasKeys : acted === TIMES[told] && (acted < 2 || !this.#hasKeys);
    if (!isTrue && (!isSentTwice || FOLLOWED_UP.includes(name)))
      this.complain(`${name} done ${acted} times, told ${told}: ${words}`);
    return acted > 0;
  }
}
