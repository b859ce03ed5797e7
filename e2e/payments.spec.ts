import type { Page } from '@playwright/test';
import { logInByRequest } from './support/log-in.ts';
import { tapAfterChange } from './support/tap-twice.ts';
import { expect, test } from './support/test.ts';

const confirm = (page: Page) => page.getByRole('button', { name: 'Potwierdź' }).click();
const alertBar = (page: Page) => page.locator('.qv-alertbar');

async function openMethod(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name, exact: true }).click();
  await expect(page.getByRole('button', { name: 'Potwierdź' })).toBeVisible();
}

async function money({ request }: Page): Promise<{ balance: number; transactions: number; withdrawals: number }> {
  const read = async (path: string) => (await (await request.get(path)).json()) as { balance: number; count: number };
  return {
    balance: (await read('/wallet-api/api/user/get-balance/')).balance,
    transactions: (await read('/payment-api/rest/usertransactions/')).count,
    withdrawals: (await read('/payment-api/rest/userwithdrawals/')).count,
  };
}

test.beforeEach(({ page }) => logInByRequest(page));

for (const { button, title, balance } of [
  { button: 'Zapłać', title: 'jest już na Twoim koncie', balance: '550.00' },
  { button: 'Odrzuć płatność', title: 'nie powiodła się', balance: '500.00' },
  { button: 'Przerwij i wróć', title: 'została przerwana', balance: '500.00' },
])
  test(`a deposit on the bank's page: ${button}`, async ({ open, context }) => {
    const page = await open('/pl/platnosci');
    await openMethod(page, 'Wpłata PRZELEWY24');
    await page.getByLabel('Kwota').fill('13');
    await confirm(page);
    await expect(alertBar(page)).toHaveText('Tej kwoty nie możemy przyjąć.');

    await page.getByRole('button', { name: '50 PLN' }).click();
    const opened = context.waitForEvent('page');
    await page.getByRole('button', { name: 'Potwierdź' }).dblclick();
    await expect(page.getByText('Za 2 sekundy zostaniesz przekierowany')).toBeVisible();
    const bank = await opened;
    await expect(page.getByText('Strona płatności jest otwarta.')).toBeVisible();
    await expect(page.getByRole('button', { name: 'Potwierdź' })).toBeHidden();
    await bank.getByRole('button', { name: button }).click();
    const dialog = bank.getByRole('dialog', { name: 'Informacja: Wpłata' });
    await expect(dialog).toContainText(title);
    await expect(bank.getByText(`${balance} + 0.00 PLN`).first()).toBeVisible();
    await dialog.getByRole('button', { name: 'Zamknij' }).last().click();
    await expect(bank.locator('page-home')).toBeVisible();
    // The history also lists payments that failed.
    expect((await money(page)).transactions).toBe(25);
  });

test("a tap meant for a payment method that has just moved down doesn't choose a bonus", async ({ open, control }) => {
  const page = await open('/pl/platnosci');
  const blik = page.getByRole('button', { name: 'Wpłata BLIK' });
  await openMethod(page, 'Wpłata BLIK');
  await blik.click();
  await expect(page.getByRole('button', { name: 'Potwierdź' })).toBeHidden();
  const { x, y, width, height } = (await page.getByRole('button', { name: 'Wpłata PRZELEWY24' }).boundingBox())!;
  await control.failNext('check_extra_statements', { delay: 800 });
  const secondTap = tapAfterChange(blik, x + width / 2, y + height / 2);
  await blik.click();
  await secondTap;
  await page.waitForTimeout(300);
  await expect(page.getByRole('button', { name: 'BEZ Bonusu' })).toHaveAttribute('aria-pressed', 'true');
});

async function chooseSavedAccount(page: Page): Promise<void> {
  await openMethod(page, 'Wypłata BANK_TRANSFER');
  await page.getByRole('button', { name: /^Konto/ }).click();
  await page.getByRole('button', { name: /^PL61/ }).click();
}

test('BLIK waits for the confirmation on the phone, even through server errors; an expired code brings the form back', async ({
  open,
  control,
}) => {
  const page = await open('/pl/platnosci');
  await openMethod(page, 'Wpłata BLIK');
  await page.getByLabel('Kwota').fill('14');
  await confirm(page);
  await expect(alertBar(page)).toHaveText('Kod BLIK ma 6 cyfr.');
  await page.getByLabel('Kod BLIK').fill('123456');
  await confirm(page);
  await expect(page.getByText('Proszę potwierdź transakcję na telefonie.')).toBeVisible();
  await control.stepTime(11_000);
  await expect(alertBar(page)).toContainText('Kod BLIK wygasł.');

  await control.failNext('tpay/verify', { status: 502, body: '<html>' });
  await control.failNext('tpay/verify', { drop: true });
  await page.getByLabel('Kwota').fill('20,50');
  await confirm(page);
  await expect(page.getByText('Proszę potwierdź transakcję na telefonie.')).toBeVisible();
  await control.stepTime(11_000);
  await expect(page.getByText('Transakcja zakończona sukcesem.')).toBeVisible();
  await expect(page.getByText('520.50 + 0.00 PLN').first()).toBeVisible();
  await page.getByRole('button', { name: 'Powrót do strony wpłat' }).click();
  await expect(page.getByLabel('Kwota')).toHaveValue('20,50');
});

test('a deposit through the cash provider is booked when confirmed, and not when the player leaves its page', async ({
  open,
}) => {
  const page = await open('/pl/platnosci');
  const provider = page.frameLocator('iframe[title=Cashvio]');
  await openMethod(page, 'Wpłata CASHVIO');
  for (const [button, balance] of [
    ['Opuść Cashvio', '500.00'],
    ['Zatwierdź', '520.00'],
  ] as const) {
    await page.getByRole('button', { name: '20 PLN' }).click();
    await confirm(page);
    await expect(provider.getByRole('button', { name: button })).toBeVisible();
    await page.getByRole('dialog', { name: 'Cashvio' }).getByRole('button', { name: 'Zamknij' }).click();
    await page.getByRole('button', { name: 'Wróć do Cashvio' }).click();
    // Playwright doesn't notice when the tap shield covers buttons in an iframe. So the test waits until the shield is
    // gone.
    await expect(page.locator('.qv-tap-shield')).toHaveCount(0);
    await provider.getByRole('button', { name: 'Inne zdarzenie' }).click();
    await provider.getByRole('button', { name: button }).click();
    await expect(page.getByText(`${balance} + 0.00 PLN`).first()).toBeVisible();
    if (balance === '520.00') await expect(page.getByText('Transakcja zakończona sukcesem.')).toBeVisible();
    else await expect(page.getByLabel('Kwota')).toHaveValue('');
  }
});

test('a refused withdrawal shows what is wrong with each field, and an accepted one is paid once over a broken connection', async ({
  open,
  control,
}) => {
  const page = await open('/pl/platnosci/wypłata');
  await chooseSavedAccount(page);
  await expect(page.getByLabel('Numer konta')).toBeHidden();
  await control.failNext('api/withdraw/31', {
    method: 'POST',
    status: 400,
    body: { errors: { iban: ['Konto zamknięte.'] } },
  });
  await confirm(page);
  await expect(page.getByText('Konto zamknięte.'), 'said of a field that is hidden').toBeVisible();
  await page.getByRole('button', { name: /^Konto/ }).click();
  await page.getByRole('button', { name: 'Dodaj nowe konto' }).click();
  await confirm(page);
  await expect(page.getByText('Numer konta ma 26 cyfr.')).toBeVisible();

  await page.getByLabel('Numer konta').fill('61109010140000071219812874');
  await page.getByRole('checkbox').check();
  await page.getByLabel('Kwota').fill('600');
  await confirm(page);
  await expect(page.getByText('Możesz wypłacić najwyżej 500,00 PLN.')).toBeVisible();
  await page.getByLabel('Kwota').fill('100.50');
  // The server closes the connection without a response, so the browser repeats the request by itself.
  await control.failNext('api/withdraw/31', { method: 'POST', processed: true, drop: true });
  await page.getByRole('button', { name: 'Potwierdź' }).dblclick();
  await expect(page.getByText('Wypłata została przyjęta do realizacji.')).toBeVisible();
  await expect(page.getByRole('row', { name: '100.50 PLN' })).toBeVisible();
  await expect(page.getByText('399.50 + 0.00 PLN').first()).toBeVisible();
  expect((await money(page)).withdrawals).toBe(1);
});

test('a payment whose answer is lost is sent again, and nothing is paid twice', async ({ open, control }) => {
  const page = await open('/pl/platnosci');
  await openMethod(page, 'Wpłata PRZELEWY24');
  await page.getByLabel('Kwota').fill('50');
  await control.failNext('api/payment/12', { method: 'POST', processed: true, cut: true });
  await confirm(page);
  await expect(page.getByText('Za 2 sekundy zostaniesz przekierowany')).toBeVisible();

  await open('/pl/platnosci/wypłata');
  await chooseSavedAccount(page);
  await page.getByLabel('Kwota').fill('50');
  await control.failNext('api/withdraw/31', { method: 'POST', processed: true, status: 502, body: '<html>' });
  await confirm(page);
  await expect(page.getByRole('row', { name: '50.00 PLN' })).toHaveCount(1);
  expect(await money(page)).toEqual({ balance: 450, transactions: 25, withdrawals: 1 });
});

test('a player who has found his unconfirmed withdrawal in the list can withdraw the same amount again', async ({
  open,
  control,
  page,
}) => {
  const withdraw = async () => {
    await chooseSavedAccount(page);
    await page.getByLabel('Kwota').fill('50');
    await confirm(page);
  };
  await open('/pl/platnosci/wypłata');
  await control.failNext('api/withdraw/31', { method: 'POST', processed: true, status: 502, times: 1_000 });
  await withdraw();
  await page.locator('unknown-payment').waitFor({ timeout: 60_000 });
  await control.reset();
  await page.locator('unknown-payment').getByRole('link').click();
  const rows = page.getByRole('row', { name: '50.00 PLN' });
  await expect(rows).toHaveCount(1);
  await page.goBack();
  await withdraw();
  await expect(rows).toHaveCount(2);
});

test("a withdrawal that is accepted late doesn't take the player away from the page he has opened since", async ({
  open,
  control,
}) => {
  const page = await open('/pl/platnosci/wypłata');
  await chooseSavedAccount(page);
  await page.getByLabel('Kwota').fill('50');
  await control.failNext('api/withdraw/31', { method: 'POST', processed: true, delay: 2000 });
  await confirm(page);
  await page.locator('mobile-menu-bottom').getByText('Na żywo').click();
  await expect(page.getByText('450.00 + 0.00 PLN').first()).toBeVisible();
  await expect(page).toHaveURL(/zaklady-na-zywo/);
});

test('a deposit with an empty answer is not reported as accepted', async ({ open, control }) => {
  const page = await open('/pl/platnosci');
  await openMethod(page, 'Wpłata PRZELEWY24');
  await control.failNext('api/payment/12', { method: 'POST', status: 200, body: {} });
  await confirm(page);
  await expect(page.getByText('Nie wiemy, czy operacja doszła do skutku.')).toBeVisible();
});

test('a payment that is refused after its form was closed still shows the reason', async ({ open, control }) => {
  const page = await open('/pl/platnosci');
  const method = page.getByRole('button', { name: 'Wpłata BLIK' });
  await method.click();
  await page.getByRole('button', { name: '50 PLN' }).click();
  await control.failNext('api/payment/11', { method: 'POST', processed: true, delay: 3000 });
  await confirm(page);
  await method.click();
  await expect(method).toHaveAttribute('aria-expanded', 'false');
  await expect(page.getByText('Kod BLIK ma 6 cyfr.')).toBeVisible();
});

test('a promotion code with an unknown result is cleared when the session ends', async ({ open, context, control }) => {
  await control.setSwitches({ idempotencyKeys: false });
  const page = await open('/pl/platnosci/kod promocyjny');
  const code = page.getByLabel('Wprowadź swój kod promocyjny');
  await code.fill('BONUS10');
  await control.failNext('promocodes/use', { status: 502, body: '<html>' });
  await page.getByRole('button', { name: 'ODBIERZ' }).click();
  await expect(page.getByRole('dialog', { name: 'Błąd' })).toContainText('Nie wiemy, czy');
  await expect(code).toHaveValue('BONUS10');
  await context.clearCookies();
  await expect(page.getByRole('dialog', { name: 'Login' })).toBeVisible();
  await expect(code).toHaveValue('');
});

test('the player signs a due statement before the deposit form opens, and adds a missing bank account before he pays', async ({
  open,
  page,
}) => {
  await logInByRequest(page, 'premia');
  await open('/pl/platnosci');
  const method = page.getByRole('button', { name: 'Wpłata BANK_TRANSFER' });
  const statement = page.getByRole('dialog', { name: 'Ochrona funduszy' });
  await method.click();
  await statement.getByRole('button', { name: 'Zamknij' }).click();
  await expect(page.getByLabel('Kwota')).toBeHidden();
  await method.click();
  await expect(statement.getByLabel('Limit Wpłat')).toHaveValue('10000');
  await statement.getByRole('button', { name: 'Zapisz' }).click();
  await expect(statement.getByText('Wymagane')).toBeVisible();
  await statement.getByRole('checkbox').check();
  await statement.getByRole('button', { name: 'Zapisz' }).click();

  await page.getByRole('button', { name: '50 PLN' }).click();
  await page.getByRole('button', { name: /^Bank/ }).click();
  await page.getByRole('button', { name: 'Bank Brzozowy' }).click();
  await page.getByRole('checkbox', { name: 'Akceptuję' }).check();
  await confirm(page);
  const account = page.getByRole('dialog', { name: 'Dodaj nowe konto bankowe.' });
  await account.getByRole('combobox').click();
  await page.getByRole('option', { name: 'Polska' }).click();
  await expect(account.getByLabel('Kod SWIFT')).toBeHidden();
  await account.getByLabel('Numer konta').fill('61109010140000071219812874');
  await account.getByRole('button', { name: 'Add bank account' }).click();
  await expect(account.getByText('Wymagane')).toBeVisible();
  await account.getByRole('checkbox').check();
  await account.getByRole('button', { name: 'Add bank account' }).click();
  await expect(account).toBeHidden();
  await expect(page.getByText('Aby dokonać wpłaty, wybierz jeszcze „Potwierdź”.')).toBeVisible();
  await confirm(page);
  await expect(page.getByText('Za 2 sekundy zostaniesz przekierowany')).toBeVisible();
});

test('one tap moves or rejects one bonus of the queue, and the pager follows the number of rows', async ({
  open,
  page,
  control,
}) => {
  await logInByRequest(page, 'premia');
  await open('/pl/moje-bonusy/dostępny');
  const amounts = page.locator('tbody td:nth-child(4)');
  // The first tap cancels a bonus, and the next bonus moves up to its place. A second tap in the same place must not
  // cancel that one, too.
  await control.failNext('cancel-user-bonus-queue-item', { delay: 800 });
  const cancel = page.getByRole('button', { name: 'ODRZUĆ' }).first();
  const { x, y } = (await cancel.boundingBox())!;
  const secondTap = tapAfterChange(page.locator('tbody'), x + 9, y + 9);
  await cancel.click({ position: { x: 9, y: 9 } });
  await secondTap;
  await page.waitForTimeout(300);
  await expect(amounts.first()).toHaveText('15 PLN');
  await page.getByRole('button', { name: '2', exact: true }).click();
  await expect(amounts).toHaveText(['65 PLN']);
  await page.getByRole('button', { name: 'W GÓRĘ' }).click();
  await expect(amounts).toHaveText(['60 PLN']);
  // The buttons of a new row ignore taps for a moment.
  await page.waitForTimeout(700);
  await page.getByRole('button', { name: 'ODRZUĆ' }).click();
  await expect(amounts).toHaveCount(10);
  await expect(amounts.last()).toHaveText('65 PLN');
});

test('the cash provider logs a player in, or the app says why not', async ({ open, page, context }) => {
  await context.clearCookies();
  await open();
  const provider = page.frameLocator('iframe[title=Cashvio]');
  for (const answer of ['inactive', 'aborted', 'logged']) {
    await page.getByRole('button', { name: /^login$/i }).click();
    await page.getByRole('button', { name: 'Cashvio' }).click();
    await provider.getByLabel('Odpowiedź').selectOption(answer);
    // Playwright doesn't notice when the tap shield covers buttons in an iframe. So the test waits until the shield is
    // gone.
    await expect(page.locator('.qv-tap-shield')).toHaveCount(0);
    await provider.getByRole('button', { name: 'Zatwierdź' }).click();
    if (answer === 'inactive') {
      const error = page.getByRole('dialog', { name: 'Błąd: Cashvio' });
      await expect(error).toContainText('Twoje konto jest nieaktywne.');
      await error.getByRole('button', { name: 'Zamknij' }).last().click();
    }
    await expect(page.getByRole('dialog')).toBeHidden();
    if (answer !== 'logged') await expect(page.getByRole('button', { name: /^login$/i })).toBeVisible();
  }
  await expect(page.getByText('500.00 + 0.00 PLN').first()).toBeVisible();
});
