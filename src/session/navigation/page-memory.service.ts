import { DestroyRef, Service, type WritableSignal, inject, signal } from '@angular/core';
import {
  GuardsCheckEnd,
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  Router,
  UrlSerializer,
} from '@angular/router';
import { pageOf } from '../../core/dialogs/dialog-address';
import { NavigationDirectionService } from './navigation-direction.service';

interface PageRecord {
  address: string;
  /** How many pixels the page was scrolled down when it was left. */
  top: number;
  choices: Map<string, unknown>;
}

const MOST_PAGES = 50;
const STORE = 'pages';

/** Remembers each page's scroll position and the player's choices on it, and restores them when he goes back. */
@Service()
export class PageMemoryService {
  private readonly serializer = inject(UrlSerializer);
  private readonly direction = inject(NavigationDirectionService);
  private readonly pages = new Map(readPages().map((page) => [page.address, page]));
  /** The page that the player is leaving. If the next page can't be opened, this page becomes `present` again. */
  private left?: PageRecord;
  /** What is remembered about the current page. It is set just before the page's components are created. */
  present: PageRecord = { address: '', top: 0, choices: new Map() };

  constructor() {
    // A reload or a visit to a bank's page restarts the app but keeps the browser's history. So scroll positions and
    // choices must be stored.
    addEventListener('pagehide', () => keepPages([...this.pages.values()]));
    inject(Router).events.subscribe((event) => {
      if (event instanceof GuardsCheckEnd && event.shouldActivate) this.enter(event.urlAfterRedirects);
      else if (event instanceof NavigationEnd) this.left = undefined;
      else if ((event instanceof NavigationError || event instanceof NavigationCancel) && this.left)
        this.present = this.left;
    });
  }

  private enter(url: string): void {
    const address = pageOf(this.serializer, url);
    this.left = this.present;
    if (address === this.present.address) return;
    // Reading `scrollY` forces the browser to lay out the page. At the start of the app that would be wasted time.
    if (this.present.address) this.present.top = scrollY;
    const known = this.direction.isSteppingBack ? this.pages.get(address) : undefined;
    this.present = known ?? { address, top: 0, choices: new Map() };
    this.pages.delete(address);
    this.pages.set(address, this.present);
    const [oldest] = this.pages.keys();
    if (this.pages.size > MOST_PAGES && oldest !== undefined) this.pages.delete(oldest);
  }
}

function readPages(): PageRecord[] {
  try {
    const pages = JSON.parse(sessionStorage.getItem(STORE) ?? '[]') as (PageRecord & {
      choices: [string, unknown][];
    })[];
    return pages.map((page) => ({ ...page, choices: new Map(page.choices) }));
  } catch {
    return [];
  }
}

function keepPages(pages: readonly PageRecord[]): void {
  try {
    sessionStorage.setItem(STORE, JSON.stringify(pages.map((page) => ({ ...page, choices: [...page.choices] }))));
  } catch {
    // The tab's storage is full or blocked. So after a reload of the app, going back shows a page from its top.
  }
}

/**
 * Returns a signal for a choice on the page, such as a list's sport. Going back to the page restores the choice. `name`
 * must be unique on the page.
 */
export function keptChoice<T>(name: string, first: T): WritableSignal<T> {
  const { choices } = inject(PageMemoryService).present;
  const choice = signal(choices.has(name) ? (choices.get(name) as T) : first);
  inject(DestroyRef).onDestroy(() => choices.set(name, choice()));
  return choice;
}
