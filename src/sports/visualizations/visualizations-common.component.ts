import { Component, DestroyRef, ElementRef, ViewEncapsulation, effect, inject, input } from '@angular/core';
import type { Match } from '../../records/match.model';
import { SoftnetService, type Tracker } from './softnet.service';

/** Where a match's tracker is drawn. */
@Component({
  selector: 'visualizations-common',
  template: '',
  // The tracker's frame is made outside the template.
  encapsulation: ViewEncapsulation.None,
  styles: `
    visualizations-common,
    visualizations-common > iframe {
      display: block;
      width: 100%;
      border: 0;
    }
    visualizations-common > iframe {
      height: 140px;
    }
  `,
})
export class VisualizationsCommonComponent {
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly softnetService = inject(SoftnetService);
  private readonly destroyed = inject(DestroyRef);
  private tracker?: Tracker;

  readonly match = input.required<Match>();

  constructor() {
    effect(() => {
      const match = this.match();
      if (match.livescoreproId || match.scoreframeId) void this.showTracker(match);
    });
    this.destroyed.onDestroy(() => this.tracker?.remove());
  }

  private async showTracker(match: Match): Promise<void> {
    // Without its tracker the page is still of use.
    const tracker = await this.softnetService.initialize(this.element, match).catch(() => undefined);
    // An earlier match's tracker may be the last one to be ready.
    if (this.destroyed.destroyed || match !== this.match()) {
      tracker?.remove();
      return;
    }
    this.tracker?.remove();
    this.tracker = tracker;
  }
}
