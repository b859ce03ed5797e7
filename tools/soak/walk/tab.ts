import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from '@playwright/test';
import type { Dialog, Press, Sight } from './hands.ts';
import type { Newcomer, Person } from './people.ts';

/** How long a person waits for a button or dialog before he gives up, in ms. */
const TIMEOUT = 2_500;
const BLANK: Sight = { isCovered: true, isLoggedIn: false, dialogs: [], text: '', isBusy: false, isClosable: false };

/** Thrown when the button or dialog that a person wants isn't on the screen. */
export class StepSkipped extends Error {}

export class Tab {
  readonly name: string;
  readonly page: Page;
  /** The person who is using the dialog in this tab, for example to log in. */
  user?: Person;
  /** The last person who has filled in this tab's registration form. */
  registrant?: Newcomer;
  readonly #onSight: (sight: Sight, since: number) => void;

  constructor(name: string, page: Page, onSight: (sight: Sight, since: number) => void) {
    this.name = name;
    this.page = page;
    this.#onSight = onSight;
  }

  async look(): Promise<Sight> {
    const since = Date.now();
    // While another page is loading, nothing can be read. This counts as an empty screen.
    const sight = await this.page.evaluate(() => hands.look()).catch(() => BLANK);
    this.#onSight(sight, since);
    return sight;
  }

  has(selector: string): Promise<boolean> {
    return this.page.evaluate((selector) => !!document.querySelector(selector), selector).catch(() => false);
  }

  waitFor(what: string, isThere: (sight: Sight) => boolean, timeout = TIMEOUT): Promise<Sight> {
    return this.#until(what, timeout, async () => {
      const sight = await this.look();
      return isThere(sight) ? sight : undefined;
    });
  }

  shows(...dialogs: Dialog[]): Promise<Sight> {
    return this.waitFor(dialogs.join(' or '), ({ dialog }) => dialogs.includes(dialog!));
  }

  /** Presses a button, and returns what was on the screen at that moment. */
  press(dialog: Dialog | undefined, label: string, more: Partial<Press> = {}): Promise<Sight> {
    const press = { dialog, label, among: 'button', ...more };
    return this.#until(`the button ${label || press.among}`, TIMEOUT, () =>
      this.page.evaluate((press) => hands.press(press), press).catch(() => undefined),
    );
  }

  submit(dialog: Dialog, fields: Record<string, string>): Promise<Sight> {
    return this.press(dialog, '', { among: 'form button:not([type=button])', fields });
  }

  async #until(what: string, timeout: number, attempt: () => Promise<Sight | undefined>): Promise<Sight> {
    for (const end = Date.now() + timeout; ; await sleep(60)) {
      const isLast = Date.now() > end;
      const sight = await attempt();
      if (sight) return sight;
      if (isLast) throw new StepSkipped(what);
    }
  }
}
