import { AccountActions, type Story, type AccountAction } from './support/account-actions.ts';
import { logInByRequest } from './support/log-in.ts';
import { test as terminalTest } from './support/terminal.ts';
import { expect, test } from './support/test.ts';

/** Two ways to lose a response after the server has acted. With "closed", the browser repeats the request by itself. */
const faults = { closed: { drop: true, processed: true }, cut: { cut: true, processed: true } };

type Row = [name: string, make: (actions: AccountActions) => Promise<AccountAction>, expected?: Partial<Story>];
const DONE = { reported: 'yes', acted: 1 } as const;

const rowsOf = (isSentTwice: boolean, isKnown: boolean): Record<string, Row[]> => {
  const twice = isSentTwice ? ({ reported: 'yes, twice', acted: 2 } as const) : DONE;
  const reported = isKnown ? 'yes' : 'unknown';
  /**
   * Without idempotency keys, a request that the browser repeats is processed twice. The app may then report a failure
   * although the first request has succeeded, so these tests are skipped.
   */
  const ifSentOnce = (rows: Row[]) => (isSentTwice ? [] : rows);
  return {
    gracz: [
      ['a document', (actions) => actions.document(), { reported: 'yes', acted: twice.acted }],
      ['a withdrawal', (actions) => actions.withdrawal(20), twice],
      ['a withdrawal that the balance covers once', (actions) => actions.withdrawal(400)],
      ...ifSentOnce([
        ['a password', (actions) => actions.newPassword(), { reported, acted: 1 }],
        ['a password with a PIN', (actions) => actions.newPasswordAndPin(), { reported, acted: 1 }],
        ['a forced password', (actions) => actions.forcedPassword()],
        ['a telephone with +48', (actions) => actions.telephone()],
        ['a deleted message', (actions) => actions.deleteMessage()],
        ['a short break', (actions) => actions.shortBreak()],
      ]),
    ],
    premia: [
      ['a promo code', (actions) => actions.promoCode()],
      ['a used promo code', (actions) => actions.promoCode(), { reported: isKnown ? 'no' : 'unknown', acted: 0 }],
      ...ifSentOnce([
        ['a bonus up', (actions) => actions.moveBonus('W GÓRĘ'), { reported, acted: 1 }],
        ['a bonus down', (actions) => actions.moveBonus('W DÓŁ'), { reported, acted: 1 }],
        ['a rejected bonus', (actions) => actions.rejectBonus()],
        ['a cancelled bonus', (actions) => actions.cancelBonus()],
        ['a self-exclusion', (actions) => actions.selfExclusion()],
      ]),
    ],
  };
};

for (const idempotencyKeys of [true, false])
  for (const [how, fault] of Object.entries(faults)) {
    const setting = `${how}, ${idempotencyKeys ? 'with' : 'without'} idempotency keys`;
    const rows = rowsOf(!idempotencyKeys && how === 'closed', idempotencyKeys || how === 'closed');

    for (const [login, wanted] of Object.entries(rows))
      test(`${login} sees what the server has really done (${setting})`, async ({ page, control }) => {
        test.slow();
        await control.setSwitches({ idempotencyKeys });
        await logInByRequest(page, login);
        const actions = new AccountActions(page, control);
        actions.password = 'Gracz+2027';
        for (const [name, make, expected = DONE] of wanted) {
          const story = await actions.send(await make(actions), fault);
          expect.soft(story, `${name}: ${story.words}`).toMatchObject(expected);
        }
      });
  }

for (const [how, fault] of Object.entries(faults))
  terminalTest(
    `mapping a device prints one receipt although the answer is lost (${how})`,
    async ({ page, control, terminal }) => {
      await page.goto('/pl/ustawienia-mapowania');
      await expect(page.getByText('Autoryzowany', { exact: true })).toBeVisible();
      await page.getByLabel('id urządzenia mobilnego').fill('default_terminal');
      const dialog = page.getByRole('dialog');
      const map = async (words: string) => {
        await page.getByRole('button', { name: 'mapuj nowe urządzenie' }).click();
        await expect(dialog).toContainText(words);
        await dialog.getByRole('button', { name: 'Zamknij' }).last().click();
      };
      await control.failNext('terminal/map/', fault);
      await map('terminal mapowany');
      await terminal.tray.has(1);
    },
  );
