/*
 * Drives the account pages in a browser, from the settings menu through password, profile,
 * documents, limits and self-exclusion to bonuses and messages. A test usually logs in by request,
 * opens an address, acts through Polish labels and then checks what the player sees. The control
 * fixture arms a failure for a coming request, so it has to be called before the tap that sends
 * that request. With processed set, the change is carried out although its answer gets lost, which
 * lets a test tell a repeated change from a lost one. The helpers below wait for their own effect,
 * so that the next step doesn't meet a page still in motion.
 */
import type { Page } from '@playwright/test';
import { logInByRequest, sendPassword, typePin } from './support/log-in.ts';
import { tapTwice } from './support/tap-twice.ts';
import { expect, test } from './support/test.ts';

/**
 * The message for a request whose outcome the page can't tell, for example a cut answer or a 502.
 * It differs from a refusal, where the player learns that nothing was changed.
 */
const UNKNOWN = 'Nie wiemy, czy operacja doszła do skutku.';

const dialog = (page: Page) => page.getByRole('dialog');
/**
 * Matches the exact starting balance, so it serves as the sign that a login has finished. A test
 * that spends money can't use it afterwards.
 */
const balance = (page: Page) => page.getByText('500.00 + 0.00 PLN').first();
/**
 * Sends the event by which a phone's back button reaches the page. The void keeps the result of
 * dispatchEvent from being returned to the test.
 */
const goBack = (page: Page) => page.evaluate(() => void document.dispatchEvent(new Event('backbutton')));

/**
 * Several buttons of a dialog can bear this name, hence first(). Waiting until the dialog is
 * hidden keeps the next click from landing on it.
 */
async function closeDialog(page: Page): Promise<void> {
  await dialog(page).getByRole('button', { name: 'Zamknij' }).first().click();
  await expect(dialog(page)).toBeHidden();
}

/**
 * Opens a select, whose options appear in a dialog, and picks one. The option's name must match in
 * full, so that a longer option containing the same words isn't taken for it.
 */
async function choose(page: Page, select: RegExp, option: string): Promise<void> {
  await page.getByRole('button', { name: select }).click();
  await dialog(page).getByRole('button', { name: option, exact: true }).click();
  await expect(dialog(page)).toBeHidden();
}

/**
 * Returns only when the login button is back, so a login may follow directly.
 */
async function logOut(page: Page): Promise<void> {
  await page.getByRole('button', { name: /^menu$/i }).click();
  await page.getByRole('button', { name: 'Wyloguj' }).click();
  await expect(page.getByRole('button', { name: /^login$/i })).toBeVisible();
}

test('every entry of the menu and every alias opens its page', async ({ open, page }) => {
  await logInByRequest(page);
  await open('/en/settings');
  await expect(page.getByText('Zweryfikowany')).toBeVisible();
  const menu = page.getByRole('navigation', { name: 'Panel użytkownika' });
  // Each pair holds a menu entry and a selector that its page alone should bring up. The entry is
  // matched exactly, because a name could also occur inside a longer one.
  for (const [entry, content] of [
    ['Edytuj', 'edit-profile form'],
    ['Hasło', 'change-password-and-pin form'],
    ['Bonusy', 'available'],
    ['Dokumenty', 'my-documents section'],
    ['Historia płatnosci', 'history-page table'],
    ['Oczekujące wypłaty', 'withdrawals-in-progress'],
    ['Odpowiedzialna gra', 'responsible-gaming section'],
    ['Informacje', 'profile dl'],
  ] as const) {
    await menu.getByRole('link', { name: entry, exact: true }).click();
    await expect(page.locator(content).first()).toBeVisible();
    // A single expected text demands a single match, so this also fails when the previous entry
    // stays marked as active.
    await expect(menu.locator('.is-active')).toHaveText(entry);
  }
  // These addresses are opened directly, without the menu, as a link or bookmark would do.
  for (const [alias, content] of [
    ['change-password-and-pin', 'change-password-and-pin'],
    ['change-password', 'change-password'],
    ['my-documents', 'my-documents'],
    ['my-limits', 'my-limits'],
    ['self-exclusion', 'self-exclusion'],
    ['inbox/1025', 'inbox-details-page article'],
  ] as const) {
    await open(`/en/settings/${alias}`);
    await expect(page.locator(content).first()).toBeVisible();
  }
});

test('a changed password or PIN works from the next login on', async ({ open, control }) => {
  const page = await open();
  await page.getByRole('button', { name: /^login$/i }).click();
  await sendPassword(page, 'gracz');
  await typePin(page, '1234');
  await expect(balance(page)).toBeVisible();
  await page.getByRole('button', { name: /^menu$/i }).click();
  await page.getByRole('link', { name: 'Moje konto' }).click();
  await page.getByRole('link', { name: 'Hasło', exact: true }).click();
  const save = page.getByRole('button', { name: 'zapisz zmiany' });
  // Fills the fields in the order of the object's keys, each found by its full label.
  const fill = async (texts: Record<string, string>) => {
    for (const [label, text] of Object.entries(texts)) await page.getByLabel(label, { exact: true }).fill(text);
  };

  // The password part of the form is valid and the PIN part isn't, since 0099 and 0098 differ. One
  // save must therefore report two results: the PIN is refused, and the password is stored.
  await fill({ 'Hasło bieżące:': 'Gracz+2027', 'Nowe hasło:': 'Inne+2028', 'Powtórz hasło:': 'Inne+2028' });
  await fill({ 'Nowy pin:': '0099', 'Potwórz pin:': '0098' });
  await expect(page.getByLabel('Nowy pin:')).toHaveAttribute('type', 'password');
  // The password is changed but the answer is cut, and the button is tapped twice on top. Sending
  // the change again as a new one would fail, because the old password no longer holds by then;
  // the dialog must still report success.
  await control.failNext('user/change_password/', { processed: true, cut: true });
  await tapTwice(save, 100);
  await expect(dialog(page)).toContainText('Pin nie jest taki sam');
  await expect(dialog(page)).toContainText('Nowe hasło zostało zapisane.');
  await closeDialog(page);
  await expect(page.getByLabel('Hasło bieżące:')).toHaveValue('');
  await logOut(page);

  // Logs in with the PIN alone. No password is sent here, unlike in the first login of this test,
  // so it works only after the player has logged in once in this browser.
  const logInWith = async (pin: string) => {
    await page.getByRole('button', { name: /^login$/i }).click();
    await typePin(page, pin);
    await expect(balance(page)).toBeVisible();
  };
  // The old PIN must still work, because the mismatched pair was never stored.
  await logInWith('1234');
  await open('/pl/ustawienia/zmien-haslo-i-pin');
  // The old password must now be refused, which proves that the first change took effect on the
  // server. The PIN begins with zeros on purpose of the check: it has to survive as the text 0099
  // and not shrink to 99.
  await fill({ 'Hasło bieżące:': 'Gracz+2027', 'Nowy pin:': '0099', 'Potwórz pin:': '0099' });
  await save.click();
  await expect(dialog(page)).toContainText('Dotychczasowe hasło jest nieprawidłowe.');
  await closeDialog(page);
  // After the refusal the form can't be sent again as it stands, so all three fields are filled
  // anew below.
  await expect(save).toBeDisabled();
  await fill({ 'Hasło bieżące:': 'Inne+2028', 'Nowy pin:': '0099', 'Potwórz pin:': '0099' });
  await save.click();
  await expect(dialog(page)).toContainText('Zmiana zakończona sukcesem');
  await closeDialog(page);
  await logOut(page);
  await logInWith('0099');
});

test('a new phone number needs an SMS code, and a refused form keeps what was typed', async ({
  open,
  page,
  control,
}) => {
  // Without idempotency keys the page has to admit that it doesn't know the outcome of a cut
  // request, which is what this test waits for after the last save.
  await control.setSwitches({ idempotencyKeys: false });
  await logInByRequest(page);
  await open('/pl/ustawienia/edytuj-profil');
  const save = page.getByRole('button', { name: 'zapisz zmiany' });
  await page.getByLabel('Miasto').fill('Gdynia');
  await page.getByLabel('Kod pocztowy').fill('81');
  // The consent for e-mail depends on the general consent, so withdrawing the general one must
  // disable it.
  await page.getByRole('checkbox', { name: 'Zgadzam się na przetwarzanie' }).uncheck();
  await expect(page.getByRole('checkbox', { name: 'poczty elektronicznej' })).toBeDisabled();
  await save.click();
  await expect(page.getByRole('alert')).toHaveText('Podaj kod pocztowy w postaci 12-345.');
  await page.getByLabel('Kod pocztowy').fill('81-001');

  // Leaving the phone field is what requests the SMS code. The failure is armed before the number
  // is filled in, and the focus then moves to another field to set the request off.
  await control.failNext('edit_sms_code', { status: 500 });
  await page.getByLabel('Telefon:').fill('600700801');
  await page.getByLabel('Miasto').focus();
  await expect(page.getByRole('alert')).toContainText('Nie wiemy, czy');
  // The request for an SMS code has failed. So this tap only requests a new code, and saves nothing yet.
  await save.click();
  await expect(page.getByText('Kod jest w drodze na numer 600700801.')).toBeVisible();
  await expect(page.getByLabel('Kod z SMS')).toBeFocused();
  await expect(page.getByRole('alert')).toBeHidden();
  // A wrong code is refused without closing the code field, so the right one can be typed over it.
  await page.getByLabel('Kod z SMS').fill('000000');
  await save.click();
  await expect(page.getByRole('alert')).toHaveText('Nieprawidłowy kod.');
  await page.getByLabel('Kod z SMS').fill('123456');
  // Limiting the failure to POST keeps a read of the same address from using it up before the
  // save.
  await control.failNext('user/edit_profile/', { method: 'POST', cut: true });
  await save.click();
  await expect(page.getByText(UNKNOWN)).toBeVisible();
  await closeDialog(page);
  // The typed values and the code are still in the form after the unknown outcome, so a second
  // save needs no new input.
  await expect(page.getByLabel('Miasto')).toHaveValue('Gdynia');
  await save.click();
  await expect(dialog(page)).toContainText('Dane zostały pomyślnie zapisane.');
  await closeDialog(page);
  await expect(page.getByLabel('Kod z SMS')).toBeHidden();
  await page.getByRole('link', { name: 'Informacje' }).click();
  await expect(page.locator('profile')).toContainText('600700801');
  await expect(page.locator('profile')).toContainText('Gdynia');
});

test('a document that the form accepts is uploaded once, and the player is notified of the decision', async ({
  open,
  page,
  control,
}) => {
  await logInByRequest(page);
  await open('/pl/ustawienia/moje-dokumenty');
  const section = page.locator('section', { hasText: 'WAŻNE POTWIERDZENIE ADRESU' });
  // Waiting for the file chooser has to start before the click and be awaited after it. Awaiting
  // it first would block forever, and starting it later could miss the event. The button's label
  // can be either of two, hence the pattern.
  const pick = async (name: string, mimeType: string, buffer = Buffer.from('…')) => {
    const chooser = page.waitForEvent('filechooser');
    await section.getByRole('button', { name: /choose file|adding file/ }).click();
    await (await chooser).setFiles({ name, mimeType, buffer });
  };
  // The buffer holds 6 × 1024 × 1024 = 6,291,456 bytes, which is over the limit of 5 MB. The type
  // is allowed, so only the size can be the reason for the refusal.
  await pick('skan.pdf', 'application/pdf', Buffer.alloc(6 * 1024 * 1024));
  await section.getByRole('button', { name: 'akceptuj' }).click();
  await expect(section.getByRole('alert')).toContainText('najwyżej 5 MB');
  await pick('film.mp4', 'video/mp4');
  await section.getByRole('button', { name: 'akceptuj' }).click();
  await expect(section.getByRole('alert')).toHaveText('Wyślij plik JPG, PDF, GIF lub PNG.');
  await pick('rachunek.pdf', 'application/pdf');
  // Two things could store the file twice here: the lost answer, if the upload is repeated, and
  // the second tap. The row count below must still be 1.
  await control.failNext('user/upload_document/', { processed: true, cut: true });
  await tapTwice(section.getByRole('button', { name: 'akceptuj' }), 80);
  await expect(dialog(page)).toContainText('Dokument został poprawnie wysłany.');
  await closeDialog(page);
  await expect(section).toContainText('Dokument oczekuje na weryfikację');
  await section.getByRole('button', { name: 'zobacz więcej' }).click();
  await expect(page.getByRole('row', { name: 'rachunek.pdf' })).toHaveCount(1);

  // Moves the time a minute on instead of waiting, after which the decision on the document is in
  // the inbox.
  await control.stepTime(60_000);
  await open('/pl/ustawienia/inbox');
  await expect(page.getByRole('heading', { name: 'Twój dokument został zaakceptowany' })).toBeVisible();
});

test('a limit is set, shown and removed, also when an answer is lost', async ({ open, page, control }) => {
  await control.setSwitches({ idempotencyKeys: false });
  await logInByRequest(page);
  await open('/pl/ustawienia/odpowiedzialna-gra');
  await page.getByRole('link', { name: 'Ustaw Limit' }).click();
  const add = page.getByRole('button', { name: 'Dodaj nowy limit' });
  // A locator is looked up anew at each use, so it can be defined before the row exists.
  const row = page.getByRole('row', { name: 'Przegrana' });
  await add.click();
  await expect(dialog(page)).toContainText('Provide correct amount');
  await closeDialog(page);
  await choose(page, /^Rodzaj limitu/, 'Przegrana (w walucie konta)');
  await choose(page, /^Okres limitu/, 'Tydzień');
  await page.getByLabel('Kwota').fill('200');
  // The limit is stored although its answer is cut, and the page must report success. The 502
  // further down isn't marked as processed, and there the page must say that the outcome is
  // unknown.
  await control.failNext('api/user/set-limit/', { method: 'POST', processed: true, cut: true });
  await tapTwice(add, 200);
  await expect(dialog(page)).toContainText('success');
  await closeDialog(page);
  await expect(row).toContainText('Limit 200');

  await control.failNext('api/user/set-limit/', { method: 'POST', status: 502, body: '<html>' });
  await page.getByLabel('Kwota').fill('100');
  await add.click();
  await expect(dialog(page)).toContainText(UNKNOWN);
  await closeDialog(page);
  await row.getByRole('button', { name: 'Wyczyść' }).click();
  // Another dialog can be open beside the one that reports success, so closeDialog, which expects
  // none to remain, doesn't fit. The text picks the right dialog, and the "ok" button then closes
  // what is left.
  await expect(dialog(page).filter({ hasText: 'success' })).toBeVisible();
  await dialog(page).filter({ hasText: 'success' }).getByRole('button', { name: 'Zamknij' }).last().click();
  await page.getByRole('button', { name: 'ok', exact: true }).click();
  // Removing a limit shows up as a future limit of 0, not as a row that disappears.
  await expect(row).toContainText('Przyszły limit 0');
});

// Self-exclusion can be reached from two addresses. On its own page a period has to be chosen
// first, and on the page for responsible gaming its tab has to be opened. The address is part of
// the test's name to keep the two names distinct.
for (const { address, start } of [
  {
    address: 'samowykluczenie',
    start: (page: Page) => choose(page, /^Na jak długo/, '3 miesiące'),
  },
  {
    address: 'odpowiedzialna-gra',
    start: (page: Page) => page.getByRole('tab', { name: 'Samowykluczenie' }).click(),
  },
])
  test(`a player who blocks his account can't log in until the block ends (${address})`, async ({
    open,
    page,
    control,
  }) => {
    await logInByRequest(page);
    await open(`/pl/ustawienia/${address}`);
    await start(page);
    const block = page.getByRole('button', { name: 'Zablokuj konto' });
    // The first attempt is called off in the dialog, and that must send nothing that blocks the
    // account.
    await block.click();
    await dialog(page)
      .getByRole('button', { name: /^(Anuluj|Zamknij)$/ })
      .last()
      .click();
    await expect(dialog(page)).toBeHidden();
    await control.failNext('user/time_block/', { method: 'POST', status: 400, body: { error_message: 'Nie teraz.' } });
    // The first round meets the armed refusal, reads its text and closes the dialog. The second
    // has no text to expect, so it leaves the loop right after confirming, with the answer still
    // to be checked below.
    for (const answer of ['Nie teraz.', undefined]) {
      await block.click();
      await dialog(page).getByRole('button', { name: 'Zablokuj konto' }).click();
      if (!answer) break;
      await expect(dialog(page)).toContainText(answer);
      await closeDialog(page);
    }
    // Only this address is expected to show the success and the end of the block in dialogs. Both
    // addresses must end on the home page, logged out.
    if (address === 'samowykluczenie') {
      await expect(dialog(page)).toContainText('success');
      await expect(dialog(page)).toContainText('Konto jest zablokowane do', { timeout: 15_000 });
      await dialog(page).getByRole('button', { name: 'ok' }).click();
    }
    await expect(page.locator('page-home')).toBeVisible();
    await page.getByRole('button', { name: /^login$/i }).click();
    await sendPassword(page, 'gracz');
    await expect(page.getByRole('alert')).toContainText('Konto jest zablokowane do');
  });

test('the bonus queue keeps its page in the address, and a bonus is cancelled once although the answer is lost', async ({
  open,
  page,
  control,
}) => {
  await logInByRequest(page, 'premia');
  await open('/pl/ustawienia/saldo-i-bonusy?bonus-queue-page=2');
  const queue = page.locator('bonus-queue');
  const rows = queue.locator('.actions');
  // The queue holds 12 bonuses at 10 to a page, so page 2 shows 2 rows and page 1 shows 10.
  await expect(rows).toHaveCount(2);
  await queue.getByRole('link', { name: 'Poprzedni' }).click();
  await expect(rows).toHaveCount(10);
  await goBack(page);
  await expect(rows).toHaveCount(2);
  // The first round leaves 1 row on page 2. The second leaves 0, so the queue must fall back to
  // page 1, and rest || 10 then expects 10 rows. A bonus cancelled twice by the lost answer or the
  // double tap would upset these counts.
  for (const rest of [1, 0]) {
    await control.failNext('cancel-user-bonus-queue-item', { processed: true, cut: true });
    await queue.getByRole('button', { name: 'Anuluj' }).first().click();
    await expect(dialog(page)).toContainText(/Środki realne \d+,00 PLN/);
    await tapTwice(dialog(page).getByRole('button', { name: 'Tak' }), 200);
    await expect(rows).toHaveCount(rest || 10);
  }
  await expect(queue).toContainText('Wszystkie wyniki : 10, 1 z 1');
});

test('messages are paged, read and deleted, and the next player sees only his own', async ({ open, page, control }) => {
  await control.setSwitches({ idempotencyKeys: false });
  await logInByRequest(page);
  // The first load of the inbox fails, so the list can appear only through the retry button.
  await control.failNext('inbox/me/', { status: 500 });
  await open('/pl/ustawienia/inbox');
  await page.getByRole('button', { name: 'Spróbuj ponownie' }).click();
  const messages = page.getByRole('article');
  await expect(page.getByText('Nowa', { exact: true })).toHaveCount(4);
  await page.getByRole('button', { name: 'Następny' }).click();
  await expect(page.getByText('2 z 3')).toBeVisible();
  await page.getByRole('button', { name: 'Następny' }).click();
  await expect(messages).toHaveCount(5);
  // Each page of messages is a step in the history: two steps back lead from page 3 to page 1.
  await goBack(page);
  await goBack(page);
  await expect(page.getByText('1 z 3')).toBeVisible();

  await messages.first().getByRole('link').click();
  await page.getByRole('button', { name: 'wykasuj' }).click();
  // This deletion fails, so the message must stay open for a second attempt. Limiting the failure
  // to DELETE leaves reads of the inbox alone.
  await control.failNext('inbox/me/', { method: 'DELETE', status: 500 });
  await dialog(page).getByRole('button', { name: 'Tak' }).click();
  await expect(page.getByText(UNKNOWN)).toBeVisible();
  await page.getByRole('button', { name: 'wykasuj' }).click();
  await dialog(page).getByRole('button', { name: 'Tak' }).click();
  // Of the 4 new messages one has been opened and deleted, so 3 remain, however often the deletion
  // was tried.
  await expect(page.getByText('Nowa', { exact: true })).toHaveCount(3);

  await logOut(page);
  await expect(page.locator('page-home')).toBeVisible();
  // The second player logs in within the same browser and has no messages, so anything shown here
  // would be left over from the first.
  await logInByRequest(page, 'premia');
  await open('/pl/ustawienia/inbox');
  await expect(page.getByText('Skrzynka odbiorcza jest pusta')).toBeVisible();
});
