import { Component, DestroyRef, effect, inject } from '@angular/core';
import { DisplayLink } from '../../session/ports';
import { SingleMatchViewComponent, singleMatchViewParts } from './single-match-view.component';

/** The match page of a shop terminal. While it is open, the terminal's top display shows the match's tracker. */
@Component({
  selector: 'single-match-terminal-view',
  imports: singleMatchViewParts,
  templateUrl: './single-match-view.component.html',
  styleUrl: './single-match-view.component.css',
})
export class SingleMatchTerminalViewComponent extends SingleMatchViewComponent {
  /**
   * What the customer has chosen to see at the top of the match page. It isn't stored, because it must not affect the
   * next customer.
   */
  private view: string | null = null;

  constructor() {
    super();
    const display = inject(DisplayLink);
    const showDefault = () => display.send(JSON.stringify({ action: 'video' }));
    let isFollowed = false;
    effect(() => {
      const match = this.trackedMatch();
      if (match) display.send(JSON.stringify({ action: 'match', data: { match } }));
      else if (isFollowed) showDefault();
      isFollowed = !!match;
    });
    inject(DestroyRef).onDestroy(showDefault);
  }

  protected override keepView(label: string): void {
    this.view = label;
  }

  protected override keptView(): string | null {
    return this.view;
  }
}
