import { HttpHeaders } from '@angular/common/http';
import { CacheStorageService } from './cache-storage.service';

describe('CacheStorageService', () => {
  const storage = new CacheStorageService();
  const entries = new Map<string, Response>();
  const answers = (body: unknown, status = 200) =>
    vi.stubGlobal('fetch', vi.fn().mockResolvedValue(new Response(JSON.stringify(body), { status })));

  beforeEach(() => {
    entries.clear();
    const cache = {
      put: async (key: string, response: Response) => {
        entries.delete(key);
        entries.set(key, response);
      },
      keys: async () => [...entries.keys()],
      delete: async (key: string) => entries.delete(key),
      match: async (key: string) => entries.get(key)?.clone(),
    };
    vi.stubGlobal('caches', { open: async () => cache });
  });
  afterEach(() => vi.unstubAllGlobals());

  it('keeps the last good answer of each address', async () => {
    await expect(storage.search('/a?x=1')).rejects.toThrow();
    answers([1]);
    await storage.cache('/a?x=1', { headers: new HttpHeaders({ 'Accept-Language': ['pl', 'en'] }) });
    expect(fetch).toHaveBeenCalledWith('/a?x=1', { headers: { 'Accept-Language': 'pl, en' } });
    answers({ error: 'busy' }, 503);
    await storage.cache('/a?x=1');
    expect(await storage.search('/a?x=1')).toEqual([1]);
    answers({ error: 'busy' });
    await storage.cache('/a?x=2');
    await expect(storage.search('/a?x=2')).rejects.toThrow();
  });

  it('removes the answers that were stored longest ago', async () => {
    for (let set = 0; set < 100; set++) {
      for (const address of ['/often', `/sports?ids=${set}`]) {
        answers([set]);
        await storage.cache(address);
      }
    }
    expect(entries.size).toBe(30);
    expect([await storage.search('/often'), await storage.search('/sports?ids=99')]).toEqual([[99], [99]]);
  });

  it('fails without a response cache', async () => {
    vi.unstubAllGlobals();
    for (const call of [storage.cache('/a'), storage.search('/a')])
      await expect(call).rejects.toThrow('Browser not support cache API');
  });
});
