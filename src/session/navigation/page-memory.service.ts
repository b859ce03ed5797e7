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

/**
 * Remembers what a step back restores: how far the page was scrolled, and what was chosen on it. After a step forward a
 * page starts from scratch.
 */
@Service()
export class PageMemoryService {
  private readonly serializer = inject(UrlSerializer);
  private readonly direction = inject(NavigationDirectionService);
  private readonly pages = new Map(readPages().map((page) => [page.address, page]));
  /** The page that is being left. It is the present page again if the next one can't be opened. */
  private left?: PageRecord;
  /** What is remembered of the current page. It is set just before the page's components are created. */
  present: PageRecord = { address: '', top: 0, choices: new Map() };

  constructor() {
    // Scroll positions and choices are stored for a reload, and for the way to a bank's page and back: both restart the
    // app but keep the browser's history.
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
    // Reading `scrollY` makes the browser lay the page out, which is wasted before the first page has anything on it.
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
    // The tab's storage is full or refused: after a reload a step back begins at the page's top.
  }
}

/** A choice on a page, such as the sport of a list, that a step back restores. `name` must be unique on the page. */
export function keptChoice<T>(name: string, first: T): WritableSignal<T> {
  const { choices } = inject(PageMemoryService).present;
  const choice = signal(choices.has(name) ? (choices.get(name) as T) : first);
  inject(DestroyRef).onDestroy(() => choices.set(name, choice()));
  return choice;
}
