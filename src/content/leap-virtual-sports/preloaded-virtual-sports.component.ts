import { Component, DestroyRef, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { LeapService, type VirtualSportData } from './leap.service';

/**
 * An empty page for a game that isn't shown in an iframe, such as the lottery. While the page is open, `showPreloaded`
 * contains the game's name.
 */
@Component({ selector: 'preloaded-virtual-sports', template: '' })
export class PreloadedVirtualSportsComponent {
  constructor() {
    const { showPreloaded } = inject(LeapService);
    const { id = null } = inject(ActivatedRoute).snapshot.data as VirtualSportData;
    showPreloaded.next(id);
    inject(DestroyRef).onDestroy(() => showPreloaded.next(null));
  }
}
