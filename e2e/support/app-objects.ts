import type { Page } from '@playwright/test';

/**
 * Calls an operation of the running app that no screen offers yet. The browser itself finds the object, so the app
 * needs no door for tests.
 */
export async function callOperation(page: Page, name: string, ...args: unknown[]): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  const { result: prototype } = await browser.send('Runtime.evaluate', { expression: 'Object.prototype' });
  const { objects } = await browser.send('Runtime.queryObjects', { prototypeObjectId: prototype.objectId! });
  const { exceptionDetails } = await browser.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    functionDeclaration: `function (name, args) {
      const owner = this.find((one) => name in one && !Object.hasOwn(one, name));
      owner[name](...args);
    }`,
    arguments: [{ value: name }, { value: args }],
  });
  await browser.detach();
  if (exceptionDetails) throw new Error(`no object with the operation ${name}`);
}
