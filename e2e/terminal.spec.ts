import type { Match } from '../src/records/match.model.ts';
import { setOption } from './support/app-objects.ts';
import { BetslipPanel } from './support/betslip.ts';
import { logInByRequest } from './support/log-in.ts';
import { coverCamera, pointCameraAtTray } from './support/receipt-tray.ts';
import { sendFirstStep, sendSecondStep, ZOFIA } from './support/registration.ts';
import { PRESS, test } from './support/terminal.ts';
import { expect } from './support/test.ts';

const SPORTSBOOK = '/sportsbook/_api/v1/';
const REPORT = 'cash/acceptor-transactions/';
const PAYOUT = 'cash/cashvio-cashout/';

test('a customer pays in notes, bets, and takes the rest as a voucher, whatever breaks', async ({
  control,
  page,
  terminal,
}) => {
  const dialog = page.getByRole('dialog');
  const slip = new BetslipPanel(page);
  await control.holdTime();
  await terminal.open();
  await terminal.hasCredit('200.00');

  await test.step('notes count once, also when the answer is lost and the page is loaded again', async () => {
    await control.failNext(REPORT, { status: 502, processed: true });
    await terminal.insert(50, 20);
    await page.reload();
    await terminal.hasCredit('270.00');
  });

  await test.step('bets, with a note going in meanwhile', async () => {
    await page.locator('rate-button button:enabled').first().click();
    await slip.stake(slip.panel.locator('.qv-stake').first(), '30');
    await control.failNext('betslip/', { method: 'POST', delay: 1500 });
    await slip.placeButton.click();
    await terminal.insert(100);
    await dialog.getByRole('button', { name: 'zamknij' }).click();
    await terminal.hasCredit('340.00');
    await terminal.tray.has(1);
  });

  await test.step('gets one voucher, although the answer is lost, the page is reloaded and the printer is out of paper', async () => {
    await control.failNext(PAYOUT, { status: 502, processed: true, times: 1000 });
    await page.getByRole('button', { name: 'Wypłać' }).click();
    await dialog.getByRole('button', { name: 'potwierdź' }).click();
    await expect(page.getByText('Trwa wypłata')).toBeVisible();
    await terminal.hasCredit('0.00');
    await page.reload();
    await expect(page.getByText('Trwa wypłata')).toBeVisible();
    await terminal.tray.turn('Brak papieru');
    await control.reset();
    await expect(page.getByText('Voucher nie został wydrukowany')).toBeVisible();
    await terminal.tray.turn('Brak papieru');
    await dialog.getByRole('button', { name: 'Wydrukuj ponownie' }).click();
    await terminal.tray.has(1);
    await expect(dialog).toBeHidden();
    await terminal.takesNotes();
    await expect(page.getByRole('button', { name: 'Wypłać' })).toBeHidden();
  });
});

test('a host whose functions all return promises works, and what it refuses to print is kept', async ({
  control,
  page,
  terminal,
}) => {
  await control.holdTime();
  let hasPaper = false;
  const host = {
    TerminalSerialNumber: () => 'default_terminal',
    TerminalPrinterWidth: () => 576,
    TerminalGetMoneyDepositHardware: () => ({ deposit_supported: true }),
    TerminalPrint: () => {
      if (!hasPaper) throw 'Brak papieru';
    },
  };
  for (const [name, answer] of Object.entries(host)) await page.exposeFunction(name, answer);
  await terminal.open();
  const dialog = page.getByRole('dialog');
  const slip = new BetslipPanel(page);
  await page.locator('rate-button button:enabled').first().click();
  await slip.stake(slip.panel.locator('.qv-stake').first(), '30');
  await slip.placeButton.click();
  await dialog.getByRole('button', { name: 'zamknij' }).click();
  await expect(dialog).toContainText('Brak papieru');
  hasPaper = true;
  await dialog.getByRole('button', { name: 'potwierdź' }).click();
  await terminal.takesNotes();
  hasPaper = false;
  await page.getByRole('button', { name: 'Wypłać' }).click();
  await dialog.getByRole('button', { name: 'potwierdź' }).click();
  await expect(dialog).toContainText('Voucher nie został wydrukowany');
  hasPaper = true;
  await dialog.getByRole('button', { name: 'Wydrukuj ponownie' }).click();
  await expect(dialog).toBeHidden();
});

test('every kind of code opens what it stands for, typed or read by the camera', async ({
  control,
  page,
  terminal,
}) => {
  await pointCameraAtTray(page);
  await terminal.open();
  await control.holdTime();
  await setOption(page, 'couponMerchantConfirmation', { enabled: true, preBetLiveTime: 86_400_000 });
  const dialog = page.getByRole('dialog');
  const close = () => dialog.getByRole('button', { name: 'Zamknij' }).first().click();

  await terminal.scan('..');
  await expect(dialog.getByRole('alert')).toHaveText('Nieprawidłowy kod kuponu.');
  await close();

  await terminal.scan('pos:2ukm');
  await expect(dialog).toContainText('TO NIE JEST POTWIERDZENIE ZAKŁADU');
  await dialog.getByRole('button', { name: 'OK' }).click();

  for (const [prefix, address] of [
    ['', 'cashvio-payment'],
    ['login:', 'cashvio'],
  ]) {
    await terminal.scan(prefix + 'a'.repeat(24));
    await expect(page).toHaveURL(new RegExp(`modal:${address}\\b`));
    await expect(dialog.locator('iframe')).toBeVisible();
    // The page in the iframe must not navigate the terminal away from the app or open windows.
    await expect(dialog.locator('iframe')).toHaveAttribute('sandbox', 'allow-scripts allow-same-origin allow-forms');
    await close();
  }

  const list = (await (
    await page.request.get(`${SPORTSBOOK}offer/matches/?is_live=false&sports_groups_ids=1006`)
  ).json()) as Match[];
  const { id, rate } = list[0]!.primaryMarkets[0]!.selections[0]!;
  const payload = `?betslip=single+${id},12.5,${rate.decimal}`;
  const shared = await page.request.post(`${SPORTSBOOK}betslip/cache/`, { data: { payload } });
  // The page for games shows no betslip. So the scan must open a page that does.
  await page.getByRole('link', { name: 'Sporty wirtualne' }).first().click();
  await expect(page.locator('.qv-panel')).toBeHidden();
  await terminal.scan(`${((await shared.json()) as { id: string }).id.toLowerCase()} `);
  await expect(dialog).toBeHidden();
  const slip = new BetslipPanel(page);
  await expect(slip.rows).toHaveCount(1);

  // The camera points at the printed receipts, so it will read the ticket of this bet.
  await slip.placeButton.click();
  await dialog.getByRole('button', { name: 'zamknij' }).click();
  await terminal.tray.has(1);
  await page.getByRole('button', { name: 'menu' }).click();
  await page.getByRole('button', { name: 'Sprawdź zakład' }).click();
  await expect(dialog).toContainText('TO NIE JEST POTWIERDZENIE ZAKŁADU');
});

test('only a cashier can unlock a terminal that has reached its credit limit', async ({ page, terminal }) => {
  await pointCameraAtTray(page);
  await page.addInitScript(() => (globalThis.quorvaInstallation = { balanceLimit: 300 }));
  const dialog = page.getByRole('dialog');
  const printLogin = async (login: string, password: string) => {
    await terminal.open('/pl(modal:qr-login-generator)');
    await dialog.getByLabel('Login').fill(login);
    await dialog.getByLabel('Hasło').fill(password);
    await dialog.getByLabel('PIN').fill('0412');
    await dialog.getByRole('button', { name: 'Wygeneruj' }).click();
    await terminal.tray.has(1);
    return (await terminal.tray.code())!;
  };
  const player = await printLogin('gracz', 'Gracz+2027');
  const cashier = await printLogin('kasjer', 'Kasjer+2027');
  await coverCamera(page, true);
  await expect(dialog).toBeHidden();
  // Waits until the app has preloaded its code. The test then blocks all further scripts, as if a new release had
  // removed them.
  await page.evaluate(() => new Promise((resolve) => requestIdleCallback(resolve)));
  let scripts = 0;
  const newScripts = async () => {
    const before = scripts;
    scripts = await page.evaluate(
      () => performance.getEntriesByType('resource').filter(({ name }) => name.endsWith('.js')).length,
    );
    return scripts - before;
  };
  await expect.poll(newScripts, { intervals: [1000] }).toBe(0);
  await page.route(/\.js$/, (route) => route.fulfill({ status: 404 }));
  await terminal.insert(100);
  const full = dialog.getByText('Limit został przekroczony');
  await expect(full).toBeVisible();
  await terminal.type('Kod kuponu', 'abc');
  await dialog.getByRole('button', { name: 'Następny' }).click(PRESS);
  await expect(dialog.getByText('Nieprawidłowy kod.')).toBeVisible();
  await page.goBack();
  await expect(full).toBeVisible();

  const logIn = async (code: string) => {
    await terminal.tray.show(code);
    await coverCamera(page, false);
    await expect(dialog.getByPlaceholder('Provide pin')).toBeVisible();
    await coverCamera(page, true);
    await terminal.type('Provide pin', '0412');
    await dialog.getByRole('button', { name: 'Zaloguj się' }).click();
  };
  await logIn(player);
  await expect(dialog.getByText('Nieprawidłowy kod.')).toBeVisible();
  await logIn(cashier);
  await expect(page.getByText('panel sprzedawcy')).toBeVisible();
  await expect(dialog).toBeHidden();
});

test("a customer's credit waits for him while a player is logged in, and the terminal takes over again", async ({
  page,
  terminal,
}) => {
  await page.addInitScript(() => void Object.assign(globalThis, { hasShopSession: true }));
  await terminal.open();
  const logOut = page.getByRole('button', { name: 'Wyloguj' });
  await expect(logOut).toBeHidden();
  await terminal.insert(100);
  await terminal.hasCredit('300.00');
  await logInByRequest(page);
  await page.reload();
  await terminal.hasCredit('500.00');
  await expect(page.getByText('W terminalu: 300.00 PLN')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Wypłać' })).toBeHidden();
  await logOut.click();
  await terminal.hasCredit('300.00');
  await terminal.takesNotes();
  await expect(logOut).toBeHidden();
  await expect(page.getByRole('button', { name: 'Wypłać' })).toBeVisible();
});

test('before a won ticket is paid the screen names the account that gets the money, and afterwards says where the money is', async ({
  control,
  page,
  terminal,
}) => {
  await page.addInitScript(() => void Object.assign(globalThis, { hasShopSession: true }));
  await terminal.open();
  await logInByRequest(page);
  await page.reload();
  const ticket = await control.sellWonTicket();
  await terminal.scan(ticket);
  // Whoever knows a ticket's code gets its money, so no request may name the address of the ticket's page.
  const request = await page.waitForRequest(() => true);
  expect((await request.allHeaders())['referer']).toBe(new URL('/', page.url()).href);
  await expect(page.getByRole('button', { name: 'Wypłata na konto gracz' })).toBeVisible();
  await expect(page.getByText('To nie Twoje konto?')).toBeVisible();
  await page.getByRole('button', { name: 'Wyloguj' }).click();
  // The terminal now logs into its own account, which closes the dialog of the scanned ticket.
  await terminal.hasCredit('200.00');
  await expect(page.getByText(/\bgracz\b/)).toHaveCount(0);
  await terminal.scan(ticket);
  await page.getByRole('button', { name: 'Wypłata', exact: true }).click();
  await expect(page.getByText('22,00 PLN dopisano do stanu konta terminala.')).toBeVisible();
  await terminal.hasCredit('222.00');
});

test('text in the registration can be corrected in its middle, and another phone number is asked for in a small dialog', async ({
  page,
  terminal,
}) => {
  await terminal.open('/pl(modal:register-two-steps)');
  const email = page.getByLabel('E-mail:', { exact: true });
  await email.click(PRESS);
  for (const name of ['a', '@', 'x', 'W lewo', 'W lewo', 'b', 'ok'])
    await page.locator('virtual-keyboard').getByRole('button', { name, exact: true }).click();
  await expect(email).toHaveValue('ab@x');

  await sendFirstStep(page, ZOFIA);
  await sendSecondStep(page, ZOFIA);
  await page.getByRole('button', { name: 'Zmiana numeru telefonu' }).click(PRESS);
  await expect(page.getByRole('dialog', { name: 'Zmiana numeru telefonu' })).toBeVisible();
  await expect(page.getByLabel('Adres 1:')).toBeHidden();
});

test('a scanned voucher says whether it was accepted, also when it was already used elsewhere', async ({
  context,
  page,
  terminal,
}) => {
  await terminal.open();
  const provider = page.frameLocator('iframe[title=Cashvio]');
  const pay = async () => {
    // Playwright doesn't notice when the tap shield covers buttons in an iframe. So the test waits until the shield is
    // gone.
    await expect(page.locator('.qv-tap-shield')).toHaveCount(0);
    await provider.getByRole('button', { name: 'Zatwierdź' }).click();
  };
  await terminal.scan('a'.repeat(24));
  const elsewhere = await context.newPage();
  await elsewhere.goto((await page.locator('iframe[title=Cashvio]').getAttribute('src'))!);
  await page.getByRole('dialog').getByRole('button', { name: 'Zamknij' }).click(PRESS);
  await terminal.scan('a'.repeat(24));
  await elsewhere.getByRole('button', { name: 'Zatwierdź' }).click();
  await pay();
  await expect(page.getByText('Wpłata Cashvio nie została potwierdzona.')).toBeVisible();

  await terminal.scan('b'.repeat(24));
  await pay();
  await expect(page.getByText('Wpłata Cashvio przyjęta.')).toBeVisible();
});

test.describe('a terminal in landscape format', () => {
  test.use({ viewport: { width: 1920, height: 1080 } });

  test('shows sports, page and betslip side by side, and takes a password from its on-screen keyboard', async ({
    page,
    terminal,
  }) => {
    await terminal.open('/pl/wyniki');
    const columns = [page.locator('.qv-sports-column'), page.locator('.qv-panel')];
    for (const column of columns) await expect(column).toBeHidden();
    await page.getByRole('link', { name: 'Na żywo' }).first().click();
    for (const column of columns) await expect(column).toBeVisible();
    await page.locator('.qv-sports-column').getByRole('link', { name: 'Tenis' }).first().click();
    await expect(page).toHaveURL(/zaklady-bukmacherskie\/.*tenis/);

    await page.getByRole('button', { name: 'Wyloguj' }).click();
    await page.getByRole('button', { name: /^login$/i }).click();
    await terminal.type('Podaj login', 'gracz');
    await terminal.type('Podaj hasło', 'Gracz+2027');
    await page.getByRole('dialog').getByRole('button', { name: 'Zaloguj się' }).click();
    await terminal.hasCredit('500.00');
  });

  test('lists all sports beside the start page, whatever time filter is set', async ({ control, page, terminal }) => {
    await terminal.open();
    await control.holdTime();
    const sports = page.locator('.qv-sports-column sports-group:visible span');
    await expect(sports).not.toHaveCount(0);
    const all = await sports.allTextContents();
    await page.getByRole('link', { name: 'sporty', exact: true }).first().click();
    await page.getByRole('button', { name: '1 godzina' }).click();
    await expect(sports).not.toHaveText(all);
    await page.getByRole('img', { name: 'logo' }).first().click();
    await expect(sports).toHaveText(all);
  });
});

test('the top display follows the main one through reloads of either', async ({ context, page, terminal }) => {
  await page.goto('/pl');
  const list = await page.request.get(`${SPORTSBOOK}offer/matches/?is_live=true`);
  const { id, participants } = ((await list.json()) as Match[]).find((match) => match.livescoreproId)!;
  await terminal.open(`/pl/zaklady-na-zywo/widok-pojedynczy/5/${id}/a/b`);
  const topDisplay = context.pages().find((one) => one !== page)!;
  const tracker = topDisplay.locator('visualizations');
  await expect(tracker).toContainText(participants.home);
  await expect(topDisplay.locator('market-results-bar')).toBeInViewport({ ratio: 1 });
  await topDisplay.reload();
  await expect(tracker).toContainText(participants.home);
  await page.reload();
  await expect(tracker).toContainText(participants.home);
  expect(context.pages()).toHaveLength(2);
  await page.goto('/pl');
  await expect(tracker).toBeHidden();
});
