import type { Page } from '@playwright/test';
import { Gateway } from './support/gateway.ts';
import { sendPassword } from './support/log-in.ts';
import {
  ADAM,
  Registration,
  ZOFIA,
  offerRegistration,
  sendCode,
  sendFirstStep,
  sendSecondStep,
} from './support/registration.ts';
import { expect, test as base } from './support/test.ts';

const test = base.extend<{ gateway: Gateway }>({
  gateway: async ({ operator }, use) => {
    const gateway = new Gateway(operator.url);
    await gateway.open();
    await use(gateway);
    gateway.close();
  },
  baseURL: async ({ gateway }, use) => use(gateway.url),
});

const EXPIRED = 'Rejestracja wygasła. Zacznij od początku.';
const MAY_BE_OPEN = 'Twoje konto może być już założone.';
const FIRST_STEP = /^POST .*register\/basic/;

const press = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name }).last().click();
const openRegistration = (page: Page) => new Registration(page).open();
const loginOf = async ({ request }: Page) =>
  ((await (await request.get('/user-api/user/info/')).json()) as { login: string }).login;

async function endsInOwnAccount(page: Page): Promise<void> {
  await sendCode(page);
  await expect(page.getByText('Twoje konto użytkownika jest już gotowe')).toBeVisible();
  expect(await loginOf(page)).toBe(ZOFIA.login);
}

test('a registration in a new tab closes the one that somebody has left open', async ({ page, open, context }) => {
  await open();
  await openRegistration(page);
  await new Registration(page, ADAM).fillAll();
  await expect(page.getByText('48500600999')).toBeVisible();

  const hers = await context.newPage();
  await hers.goto('/#/pl');
  await openRegistration(hers);
  await press(hers, 'Nowa rejestracja');
  await expect(page.getByRole('dialog')).toContainText(EXPIRED);
  await expect(page.getByText('48500600999')).toHaveCount(0);
  await new Registration(hers).fillAll();
  await expect(hers.getByText('48500600701')).toBeVisible();

  await hers.goto('about:blank');
  await hers.goto('/#/pl(modal:register)');
  await press(hers, 'Dokończ rozpoczętą');
  await endsInOwnAccount(hers);
});

test('an empty form in another tab neither ends a registration nor is ended by it', async ({ open, context }) => {
  const page = await open();
  const hers = new Registration(page);
  await hers.open();
  await hers.fillPerson();

  const other = await context.newPage();
  const empty = new Registration(other, ADAM);
  await other.goto('/#/pl(modal:register)');
  await expect(empty.field('imię:')).toBeVisible();
  await hers.fillDocuments();
  await hers.fillRest('85120312343');
  await expect(page.getByText('48500600701')).toBeVisible();

  await empty.fillAll();
  await expect(other.getByText('48500600999')).toBeVisible();
  await expect(page.getByRole('dialog')).toContainText(EXPIRED);
});

test.describe('when somebody closes the registration before his first step is answered', () => {
  const leave = async (page: Page, gateway: Gateway) => {
    const held = gateway.hold(FIRST_STEP);
    await openRegistration(page);
    await sendFirstStep(page, ADAM);
    await held;
    await press(page, 'Zamknij');
    return held;
  };
  test.beforeEach(({ page }) => offerRegistration(page, 'TwoSteps'));

  test("the next person's first step waits for that answer", async ({ page, open, gateway }) => {
    const his = await leave(await open(), gateway);
    await openRegistration(page);
    await sendFirstStep(page, ZOFIA);
    await page.waitForTimeout(1_000);
    await expect(page.getByText('Step 2/2')).toBeHidden();
    await his.letThrough();
    await sendSecondStep(page, ZOFIA);
    await endsInOwnAccount(page);
  });

  test("and that request arrives after the next person's, she doesn't complete his registration", async ({
    page,
    open,
    gateway,
    control,
  }) => {
    await control.setSwitches({ idempotencyKeys: false });
    const his = await leave(await open(), gateway);
    his.timeOut();
    await openRegistration(page);
    await sendFirstStep(page, ZOFIA);
    await expect(page.getByText('Step 2/2')).toBeVisible();
    await his.letThrough();
    await sendSecondStep(page, ZOFIA);
    await endsInOwnAccount(page);
  });

  test("a login doesn't resume a registration that his may still replace", async ({ page, open, gateway }) => {
    const logIn = async () => {
      await page.getByRole('button', { name: /^login$/i }).click();
      await sendPassword(page, ZOFIA.login);
    };
    await openRegistration(await open());
    await sendFirstStep(page, ZOFIA);
    await expect(page.getByText('Step 2/2')).toBeVisible();
    await press(page, 'Zamknij');
    await logIn();
    await expect(page.getByText('Step 2/2')).toBeVisible();
    await press(page, 'Zamknij');

    const his = gateway.hold(FIRST_STEP);
    await openRegistration(page);
    await press(page, 'Nowa rejestracja');
    await sendFirstStep(page, ADAM);
    await his;
    await press(page, 'Zamknij');
    await logIn();
    await expect(page.getByRole('dialog')).toContainText(EXPIRED);
  });
});

for (const when of ['before', 'after'])
  test(`somebody's login, given up ${when} the next person's first step, doesn't make her complete his registration`, async ({
    page,
    open,
    gateway,
  }) => {
    await offerRegistration(page, 'TwoSteps');
    await openRegistration(await open());
    await sendFirstStep(page, ADAM);
    await expect(page.getByText('Step 2/2')).toBeVisible();
    // Simulates that Adam started his registration on another device.
    await page.context().clearCookies();
    await open();
    const his = gateway.hold(/^POST .*user\/login/);
    const giveUpLogin = async (tab: Page) => {
      await tab.getByRole('button', { name: /^login$/i }).click();
      await sendPassword(tab, ADAM.login);
      await his;
      await press(tab, 'Zamknij');
    };

    if (when === 'before') await giveUpLogin(page);
    await openRegistration(page);
    await sendFirstStep(page, ZOFIA);
    await expect(page.getByText('Step 2/2')).toBeVisible();
    if (when === 'after') {
      const other = await page.context().newPage();
      await other.goto('/');
      await giveUpLogin(other);
    }
    await (await his).letThrough();
    await sendSecondStep(page, ZOFIA);
    await endsInOwnAccount(page);
  });

test.describe('the right code', () => {
  const toCode = async (page: Page) => {
    await openRegistration(page);
    await sendFirstStep(page, ZOFIA);
    await sendSecondStep(page, ZOFIA);
  };
  test.beforeEach(({ page }) => offerRegistration(page, 'TwoSteps'));

  test('leads to the login when its answer is lost, without idempotency keys', async ({ page, open, control }) => {
    await control.setSwitches({ idempotencyKeys: false });
    await toCode(await open());
    await control.failNext('register/sms_verification/', { method: 'POST', processed: true, drop: true });
    await sendCode(page);
    await expect(page.getByRole('dialog')).toContainText(MAY_BE_OPEN);
    await press(page, 'Zaloguj się');
    await sendPassword(page, ZOFIA.login);
    await expect.poll(() => loginOf(page)).toBe(ZOFIA.login);
  });

  test('logs nobody in once its dialog is closed', async ({ page, open, gateway }) => {
    await toCode(await open());
    const code = gateway.hold(/^POST .*sms_verification/);
    await sendCode(page);
    await code;
    await press(page, 'Zamknij');
    await expect(page.getByText(MAY_BE_OPEN)).toBeVisible();
    await (await code).letThrough();
    expect(await loginOf(page)).toBeFalsy();
  });
});
