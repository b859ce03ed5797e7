import { Component, type ElementRef, type OnInit, inject, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  NavigationStart,
  Router,
} from '@angular/router';
import { PageLoadingBarService } from '../../core/requests/page-loading-bar.service';

/** Thin bar at the upper edge of the page. It is visible during navigations and requests. */
@Component({
  selector: 'page-loading-bar',
  template: `<div #bar class="bar" aria-hidden="true"></div>`,
  styleUrl: './page-loading-bar.component.css',
})
export class PageLoadingBarComponent implements OnInit {
  private readonly loadingBarElement = viewChild.required<ElementRef<HTMLElement>>('bar');
  private readonly pageLoadingBarService = inject(PageLoadingBarService);
  private readonly events = inject(Router).events.pipe(takeUntilDestroyed());
  private readonly requests = this.pageLoadingBarService.shouldBeActivated.pipe(takeUntilDestroyed());

  ngOnInit(): void {
    this.events.subscribe((event) => {
      if (event instanceof NavigationStart) this.show();
      else if (
        event instanceof NavigationEnd ||
        event instanceof NavigationCancel ||
        event instanceof NavigationError ||
        event instanceof NavigationSkipped
      )
        this.hide();
    });
    this.requests.subscribe((active) => (active ? this.show() : this.hide()));
  }

  // Sets the style directly on the element, because running change detection for every request would be wasteful.
  private show(): void {
    this.loadingBarElement().nativeElement.style.opacity = '1';
  }
  private hide(): void {
    if (!this.pageLoadingBarService.shouldBeActivated.value) this.loadingBarElement().nativeElement.style.opacity = '0';
  }
}
