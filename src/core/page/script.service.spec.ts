/*
 * Fires the script element's `onload` and `onerror` by hand to check that a failed script can be
 * registered and loaded again, while a loaded one isn't inserted twice.
 */
import { TestBed } from '@angular/core/testing';
import { ScriptService } from './script.service';

describe('ScriptService', () => {
  let scripts: ScriptService;
  const inserted = () => [...document.head.querySelectorAll<HTMLScriptElement>('script[src*="example"]')];

  beforeEach(() => (scripts = TestBed.inject(ScriptService)));
  afterEach(() => inserted().forEach((script) => script.remove()));

  it('loads an external script once, and again after a failure', async () => {
    scripts.addScript('tracker', 'https://example.test/a.js');
    const failed = scripts.load('tracker');
    // `load` inserts the element before it first waits, so the element is already in the head
    // here.
    inserted()[0]?.onerror?.('');
    expect(await failed).toEqual([{ script: 'tracker', loaded: false, status: 'Loaded' }]);

    // The new address is accepted only because the failure was awaited: an entry that is still
    // loading keeps its old address.
    scripts.addScript('tracker', 'https://example.test/b.js');
    const both = Promise.all([scripts.load('tracker'), scripts.load('tracker')]);
    expect(inserted()).toHaveLength(1);
    inserted()[0]?.onload?.(new Event('load'));
    expect((await both).flat().map(({ loaded }) => loaded)).toEqual([true, true]);
    expect(await scripts.load('tracker')).toEqual([{ script: 'tracker', loaded: true, status: 'Already Loaded' }]);
  });
});
