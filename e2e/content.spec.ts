import type { Locator, Page } from '@playwright/test';
import { callOperation } from './support/app-objects.ts';
import { sendPassword } from './support/log-in.ts';
import { expect, test } from './support/test.ts';

const pressBack = (page: Page) => page.evaluate(() => document.dispatchEvent(new Event('backbutton')));
const heading = (page: Page, name: string | RegExp) => page.locator('main').getByRole('heading', { level: 1, name });
const problem = (page: Page) => page.getByRole('alert').filter({ hasText: 'Problemy z połączeniem' });
/**
 * Distance of the element from the top of the screen, in pixels. `NaN` while the element is missing, so that
 * `expect.poll` tries again.
 */
const topOf = async (part: Locator) => (await part.boundingBox())?.y ?? NaN;

test('every menu entry about the operator opens a page with words on it', async ({ open }) => {
  const page = await open();
  const sideMenu: [entry: string, heading: RegExp][] = [
    ['wypłata', /Wcześniejsza wypłata/],
    ['promocje', /promocje/],
    ['Kalendarz adwentowy', /Codziennie jedno okienko/],
    ['Graj odpowiedzialnie', /odpowiedzialna gra/],
    ['pomoc', /Pomoc/],
    ['Jak grać?', /Jak grać/],
    ['regulamin', /regulamin/],
    ['O nas', /O nas/],
    ['faq', /faq/],
    ['Sporty wirtualne', /Sporty wirtualne/],
  ];
  const quickMenu = ['promocje', 'regulamin', 'Sporty wirtualne'];
  const isFull = async (name: RegExp) => {
    await expect(heading(page, name)).toBeVisible();
    await expect.poll(async () => (await page.locator('main').innerText()).length).toBeGreaterThan(60);
    await expect(problem(page)).toHaveCount(0);
  };
  for (const [entry, name] of sideMenu) {
    await page.getByRole('button', { name: 'menu', exact: true }).click();
    const drawer = page.locator('.qv-nav');
    await drawer.locator('a, button').filter({ hasText: new RegExp(`^\\s*${entry.replace('?', '\\?')}\\s*$`) }).click(); // prettier-ignore
    await isFull(name);
  }
  for (const entry of quickMenu) {
    await page.getByRole('navigation', { name: 'Szybkie menu' }).getByText(entry).click();
    await isFull(new RegExp(entry));
  }
});

test('a link opens the rules at its paragraph, and so does every tap in their table of contents', async ({ open }) => {
  const page = await open('/en/regulations-amendments');
  await page.getByRole('link', { name: 'Reklamacje' }).click();
  const header = page.locator('.qv-header');
  const below = async (name: string) => {
    const part = page.getByRole('heading', { level: 2, name });
    await expect(part).toBeInViewport();
    await expect
      .poll(async () => (await topOf(part)) - (await header.boundingBox())!.height, { message: name })
      .toBeGreaterThanOrEqual(0);
    return topOf(part);
  };
  await below('Reklamacje');

  await page.getByRole('button', { name: 'Dodatkowa nawigacja' }).click();
  const entry = page.locator('regulations-nav').getByRole('link', { name: 'Kursy' });
  await entry.click();
  const place = await below('Kursy');
  expect(place).toBeLessThan(80);
  await page.evaluate(() => scrollTo(0, 0));
  await expect(page.getByRole('heading', { level: 2, name: 'Kursy' })).not.toBeInViewport();
  await entry.click();
  await expect.poll(() => below('Kursy')).toBeCloseTo(place, 0);

  await pressBack(page);
  await expect(heading(page, 'Ostatnie zmiany w Regulaminie')).toBeVisible();
});

test('a document that is empty, malformed or fails to load says so', async ({ open, page, control }) => {
  const document = (key: string, body: unknown, status = 200) =>
    control.failNext(`mobile-${key}.json`, { status, body });
  await document('about-us', []);
  await open('/pl/o-nas');
  await expect(page.locator('main')).toContainText('Brak opisu');
  for (const [key, address, first] of [
    ['regulations', '/pl/regulamin', 'Postanowienia ogólne'],
    ['promotions', '/pl/promocje', 'Pakiet na początek'],
    ['privacy-policy', '/pl/polityka-prywatnosci', 'Twoje prawa'],
    ['calendar', '/pl/kalendarz-adwentowy', '06/24'],
  ] as const) {
    await document(key, { detail: 'no list' });
    await open(address);
    await expect(problem(page)).toBeVisible();
    await document(key, undefined, 500);
    await page.getByRole('button', { name: 'Spróbuj ponownie' }).click();
    await expect(problem(page)).toBeVisible();
    await page.getByRole('button', { name: 'Spróbuj ponownie' }).click();
    await expect(page.locator('main')).toContainText(first);
  }
});

test('promotions open the calendar at its latest window, the registration, and the promotion named in the address', async ({
  open,
}) => {
  let page = await open('/pl/promocje');
  await page.getByRole('link', { name: 'Kalendarz adwentowy' }).click();
  const window = page.getByRole('button', { name: '06/24' });
  await expect(window).toHaveAttribute('aria-pressed', 'true');
  await expect
    .poll(async () => {
      const box = (await window.boundingBox())!;
      return Math.abs(box.x + box.width / 2 - 195);
    })
    .toBeLessThan(3);
  await page.getByRole('button', { name: '03/24' }).click();
  await expect(page.getByRole('heading', { name: 'Dzień bez pośpiechu' })).toBeVisible();
  await pressBack(page);
  await expect(heading(page, 'promocje')).toBeVisible();

  await page.getByRole('link', { name: 'Pakiet na początek' }).click();
  await page.getByRole('button', { name: 'Zarejestruj się' }).first().click();
  await expect(page.getByRole('dialog')).toContainText(/rejestr/i);

  page = await open('/pl/promocje/kurs-tygodnia');
  await expect(page.getByRole('heading', { name: 'Wyższy kurs tygodnia' })).toBeVisible();
});

test('a virtual game fills the screen below dialogs, reloads after a login, and closes by its own button', async ({
  open,
}) => {
  const page = await open('/pl/sporty-wirtualne');
  await page.getByRole('link', { name: 'wirtualna piłka nożna' }).click();
  const game = page.frameLocator('#master-iframe');
  await expect(game.locator('#player')).toHaveText('Gość');
  expect(await page.locator('#master-iframe').boundingBox()).toEqual({ x: 0, y: 0, width: 390, height: 844 });

  // The game covers the login button. So the test opens the login dialog directly, as the app does when a session ends.
  await callOperation(page, 'navigateToLogin');
  await sendPassword(page, 'gracz');
  await page.getByRole('dialog', { name: 'Ustaw pin' }).getByRole('button', { name: 'Zamknij' }).click();
  await expect(game.locator('#player')).toHaveText('gracz');
  await game.getByRole('button', { name: 'Fala' }).click();
  await game.getByRole('button', { name: 'Wróć' }).click();
  await expect(page.locator('#master-iframe')).toHaveCount(0);
  await expect(heading(page, 'Sporty wirtualne')).toBeVisible();
  await pressBack(page);
  await expect(page.locator('#master-iframe')).toHaveCount(0);

  const asked = page.waitForResponse('**/games/start/**');
  await page.getByRole('navigation', { name: 'Szybkie menu' }).getByText('Sporty wirtualne').click();
  await page.getByRole('link', { name: 'wirtualny tenis' }).click();
  await asked;
  await expect(game.getByText('A. Wrona', { exact: true })).toBeVisible();
});

test('the dialog for new terms waits while the player reads them', async ({ open }) => {
  const page = await open('/pl/regulamin');
  const terms = page.getByRole('dialog', { name: 'POLITYKA PRYWATNOŚCI ZOSTAŁA ZAKTUALIZOWANA' });
  await page.getByRole('button', { name: /^login$/i }).click();
  await sendPassword(page, 'nowy');
  await expect(page.getByText('Stan konta').first()).toBeVisible();
  await page.getByRole('link', { name: 'Specjalne zakłady dla sportów' }).click();
  await expect(page.getByRole('heading', { name: 'Siatkówka' })).toBeVisible();
  await page.locator('regulations-list').getByRole('link', { name: 'Sporty wirtualne' }).scrollIntoViewIfNeeded();
  await expect(terms).toHaveCount(0);
  await page.locator('mobile-menu-bottom').getByRole('link', { name: 'Start' }).click();
  await expect(terms).toBeVisible();
});

test('the help page shows answers to common questions and opens the chat', async ({ open }) => {
  const page = await open('/pl/pomoc');
  const question = page.getByRole('button', { name: 'Jak zmienić limit?' });
  const answer = page.getByText('Niższy limit działa od razu.');
  await expect(answer).toBeHidden();
  await question.click();
  await answer.click();
  await expect(answer).toBeVisible();
  await question.click();
  await expect(answer).toBeHidden();
  await page.getByRole('button', { name: 'czat na żywo' }).click();
  await expect(page.getByRole('dialog', { name: 'Czat' })).toContainText('W czym możemy pomóc?');
  await page.getByRole('button', { name: 'Zamknij czat' }).click();
  await page.getByRole('link', { name: /wszystkie/ }).click();
  await expect(heading(page, 'faq')).toBeVisible();
});

test('a style sheet in an operator’s text applies to that text and nothing else', async ({ open, page }) => {
  const cover = 'position: fixed !important; inset: 0; z-index: 9999; background: white';
  const sheets = [
    '<!-- p.own { color: rgb(1, 2, 3) } --> body, h1, main { display: none }',
    '} } body { display: none } a {',
    '@import "/foreign.css"; @keyframes foreign {} @media all { @font-face { font-family: foreign; src: url(/foreign) } }',
    `:scope { contain: none !important; ${cover} } :scope::after { content: "Sesja wygasła"; ${cover} }`,
    'p::after { content: "\\3c/style>\\3c style>body { display: none }" } p { --open: /*',
  ];
  const content = `<p class="own">Własny</p>${sheets.map((sheet) => `<style>${sheet}</style>`).join('')}`;
  await page.route('**/*-regulations.json*', (route) => route.fulfill({ json: [{ title: 'Zasady', content }] }));
  await open('/pl/regulamin');

  await expect(page.locator('.own')).toHaveCSS('color', 'rgb(1, 2, 3)');
  expect((await page.locator('content-text style').allTextContents()).join()).not.toContain('foreign');
  await expect(heading(page, /regulamin/)).toBeVisible();
  await page.getByRole('button', { name: /^login$/i }).click();
  await expect(page.getByRole('dialog')).toBeVisible();
});
