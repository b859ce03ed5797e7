import { Component, DestroyRef, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { LeapService, type VirtualSportData } from './leap.service';

/** The page of a game that is shown elsewhere: it is empty, and says which game that is for as long as it is open. */
@Component({ selector: 'preloaded-virtual-sports', template: '' })
export class PreloadedVirtualSportsComponent {
  constructor() {
    const { showPreloaded } = inject(LeapService);
    const { id = null } = inject(ActivatedRoute).snapshot.data as VirtualSportData;
    showPreloaded.next(id);
    inject(DestroyRef).onDestroy(() => showPreloaded.next(null));
  }
}
