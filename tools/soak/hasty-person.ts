import type { Locator, Page } from '@playwright/test';
import { OperatorControl } from '../../e2e/support/operator-control.ts';
import { tapTwice } from '../../e2e/support/tap-twice.ts';

interface Story {
  wish: string;
  trouble: string;
  told: string;
}

/** Somebody who taps every key twice on a bad connection, and compares what he is told with the operator's record. */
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
    // Nobody hurries a machine that is busy with all of them.
    page.setDefaultTimeout(60_000);
    page.on('pageerror', (error) => this.complain(`the page failed: ${error.message}`));
  }

  abstract start(): Promise<void>;
  /** One wish, from the tap to the last word. */
  protected abstract wish(): Promise<void>;
  /** Forgets what went wrong. */
  protected abstract startAnew(): Promise<void>;
  /** When all is over, and the operator well again. */
  end(): Promise<void> {
    return Promise.resolve();
  }

  async next(): Promise<void> {
    try {
      await this.wish();
    } catch (error) {
      this.complain(`stuck: ${String(error).split('\n').slice(0, 6).join(' ')}`);
      await this.page.screenshot({ path: `test-results/soak-${Date.now()}.png` });
      await this.control.reset();
      await this.startAnew();
    }
  }

  protected tap = (key: Locator): Promise<void> => tapTwice(key, 60 + Math.floor(this.random() * 460));

  protected complain(what: string): void {
    const complaint = `wish ${this.stories.length}, answer "${this.trouble}": ${what}`;
    this.complaints.push(complaint);
    console.log(complaint);
  }
}
