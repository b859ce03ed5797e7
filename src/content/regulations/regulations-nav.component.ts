/*
 * Keeps two independent states for the table of contents: whether it is open, and which chapter
 * was tapped last. Opening or closing it leaves the chapter as it is, and choosing a chapter
 * doesn't close it.
 */
import { Component, input, signal } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { CmsPageItem } from '../../core/content/documents';
import { RegulationsType } from '../../records/account.enums';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

/**
 * These must match the paths in `regulationsRoutes`. The `Record` type makes the compiler demand
 * an address for each new `RegulationsType`.
 */
const ADDRESSES: Record<RegulationsType, string> = {
  [RegulationsType.main]: '/pl/regulamin/start',
  [RegulationsType.special]: '/pl/regulamin/zasady-specjalne',
};

/** The table of contents of a long document, above the bottom bar. It stays open after a tap on a chapter. */
@Component({
  selector: 'regulations-nav',
  imports: [RouterLink, TapOnceDirective],
  templateUrl: './regulations-nav.component.html',
  styleUrl: './regulations-nav.component.css',
  host: { class: 'qv-night', '[class.is-show]': '!isCollapsed()' },
})
export class RegulationsNavComponent {
  readonly regulations = input.required<readonly CmsPageItem[]>();
  readonly type = input.required<RegulationsType>();
  protected readonly isCollapsed = signal(true);
  /**
   * Counted from 0 and changed just by `onClick`. Scrolling or a new list of chapters doesn't move
   * it.
   */
  protected readonly currentIndex = signal(0);

  protected get address(): string {
    return ADDRESSES[this.type()];
  }

  toggleCollapse(): void {
    this.isCollapsed.update((isCollapsed) => !isCollapsed);
  }
  onClick(index: number): void {
    this.currentIndex.set(index);
  }
}
