/*
 * Tests the betslip from picking odds to the finished coupon, above all that a bet is placed once
 * and at odds the player has seen. The slip fixture logs the player in and opens the matches, and
 * a test then drives the panel through it. Tests count the coupons before and after, since a
 * dialog alone doesn't prove what was stored. The control fixture changes odds, suspends
 * selections and spoils answers, and storedBets supplies the selection ids it needs. Faults must
 * be armed before the step that meets them.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Locator, Page } from '@playwright/test';
import { callOperation } from './support/app-objects.ts';
import { BetslipPanel, LEAGUE } from './support/betslip.ts';
import { logInByRequest } from './support/log-in.ts';
import { tapTwice } from './support/tap-twice.ts';
import { expect, test as base } from './support/test.ts';

/**
 * Spread into a failure so that only placing a bet meets it, and not a read from the same address.
 */
const POST = { method: 'POST' } as const;
/**
 * Looks for an amount with two decimals followed by a plus sign, such as "487.50 +", within the
 * containers that can show the balance.
 */
const balance = (page: Page) =>
  page
    .locator('main-mobile-container, app-root, mobile-menu')
    .getByText(/^\s*\d+\.\d\d \+/)
    .first();

/** Each test starts as a logged-in player on a list of matches. Odds don't change until the test changes them. */
const test = base.extend<{ slip: BetslipPanel }>({
  slip: async ({ control, open, page }, use) => {
    // Time is held before the page opens, so no odds can move between loading the list and the
    // first pick.
    await control.holdTime();
    await logInByRequest(page);
    await open(LEAGUE);
    await use(new BetslipPanel(page));
  },
});

test('placing a combination of two picked odds takes exactly the stake from the balance', async ({ page, slip }) => {
  // The player may have coupons already, so only the difference counts.
  const before = (await slip.coupons()).length;
  await slip.fill(0, 1);
  await expect(slip.panel.getByRole('button', { name: 'kombi' })).toHaveAttribute('aria-pressed', 'true');
  // Two picks make a combination without further choice, but without a stake there is nothing to
  // place yet.
  await expect(slip.placeButton).toBeDisabled();
  await slip.stake(slip.field('Stawka całkowita'), '12.5');
  await expect(slip.field('Stawka całkowita')).toHaveText('12.50 PLN');
  await slip.placeButton.click();

  const result = page.getByRole('dialog', { name: 'Twój zakład został postawiony' });
  await expect(result).toContainText('Stawka całkowita12.50 PLN');
  expect(await slip.coupons()).toHaveLength(before + 1);
  await result.getByRole('button', { name: 'zamknij' }).click();
  await expect(slip.panel).toBeHidden();
  // 500.00 − 12.50 = 487.50, so the stake was taken exactly once.
  await expect(balance(page)).toHaveText('487.50 + 0.00 PLN');
  await slip.toggle();
  await expect(slip.panel).toContainText('Twój kupon jest pusty.');
});

test('when odds have changed, the bet is placed only after the player confirms', async ({ page, slip, control }) => {
  const before = (await slip.coupons()).length;
  await slip.fill(0);
  await slip.stake(slip.field('Stawka całkowita'), '20');
  const odds = slip.rows.locator('.sb-rate');
  // Keeps the old odds as text, because the message must name both the old and the new value.
  const shown = await odds.textContent();
  // Delays live updates by 3 s, so that the player places the bet at outdated odds.
  await control.troubleSockets({ delay: 3_000 });
  const [bet] = await storedBets(page);
  await control.changeSelection(bet!.selection.id, { odds: 9 });

  // On such a short screen, the message about the changed odds could be hidden below the bets.
  await page.setViewportSize({ width: 360, height: 420 });
  await slip.placeButton.click();
  const reason = slip.panel.getByRole('alert');
  await expect(reason).toContainText('Zmienił się kurs co najmniej jednego z wybranych wydarzeń');
  await expect(reason).toContainText(`z ${shown} na 9.00`);
  // The whole message must lie in view, not just a part of it, which is what a ratio of 1 demands.
  await expect(reason).toBeInViewport({ ratio: 1 });
  await page.setViewportSize({ width: 390, height: 844 });
  await expect(odds).toHaveText('9.00');
  // Guards the test itself: had the odds been 9.00 from the start, the checks above would prove
  // nothing.
  expect(shown).not.toBe('9.00');
  // Cancelling must leave the number of coupons as it was. The second attempt below is confirmed
  // and adds exactly one.
  await slip.panel.getByRole('button', { name: 'anuluj' }).click();
  expect(await slip.coupons()).toHaveLength(before);

  await slip.stake(slip.field('Stawka całkowita'), '111.01');
  await slip.placeButton.click();
  await slip.panel.getByRole('button', { name: 'potwierdź' }).click();
  await expect(page.getByRole('dialog')).toContainText('111.01 PLN');
  expect(await slip.coupons()).toHaveLength(before + 1);
});

test('odds that change while the place button is pressed must be confirmed first', async ({ page, slip, control }) => {
  await slip.fill(0);
  await slip.stake(slip.field('Stawka całkowita'), '20');
  const [bet] = await storedBets(page);
  const placed = page.getByRole('dialog', { name: 'Twój zakład został postawiony' });
  // An abandoned press must leave no trace. If the odds seen during it were kept as the ones
  // agreed to, the later press with Enter would ask for a confirmation that isn't due, as 1.70 is
  // already on show by then.
  await slip.placeButton.hover();
  await page.mouse.down();
  // Releasing the mouse outside the button places no bet.
  await page.mouse.move(0, 0);
  await page.mouse.up();
  await control.changeSelection(bet!.selection.id, { odds: 1.7 });
  await expect(slip.rows.locator('.sb-rate')).toHaveText('1.70');
  await slip.placeButton.press('Enter');
  // Keeping the selections leaves the same bet and stake for the second half of the test.
  await placed.getByRole('button', { name: 'zachowaj selekcje' }).click();

  await slip.placeButton.hover();
  // Here the odds change between pressing and releasing. The player decided on 1.70, so the
  // release must ask for confirmation although 1.20 is already visible.
  await page.mouse.down();
  await control.changeSelection(bet!.selection.id, { odds: 1.2 });
  await expect(slip.rows.locator('.sb-rate')).toHaveText('1.20');
  await page.mouse.up();
  await expect(slip.panel.getByRole('alert')).toContainText('na 1.20');
  await slip.panel.getByRole('button', { name: 'potwierdź' }).click();
  await expect(placed).toContainText('1.20');
});

test('a bet can be placed with the keyboard alone', async ({ page, slip }) => {
  const keys = page.keyboard;
  // Presses the key until one of the matching elements has the focus. The aim may match several
  // elements, such as all odds in the list, and the first one reached will do. If none can be
  // reached, the loop runs until the test times out, which is how a gap in the tab order shows.
  const goTo = async (aim: string | Locator, step = 'Tab') => {
    const button = typeof aim === 'string' ? page.getByRole('button', { name: aim }) : aim;
    while (!(await button.evaluateAll((all) => all.includes(document.activeElement as HTMLElement))))
      await keys.press(step);
  };
  const before = (await slip.coupons()).length;
  const [toContent, toBetslip] = ['Przejdź do treści', 'Przejdź do kuponu'];
  await goTo(toContent);
  await keys.press('Enter');
  await goTo(page.locator('match-item .qv-odds'));
  await keys.press('Enter');
  // The link to the betslip lies before the list in the tab order, so the way there is backwards.
  await goTo(toBetslip, 'Shift+Tab');
  await keys.press('Enter');
  await expect(slip.panel).toBeFocused();
  await goTo('Stawka całkowita');
  await keys.press('Enter');
  await expect(slip.keypad).toBeVisible();
  // A comma must count as the decimal sign: 13,5 becomes 13.50. Escape then closes the keypad and
  // keeps the typed stake.
  await keys.type('13,5');
  await keys.press('Escape');
  await expect(slip.field('Stawka całkowita')).toHaveText('13.50 PLN');
  await goTo('Postaw zakład');
  await keys.press('Enter');
  await expect(page.getByRole('dialog', { name: 'Twój zakład został postawiony' })).toContainText('13.50 PLN');
  await goTo('zamknij');
  await keys.press('Enter');
  // When the dialog closes, the focus must land on a useful button and not get lost at the top of
  // the page.
  await expect(page.getByRole('button', { name: toBetslip })).toBeFocused();
  expect(await slip.coupons()).toHaveLength(before + 1);
});

test('a refused bet says why and stays on the betslip', async ({ page, slip }) => {
  const before = (await slip.coupons()).length;
  await slip.fill(0);
  // This test suspends no selection, so the refusal comes with this stake. It is shown inside the
  // panel, while the refusal of the next stake opens a dialog; both ways must leave the bet in
  // place.
  await slip.stake(slip.field('Stawka całkowita'), '111.06');
  await slip.placeButton.click();
  await expect(slip.panel.getByRole('alert')).toContainText('Wybór jest aktualnie zawieszony.');

  await slip.stake(slip.field('Stawka całkowita'), '111.99');
  await slip.placeButton.click();
  const dialog = page.getByRole('dialog', { name: /^kupon/ });
  await expect(dialog.getByRole('alert')).toBeVisible();
  await dialog.getByRole('button', { name: 'Zamknij' }).click();
  await expect(slip.rows).toHaveCount(1);
  await expect(slip.placeButton).toBeEnabled();
  expect(await slip.coupons()).toHaveLength(before);
});

test('the second tap of a double tap never presses a button that has just appeared there', async ({
  page,
  slip,
  control,
}) => {
  const before = (await slip.coupons()).length;
  // Counts the requests that place a bet. The coupon count alone wouldn't reveal a second request
  // that was refused as well.
  const sent: string[] = [];
  page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith('/betslip/')) sent.push(request.url());
  });
  await slip.fill(0, 1, 2);
  await slip.tab('singiel');
  // The keypad must stay open after typing, because its "ok" button is the target of the double
  // tap.
  await slip.type(slip.field('Stawka całkowita'), '111.99');
  // The button that places the bet appears where the keypad's "ok" was. The second tap must not press it.
  await tapTwice(slip.keypad.getByRole('button', { name: 'ok', exact: true }), 450);
  await slip.placeButton.click();
  // The place button is right behind the dialog's close button. The second tap must not place the bet again.
  await tapTwice(page.getByRole('dialog', { name: /^kupon/ }).getByRole('button', { name: 'Zamknij' }), 200);
  await expect(slip.placeButton).toBeEnabled();
  expect(sent).toHaveLength(1);

  await slip.tab('system');
  await slip.panel.getByRole('checkbox').first().check();
  await slip.stake(slip.field('Stawka całkowita').last(), '12');
  const [bet] = await storedBets(page);
  // With live updates held back, the page doesn't know yet that the selection is suspended, so the
  // bet is sent and refused. That makes 2 requests in total, one for each half of the test, and no
  // new coupon.
  await control.troubleSockets({ delay: 3_000 });
  await control.changeSelection(bet!.selection.id, { suspended: true });
  await tapTwice(slip.placeButton, 300);
  await expect(slip.panel.getByRole('alert')).toContainText('Wybór jest aktualnie zawieszony.');
  expect(sent).toHaveLength(2);
  expect(await slip.coupons()).toHaveLength(before);
});

test('fast taps all count: on four odds within half a second, and on a keypad that has just opened', async ({
  page,
  slip,
}) => {
  // Gives the centre of a button: x = 100 with a width of 40 gives 120. Fixed points are needed
  // because a click through a locator would first wait until its target is ready, and so hide lost
  // taps.
  const spotOf = async (button: Locator) => {
    const { x, y, width, height } = (await button.boundingBox())!;
    return [x + width / 2, y + height / 2] as const;
  };
  // Starts a click every 130 ms without waiting for the one before, so four taps begin within 390
  // ms. Awaiting each click in turn would slow the series down; the clicks are awaited together at
  // the end so that none outlives the call.
  const tapAll = async (spots: readonly (readonly [number, number])[]) => {
    const taps: Promise<void>[] = [];
    for (const [x, y] of spots) {
      taps.push(page.mouse.click(x, y));
      await wait(130);
    }
    await Promise.all(taps);
  };
  const odds = [0, 1, 2, 3].map((row) => page.locator('match-item').nth(row).locator('.qv-odds').first());
  // A trial click scrolls to the button and waits until it could be pressed, but doesn't press it.
  // It is done on the last of the four rows, so that the positions measured next no longer shift.
  await odds[3]!.click({ trial: true });
  await tapAll(await Promise.all(odds.map(spotOf)));
  await slip.toggle();
  await expect(slip.rows).toHaveCount(4);

  const field = slip.field('Stawka całkowita');
  // Typing nothing merely opens the keypad, so that the digits can be measured. It is closed
  // again, and the trial click waits until the field is free to be tapped.
  await slip.type(field, '');
  const digits = await Promise.all(
    ['2', '5', '7'].map((digit) => spotOf(slip.keypad.getByText(digit, { exact: true }))),
  );
  await slip.keypad.getByRole('button', { name: 'ok', exact: true }).click();
  await field.click({ trial: true });
  // The first tap opens the keypad, and 2, 5 and 7 follow at once on the points measured before.
  // The field must then read 257, with no digit swallowed during the opening.
  await tapAll([await spotOf(field), ...digits]);
  await expect(field).toHaveText('257');
});

test('a double tap, a closed panel or a late answer never places the same bet twice', async ({
  page,
  slip,
  control,
}) => {
  const before = (await slip.coupons()).length;
  await slip.fill(0);
  await slip.stake(slip.field('Stawka całkowita'), '10');
  // The answer takes 1.5 s, which leaves time to close the panel while the bet is still being
  // processed.
  await control.failNext('_api/v1/betslip/', { ...POST, delay: 1_500 });
  await slip.placeButton.dblclick();
  await expect(page.getByRole('dialog')).toContainText('Twój zakład jest przetwarzany');
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
  await expect(slip.panel).toBeHidden();
  const result = page.getByRole('dialog', { name: 'Twój zakład został postawiony' });
  // The result must appear although the panel it was sent from is gone.
  await expect(result).toBeVisible();
  expect(await slip.coupons()).toHaveLength(before + 1);
  // The back button may only be pressed once the shield against stray taps has gone. That step
  // back must close the dialog alone and leave the list of matches in place.
  await expect(page.locator('.qv-tap-shield')).toHaveCount(0);
  await page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
  await expect(result).toBeHidden();
  await expect(page.locator('mobile-menu-bottom .qv-count')).toHaveText('0');
  await expect(page.locator('match-item').first()).toBeVisible();
});

test("the phone's back button closes the keypad first, and then the betslip", async ({ edition, page, slip }) => {
  test.skip(edition === 'web', 'Each layer would be a step of the history there.');
  await slip.fill(0);
  const field = slip.field('Stawka całkowita');
  await slip.type(field, '10');
  // The first round must close the keypad and the second the panel. The check at the start of the
  // second round proves that the first step back left the panel open.
  for (const gone of [slip.keypad, slip.panel]) {
    await expect(slip.panel).toBeVisible();
    await expect(page.locator('.qv-tap-shield')).toHaveCount(0);
    await page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
    await expect(gone).toBeHidden();
  }
  await slip.toggle();
  await expect(field).toHaveText('10.00 PLN');
});

test('two tabs share one betslip: no pick gets lost, and no coupon is placed twice', async ({
  context,
  control,
  page,
  slip,
}) => {
  const before = (await slip.coupons()).length;
  // A page from the same context shares the local storage with the first tab, as two tabs of one
  // browser do.
  const other = await context.newPage();
  await other.goto(`/#${LEAGUE}`);
  const otherSlip = new BetslipPanel(other);
  // Each tab makes one pick of its own, and both must then show 2 rows. A tab that overwrote the
  // stored betslip with its own state would lose the other's pick.
  await page.locator('match-item').nth(0).locator('.qv-odds').first().click();
  await otherSlip.fill(1);
  await slip.toggle();
  for (const { rows } of [slip, otherSlip]) await expect(rows).toHaveCount(2);

  await slip.stake(slip.field('Stawka całkowita'), '20');
  // The stake was typed in the first tab only. The other tab's button can be enabled only if the
  // stake has reached it.
  await expect(otherSlip.placeButton).toBeEnabled();
  // The delay keeps the bet in progress long enough for the other tab to show that too.
  await control.failNext('_api/v1/betslip/', { ...POST, delay: 1_000 });
  await slip.placeButton.click();
  await expect(other.getByRole('dialog')).toContainText('Twój zakład jest przetwarzany');
  for (const tab of [page, other])
    await expect(tab.getByRole('dialog', { name: 'Twój zakład został postawiony' })).toBeVisible();
  await page.getByRole('dialog').getByRole('button', { name: 'zamknij' }).click();
  await expect(otherSlip.panel).toContainText('Twój kupon jest pusty.');
  // Reloading shows that the betslip is empty in the storage as well, and not merely on the
  // screen.
  await other.reload();
  await expect(other.locator('mobile-menu-bottom .qv-count')).toHaveText('0');
  expect(await slip.coupons()).toHaveLength(before + 1);
});

test('when the answer is lost after the bet was placed, there is one coupon and the player sees it confirmed', async ({
  page,
  slip,
  control,
}) => {
  const before = (await slip.coupons()).length;
  await slip.fill(0);
  await slip.stake(slip.field('Stawka całkowita'), '10');
  // Four ways to lose the answer to a bet that was accepted: two broken connections, an error
  // status and a success without content.
  const losses = [{ drop: true }, { cut: true }, { status: 500, body: { code: 1, title: 'Błąd' } }, { status: 204 }];
  for (const [index, loss] of losses.entries()) {
    await control.failNext('_api/v1/betslip/', { ...POST, processed: true, ...loss });
    await slip.placeButton.click();
    const result = page.getByRole('dialog', { name: 'Twój zakład został postawiony' });
    await result.getByRole('button', { name: 'zachowaj selekcje' }).click();
    // The first loss must leave one coupon more than before, and the fourth four more. Repeating a
    // lost request may add nothing, yet placing the same picks and stake again counts as a new
    // bet, so the two can't be told apart by their content.
    expect(await slip.coupons()).toHaveLength(before + index + 1);
  }
});

test('without idempotency keys a lost answer sends the player to his bets, in a dialog that only its own button closes', async ({
  page,
  slip,
  control,
  open,
}) => {
  // The script runs only when a page loads, and the fixture has already loaded one. The list is
  // therefore opened again to make the setting take effect.
  await page.addInitScript(() => Object.assign(globalThis, { quorvaInstallation: { idempotencyKeys: false } }));
  await open(LEAGUE);
  const sent: string[] = [];
  page.on('request', (request) => request.method() === 'POST' && sent.push(request.url()));
  await slip.fill(0);
  await slip.stake(slip.field('Stawka całkowita'), '10');
  await control.failNext('_api/v1/betslip/', { ...POST, cut: true, processed: true });
  await tapTwice(slip.placeButton, 200);
  const dialog = page.getByRole('dialog');
  await expect(dialog.getByRole('alert')).toContainText('zweryfikować czy zakład został postawiony');
  // 500.00 − 10 = 490.00: the bet was placed, although the page can't say so and only sends the
  // player to check.
  await expect(balance(page)).toHaveText('490.00 + 0.00 PLN');
  // Neither Escape nor a tap outside may close this dialog. The click on its own button, which
  // follows, would fail if one of them had.
  await page.keyboard.press('Escape');
  await page.mouse.click(195, 20);
  await dialog.getByRole('button', { name: 'zamknij' }).click();
  await expect(dialog).toBeHidden();
  await expect(slip.rows).toHaveCount(1);
  // Without a key a repeated request could place a second bet, so exactly one may be sent.
  expect(sent.filter((url) => url.endsWith('/betslip/'))).toHaveLength(1);
});

test('the betslip shows live changes at once, even while the player types a stake', async ({ page, slip, control }) => {
  await slip.fill(0, 1);
  const [first, second] = await storedBets(page);
  await slip.type(slip.field('Stawka całkowita'), '10');
  await control.changeSelection(first!.selection.id, { odds: 2 });
  await control.changeSelection(second!.selection.id, { odds: 3 });
  await expect(slip.rows.locator('.sb-rate')).toHaveText(['2.00', '3.00']);
  // 10 PLN at 2.00 × 3.00 makes 60.00, and 12% off that leaves 52.80. The amount must follow the
  // live odds while the keypad is still open.
  await expect(slip.keypad).toContainText('Możliwa wygrana: 52.80 PLN');
  // A suspension must reach the row without closing the keypad under the player's fingers.
  await control.changeSelection(second!.selection.id, { suspended: true });
  await expect(slip.rows.nth(1)).toHaveClass(/is-suspended/);
  await expect(slip.keypad.getByRole('button', { name: '5', exact: true })).toBeVisible();
});

test('the betslip always shows whether a bet is suspended at that moment', async ({ slip, page, control }) => {
  await slip.fill(0, 1);
  const [bet] = await storedBets(page);
  const banner = slip.panel.getByRole('alert').filter({ hasText: 'Wybór jest aktualnie zawieszony.' });
  // The third round repeats the first, because a banner that appears once and goes might still
  // fail to return. The short timeout makes sure that the change arrives live.
  for (const suspended of [true, false, true]) {
    await control.changeSelection(bet!.selection.id, { suspended });
    await expect(banner).toHaveCount(suspended ? 1 : 0, { timeout: 2_000 });
    await expect(slip.rows.first().getByText('zawieszony', { exact: true })).toHaveCount(suspended ? 1 : 0);
    await expect(slip.rows.last().getByText('zawieszony', { exact: true })).toHaveCount(0);
  }
  await slip.tab('system');
  await slip.panel.getByRole('button', { name: 'Events alert' }).click();
  await expect(slip.rows.first()).toContainText('zawieszony');
  // The banner depends on the bets that are left: once the suspended one is removed, it must go.
  await slip.rows.first().getByRole('button', { name: 'Usuń' }).click();
  await expect(banner).toHaveCount(0, { timeout: 2_000 });
});

test('a restart restores the bets, the bet type and the stake', async ({ open, page, slip }) => {
  await slip.fill(0, 1, 2);
  await slip.tab('singiel');
  await slip.stake(slip.field('Stawka całkowita'), '10');
  // The total is split among three singles: 10 ÷ 3 is cut to 3.33 each, and 3 × 3.33 = 9.99.
  await expect(slip.field('Stawka całkowita')).toHaveText('9.99 PLN');
  await slip.toggle();
  await open(LEAGUE);
  await expect(page.locator('mobile-menu-bottom .qv-count')).toHaveText('3');
  await slip.toggle();
  await expect(slip.rows).toHaveCount(3);
  await expect(slip.field('Stawka')).toHaveText(['3.33 PLN', '3.33 PLN', '3.33 PLN']);
});

test('a system with a banker is priced and placed', async ({ page, slip }) => {
  await slip.fill(0, 1, 2);
  await slip.tab('system');
  await slip.tab('Bankers');
  await slip.rows.first().getByRole('button', { name: 'Bankier' }).click();
  await slip.tab('Systems');
  const options = slip.panel.locator('.system');
  // The banker is part of each bet, so only the other two picks vary: 2/3 means the banker with
  // one of two, which makes 2 bets. Without a banker it would be 3.
  await expect(options.locator('mat-checkbox')).toHaveText(['1/3, 1 zakład', '2/3, 2 zakłady', '3/3, 1 zakład']);
  await options.nth(1).getByRole('checkbox').check();
  await slip.stake(slip.field('Stawka całkowita').last(), '10');
  // The stake of 10 is shared by the 2 bets, which gives 5.00 for each.
  await expect(options.nth(1)).toContainText('5.00 PLN');
  await slip.placeButton.click();

  const result = page.getByRole('dialog', { name: 'Twój zakład został postawiony' });
  await expect(result).toContainText('System2/3');
  await expect(result).toContainText('Liczba zakładów2');
  await expect(result.locator('.is-banker')).toHaveCount(1);
  // Takes the first coupon in the list, which has to be the one just placed.
  const [coupon] = await slip.coupons();
  expect(coupon).toMatchObject({ type: 'system', totalStake: { gross: 10 } });
});

test('an e-coupon stored in one browser loads in another, and shows what has changed since', async ({
  browser,
  control,
  operator,
  page,
  slip,
}) => {
  await slip.fill(0, 1);
  await slip.stake(slip.field('Stawka całkowita'), '15');
  const [bet] = await storedBets(page);
  await slip.panel.getByRole('button', { name: 'e-kupon' }).click();
  const code = await page
    .getByRole('dialog', { name: /Twój e-kupon został postawiony/ })
    .locator('b')
    .textContent();
  // The odds change after the code was issued, so the stored coupon is out of date when it gets
  // loaded.
  await control.changeSelection(bet!.selection.id, { odds: 7 });

  // A page opened from the browser gets a context of its own and shares no storage with the first.
  // The bets can therefore come only through the code.
  const other = await browser.newPage({ baseURL: operator.url, viewport: { width: 360, height: 740 } });
  await other.goto('/#/pl');
  const otherSlip = new BetslipPanel(other);
  await otherSlip.toggle();
  await expect(otherSlip.panel).toBeVisible();
  await callOperation(other, 'handleAnonymousBet', code);
  const changes = other.getByRole('dialog', { name: 'Twój kupon jest wgrywany, ale ...' });
  // A single expected text demands a single list item, so the unchanged bet must not be listed.
  // Both bets are still loaded, with the stake.
  await expect(changes.getByRole('listitem')).toHaveText(/uległ zmianie od .* do 7/);
  await changes.getByRole('button', { name: 'Zamknij' }).last().click();
  await expect(otherSlip.rows).toHaveCount(2);
  await expect(otherSlip.field('Stawka całkowita')).toHaveText('15.00 PLN');
  await other.close();
});

/** Reads the betslip from the local storage, because the page doesn't show the ids of the selections. */
async function storedBets(page: Page): Promise<{ selection: { id: number } }[]> {
  // A storage without a betslip, or a betslip without bets, reads as an empty list.
  const read = () =>
    page.evaluate(() => (JSON.parse(localStorage.getItem('betslip') ?? '{}') as { bets?: [] }).bets ?? []);
  // Picks may reach the storage with a delay, so this waits for at least one bet. It doesn't wait
  // for a given number.
  await expect.poll(async () => (await read()).length).toBeGreaterThan(0);
  return read();
}
