/*
 * Keeps the current selection in a field and announces a clearing through a plain `Subject`. That
 * replays nothing, so late subscribers must read the field.
 */
import { Service } from '@angular/core';
import { Subject } from 'rxjs';

/** What is ticked in the sports sidebar. */
export interface SidebarSelection {
  leagues: number[];
  matches: number[];
}

@Service()
export class SidebarSportsService {
  sidemenu: SidebarSelection = { leagues: [], matches: [] };
  readonly sidemenuChanged = new Subject<SidebarSelection>();

  clearAll(silent = false): void {
    // A new object, so a selection handed out earlier keeps its ids.
    this.sidemenu = { leagues: [], matches: [] };
    if (!silent) this.sidemenuChanged.next(this.sidemenu);
  }
}
