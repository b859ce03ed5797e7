import type { Page } from '@playwright/test';

/**
 * Calls a method of the running app directly. The browser finds the object with this method in the page's memory, so
 * the app needs no extra code for tests.
 */
export const callOperation = (page: Page, name: string, ...args: unknown[]): Promise<void> =>
  findObject(
    page,
    `function (name, args) {
      const owner = this.find((one) => name in one && !Object.hasOwn(one, name));
      owner[name](...args);
    }`,
    name,
    args,
  );

/** Changes an option that is fixed when the app is built, such as the kind of code on receipts. */
export const setOption = (page: Page, name: string, value: unknown): Promise<void> =>
  findObject(
    page,
    'function (name, value) { this.find((one) => Object.hasOwn(one, name))[name] = value; }',
    name,
    value,
  );

async function findObject(page: Page, functionDeclaration: string, name: string, value: unknown): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const { result: prototype } = await browser.send('Runtime.evaluate', { expression: 'Object.prototype' });
  const { objects } = await browser.send('Runtime.queryObjects', { prototypeObjectId: prototype.objectId! });
  const { exceptionDetails } = await browser.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    functionDeclaration,
    arguments: [{ value: name }, { value }],
  });
  await browser.detach();
  if (exceptionDetails) throw new Error(`no object with ${name}`);
}
