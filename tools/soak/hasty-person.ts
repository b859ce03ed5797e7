import type { Locator, Page } from '@playwright/test';
import { OperatorControl } from '../../e2e/support/operator-control.ts';
import { tapTwice } from '../../e2e/support/tap-twice.ts';

interface Story {
  action: string;
  trouble: string;
  reported: string;
}

/**
 * Simulates an impatient person with a bad connection, who taps every button twice. Compares what the app tells him
 * with the server's records.
 */
export abstract class HastyPerson {
  readonly stories: Story[] = [];
  readonly complaints: string[] = [];
  protected readonly page: Page;
  protected readonly control: OperatorControl;
  protected readonly random: () => number;
  protected trouble = '';

  constructor(page: Page, url: string, random: () => number) {
    this.page = page;
    this.control = new OperatorControl(url);
    this.random = random;
    // Simulating many people at once makes the machine slow, so pages get more time to respond.
    page.setDefaultTimeout(60_000);
    page.on('pageerror', (error) => this.complain(`the page failed: ${error.message}`));
  }

  abstract start(): Promise<void>;
  /** Performs one action, from the first tap to the app's last message about it. */
  protected abstract act(): Promise<void>;
  /** Opens the app again after an error, ready for the next action. */
  protected abstract restart(): Promise<void>;
  /** Called after the last action, for checks that are only possible at the end. */
  end(): Promise<void> {
    return Promise.resolve();
  }

  async next(): Promise<void> {
    try {
      await this.act();
    } catch (error) {
      this.complain(`stuck: ${String(error).split('\n').slice(0, 6).join(' ')}`);
      await this.page.screenshot({ path: `test-results/soak-${Date.now()}.png` });
      await this.control.reset();
      await this.restart();
    }
  }

  protected tap = (button: Locator): Promise<void> => tapTwice(button, 60 + Math.floor(this.random() * 460));

  protected complain(what: string): void {
    const complaint = `action ${this.stories.length}, answer "${this.trouble}": ${what}`;
    this.complaints.push(complaint);
    console.log(complaint);
  }
}
