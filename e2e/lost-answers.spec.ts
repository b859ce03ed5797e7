import { AccountWishes, type Story, type Wish } from './support/account-wishes.ts';
import { logInByRequest } from './support/log-in.ts';
import { test as terminalTest } from './support/terminal.ts';
import { expect, test } from './support/test.ts';

/** Two ways to lose an answer. After "closed" the browser sends the request again by itself. */
const faults = { closed: { drop: true, acted: true }, cut: { cut: true, acted: true } };

type Row = [name: string, make: (wishes: AccountWishes) => Promise<Wish>, expected?: Partial<Story>];
const DONE = { told: 'yes', acted: 1 } as const;

const rowsOf = (isSentTwice: boolean, isKnown: boolean): Record<string, Row[]> => {
  const twice = isSentTwice ? ({ told: 'yes, twice', acted: 2 } as const) : DONE;
  const told = isKnown ? 'yes' : 'unknown';
  /** Changes that move no money: the app believes a "no" to them, also to a browser's second request. */
  const changes = (rows: Row[]) => (isSentTwice ? [] : rows);
  return {
    gracz: [
      ['a document', (wishes) => wishes.document(), { told: 'yes', acted: twice.acted }],
      ['a withdrawal', (wishes) => wishes.withdrawal(20), twice],
      ['a withdrawal that the balance covers once', (wishes) => wishes.withdrawal(400)],
      ...changes([
        ['a password', (wishes) => wishes.newPassword(), { told, acted: 1 }],
        ['a password with a PIN', (wishes) => wishes.newPasswordAndPin(), { told, acted: 1 }],
        ['a forced password', (wishes) => wishes.forcedPassword()],
        ['a telephone with +48', (wishes) => wishes.telephone()],
        ['a deleted message', (wishes) => wishes.deleteMessage()],
        ['a short break', (wishes) => wishes.shortBreak()],
      ]),
    ],
    premia: [
      ['a voucher', (wishes) => wishes.voucher()],
      ['a used voucher', (wishes) => wishes.voucher(), { told: isKnown ? 'no' : 'unknown', acted: 0 }],
      ...changes([
        ['a bonus up', (wishes) => wishes.moveBonus('W GÓRĘ'), { told, acted: 1 }],
        ['a bonus down', (wishes) => wishes.moveBonus('W DÓŁ'), { told, acted: 1 }],
        ['a rejected bonus', (wishes) => wishes.rejectBonus()],
        ['a cancelled bonus', (wishes) => wishes.cancelBonus()],
        ['a self-exclusion', (wishes) => wishes.selfExclusion()],
      ]),
    ],
  };
};

for (const idempotencyKeys of [true, false])
  for (const [how, fault] of Object.entries(faults)) {
    const setting = `${how}, ${idempotencyKeys ? 'with' : 'without'} keys`;
    const rows = rowsOf(!idempotencyKeys && how === 'closed', idempotencyKeys || how === 'closed');

    for (const [login, wanted] of Object.entries(rows))
      test(`${login} is told what was done (${setting})`, async ({ page, control }) => {
        test.slow();
        await control.setSwitches({ idempotencyKeys });
        await logInByRequest(page, login);
        const wishes = new AccountWishes(page, control);
        wishes.password = 'Gracz+2027';
        for (const [name, make, expected = DONE] of wanted) {
          const story = await wishes.send(await make(wishes), fault);
          expect.soft(story, `${name}: ${story.words}`).toMatchObject(expected);
        }
      });
  }

for (const [how, fault] of Object.entries(faults))
  terminalTest(`a mapped device gets its receipt, once (${how})`, async ({ page, control, terminal }) => {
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
  });
