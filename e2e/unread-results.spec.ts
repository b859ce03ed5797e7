import type { Locator, Page } from '@playwright/test';
import { setOption } from './support/app-objects.ts';
import { BetslipPanel, LEAGUE } from './support/betslip.ts';
import { logInByRequest } from './support/log-in.ts';
import { ReceiptTray } from './support/receipt-tray.ts';
import { test as atTerminal } from './support/terminal.ts';
import { expect, test } from './support/test.ts';

const PLACING = '_api/v1/betslip/';
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

for (const edition of ['browser', 'web'] as const)
  test.describe(edition, () => {
    test.use({ edition });

    test('the back button is ignored in the moment a result appears, in a dialog or on the page', async ({
      control,
      open,
      page,
    }) => {
      const goBackWhenShown = (words: string) =>
        page.waitForFunction(
          ({ words, isPhone }) => {
            if (!document.body.innerText.includes(words)) return false;
            if (isPhone) document.dispatchEvent(new Event('backbutton'));
            // The app needs a moment to add a history entry for the dialog about the placed bet. Without this entry,
            // `history.back()` would miss the dialog.
            else setTimeout(() => history.back(), 50);
            return true;
          },
          { words, isPhone: edition === 'browser' },
        );
      const staysAndThenGoes = async (button: Locator, words: string) => {
        await Promise.all([goBackWhenShown(words), button.click()]);
        await page.waitForTimeout(1_500);
        await expect(page.getByText(words)).toBeVisible();
        await goBackWhenShown(words);
        await expect(page.getByText(words)).toBeHidden();
      };
      await control.holdTime();
      await logInByRequest(page);
      await open(LEAGUE);
      const slip = new BetslipPanel(page);
      await slip.fill(0);
      await slip.stake(slip.field('Stawka całkowita'), '10');
      await control.failNext(PLACING, { method: 'POST', delay: 1_000 });
      await staysAndThenGoes(slip.placeButton, 'Twój zakład został postawiony');

      await button(page, 'menu').click();
      await page
        .locator('.qv-drawer')
        .getByRole('link', { name: /płatności/i })
        .click();
      await button(page, 'Wpłata TPAY').click();
      await page.getByLabel('Kwota').fill('30');
      await control.failNext('api/payment/', { method: 'POST', delay: 1_000 });
      await staysAndThenGoes(button(page, 'Potwierdź'), 'Aplikacja');
      await expect(page.locator('match-item').first()).toBeVisible();
    });
  });

test("when the player has left a deposit's page, a notice leads him to its next step", async ({
  control,
  open,
  page,
}) => {
  await logInByRequest(page);
  await open('/pl/platnosci');
  const payAndLeave = async (method: string) => {
    await button(page, `Wpłata ${method}`).click();
    await page.getByRole('textbox', { name: 'Kwota' }).fill('30');
    await control.failNext('api/payment/', { method: 'POST', delay: 2_000 });
    await button(page, 'Potwierdź').click();
    await page.locator('mobile-menu-bottom').getByRole('link', { name: 'na żywo' }).click();
    await button(page, 'Dokończ').click();
  };
  await payAndLeave('CASHVIO');
  await expect(page.frameLocator('iframe[title=Cashvio]').getByRole('button', { name: 'Zatwierdź' })).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'Zamknij' }).click();
  await expect(page.getByText('Twoja wpłata czeka na potwierdzenie w Cashvio.')).toBeVisible();

  // Gives the player time to read the notice. If he left sooner, the app would show it again.
  await page.waitForTimeout(2_500);
  await payAndLeave('TPAY');
  await expect(page.getByRole('button', { name: /Aplikacja/ })).toBeVisible();
  // Waits until the other payment method's form has closed. Until then, there are two "Kwota" fields.
  await expect(page.getByLabel('Kwota')).toHaveCount(1);
  await expect(page.getByLabel('Kwota')).toHaveValue('30');
});

test('where the bonus is chosen first, the notice about an unfinished deposit restores bonus and amount', async ({
  control,
  open,
  page,
}) => {
  await logInByRequest(page);
  await open();
  await setOption(page, 'customEnvironment', { depositBonusFirst: true });
  const goTo = (name: string) => page.locator('mobile-menu-bottom').getByRole('link', { name }).click();
  const bonus = button(page, '10 darmowych gier');
  await goTo('płatności');
  await bonus.click();
  await page.getByLabel('Kwota:').fill('30');
  await button(page, 'Wpłata TPAY').click();
  await control.failNext('api/payment/', { method: 'POST', delay: 2_000 });
  await button(page, 'Potwierdź').click();
  await goTo('na żywo');
  await button(page, 'Dokończ').click();
  await expect(bonus).toHaveAttribute('aria-pressed', 'true');
  await expect(page.getByLabel('Kwota:')).toHaveValue('30');
  await page.getByRole('button', { name: /Aplikacja/ }).click();
  await page.getByRole('dialog').getByRole('button').last().click();
  const [sent] = await Promise.all([page.waitForRequest(/api\/payment\/\d/), button(page, 'Potwierdź').click()]);
  expect(sent.postDataJSON()).toMatchObject({ amount: '30', freespin_code: '503' });
});

test("a cashier's sale that a reload has interrupted prints its own ticket, not the last customer's", async ({
  control,
  open,
  page,
}) => {
  const [slip, tray, dialog] = [new BetslipPanel(page), new ReceiptTray(page), page.getByRole('dialog')];
  const sell = async () => {
    await slip.placeButton.click();
    await button(page, 'otrzymano').click();
  };
  const sellAndReload = async (processed: boolean) => {
    await control.failNext(PLACING, { method: 'POST', hang: true, processed });
    await Promise.all([page.waitForRequest((request) => request.url().endsWith(PLACING)), sell()]);
    await open(`${LEAGUE}?fakeApi=1`);
  };
  await control.holdTime();
  await logInByRequest(page, 'kasjer');
  await open(`${LEAGUE}?fakeApi=1`);
  await slip.fill(0);
  await slip.stake(slip.field('Stawka całkowita'), '10');
  await sell();
  await tray.has(1);
  const first = await tray.code();
  await button(page, 'zachowaj selekcje').click();

  await sellAndReload(false);
  await expect(dialog).toContainText('nie ma wśród sprzedanych');
  await dialog.getByRole('button', { name: 'zamknij' }).click();
  await slip.toggle();

  await sellAndReload(true);
  await dialog.getByRole('button', { name: 'To ta sprzedaż' }).click();
  await tray.has(1);
  expect(await tray.code()).not.toBe(first);
  await expect(dialog).toContainText('Twój zakład został postawiony');
});

atTerminal(
  "a terminal's bet whose answer was lost is printed and leaves the betslip",
  async ({ control, page, terminal }) => {
    await page.addInitScript(() => Object.assign(globalThis, { quorvaInstallation: { idempotencyKeys: false } }));
    await control.holdTime();
    await terminal.open();
    const slip = new BetslipPanel(page);
    await page.locator('rate-button button:enabled').first().click();
    await slip.stake(slip.panel.locator('.qv-stake').first(), '30');
    await control.failNext(PLACING, { method: 'POST', processed: true, cut: true });
    await slip.placeButton.click();
    await expect(page.getByRole('dialog')).toContainText('wyjdzie z niej za chwilę');
    // The ticket must be printed at once, not only when the terminal next polls for unprinted tickets.
    await expect(page.locator('receipt-tray img')).toHaveCount(1, { timeout: 10_000 });
    await page.getByRole('dialog').getByRole('button', { name: 'zamknij' }).click();
    await expect(slip.rows).toHaveCount(0);
    await terminal.hasCredit('170.00');
  },
);
