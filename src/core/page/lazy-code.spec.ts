import { TestBed } from '@angular/core/testing';
import { SnackbarService } from '../messages/snackbar.service';
import { lazyCode } from './lazy-code';
import { NewerReleaseService } from './newer-release.service';

it('lazy code loads once, reports a failure after a tap, and tries again by itself or at the next tap', async () => {
  const answers = [false, false, true];
  const load = vi.fn(() => (answers.shift() ? Promise.resolve('code') : Promise.reject(new TypeError('offline'))));
  const messages: string[] = [];
  TestBed.inject(SnackbarService)
    .getMessage()
    .subscribe(({ content }) => messages.push(content));
  const code = TestBed.runInInjectionContext(() => lazyCode(load));

  const prepared = code.prepare();
  expect(await Promise.all([code.loadForTap(), code.loadForTap()])).toEqual([null, null]);
  expect([load.mock.calls.length, messages]).toEqual([1, ['connection-problem', 'connection-problem']]);
  expect(await code.loadForTap()).toBeNull();

  dispatchEvent(new Event('online'));
  await prepared;
  expect([code.loaded(), await code.loadForTap(), load.mock.calls.length, messages.length]).toEqual([
    'code',
    'code',
    3,
    3,
  ]);
});

it('reloads the app for missing code that the page shows, never for code that is only preloaded', async () => {
  const take = vi.spyOn(TestBed.inject(NewerReleaseService), 'reloadIfOutdated').mockResolvedValue(true);
  const load = vi.fn().mockRejectedValueOnce(new TypeError('gone')).mockResolvedValueOnce('code');
  const prepared = TestBed.runInInjectionContext(() => lazyCode(load)).prepare();
  await new Promise((resolve) => setTimeout(resolve));
  dispatchEvent(new Event('online'));
  await prepared;
  expect(take).not.toHaveBeenCalled();

  await TestBed.runInInjectionContext(() => lazyCode(() => Promise.reject(new TypeError('gone')))).show();
  expect(take).toHaveBeenCalledOnce();
});
