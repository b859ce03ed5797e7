import { DOCUMENT, Service, inject } from '@angular/core';

interface LoadedScript {
  script: string;
  loaded: boolean;
  status: 'Loaded' | 'Already Loaded';
}

interface Entry {
  address: string;
  id?: string;
  loading?: Promise<boolean>;
  isLoaded?: boolean;
}

/** Loads external scripts. A script that has loaded isn't loaded again. */
@Service()
export class ScriptService {
  private readonly document = inject(DOCUMENT);
  private readonly entries = new Map<string, Entry>();

  /**
   * Registers a script under the name that `load` expects. `id` becomes the id of the `<script>` element, which some
   * scripts look for.
   */
  addScript(name: string, address: string, id?: string): void {
    const entry = this.entries.get(name);
    if (!entry?.isLoaded && !entry?.loading) this.entries.set(name, { address, id });
  }

  load(...names: string[]): Promise<LoadedScript[]> {
    return Promise.all(names.map((name) => this.loadOne(name)));
  }

  private async loadOne(script: string): Promise<LoadedScript> {
    const entry = this.entries.get(script);
    if (entry?.isLoaded) return { script, loaded: true, status: 'Already Loaded' };
    if (!entry) return { script, loaded: false, status: 'Loaded' };
    // If two screens request the same script at the same time, it is inserted only once.
    entry.loading ??= this.insert(entry);
    entry.isLoaded = await entry.loading;
    entry.loading = undefined;
    return { script, loaded: entry.isLoaded, status: 'Loaded' };
  }

  private insert({ address, id }: Entry): Promise<boolean> {
    const element = this.document.createElement('script');
    return new Promise((resolve) => {
      element.onload = () => resolve(true);
      element.onerror = () => {
        element.remove();
        resolve(false);
      };
      if (id) element.id = id;
      element.src = address;
      this.document.head.append(element);
    });
  }
}
