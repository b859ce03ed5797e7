import { Component, DestroyRef, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { LeapService, type VirtualSportData } from './leap.service';

/** The lottery's page. It stays empty, because this app can't show the lottery. */
@Component({ selector: 'preloaded-virtual-sports', template: '' })
export class PreloadedVirtualSportsComponent {
  constructor() {
    const { showPreloaded } = inject(LeapService);
    const { id = null } = inject(ActivatedRoute).snapshot.data as VirtualSportData;
    showPreloaded.next(id);
    inject(DestroyRef).onDestroy(() => showPreloaded.next(null));
  }
}
