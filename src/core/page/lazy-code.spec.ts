import { TestBed } from '@angular/core/testing';
import { SnackbarService } from '../messages/snackbar.service';
import { lazyCode } from './lazy-code';

it('loads once, tells a tap of a failure, and tries again by itself or at the next tap', async () => {
  const answers = [false, false, true];
  const load = vi.fn(() => (answers.shift() ? Promise.resolve('code') : Promise.reject(new TypeError('offline'))));
  const told: string[] = [];
  TestBed.inject(SnackbarService)
    .getMessage()
    .subscribe(({ content }) => told.push(content));
  const code = TestBed.runInInjectionContext(() => lazyCode(load));

  const prepared = code.prepare();
  expect(await Promise.all([code.want(), code.want()])).toEqual([null, null]);
  expect([load.mock.calls.length, told]).toEqual([1, ['connection-problem', 'connection-problem']]);
  expect(await code.want()).toBeNull();

  dispatchEvent(new Event('online'));
  await prepared;
  expect([code.loaded(), await code.want(), load.mock.calls.length, told.length]).toEqual(['code', 'code', 3, 3]);
});
