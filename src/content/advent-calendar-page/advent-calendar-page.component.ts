import {
  Component,
  DOCUMENT,
  DestroyRef,
  type ElementRef,
  afterRenderEffect,
  computed,
  inject,
  linkedSignal,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { Router } from '@angular/router';
import { catchError, combineLatest, of, tap } from 'rxjs';
import type { CmsAdventCalendarBox, CmsAdventCalendarContent } from '../../core/content/documents';
import { onAppResume } from '../../core/live/on-app-resume';
import { HtmlPipe } from '../../ui/pipes/html.pipe';
import { LoadingStateComponent } from '../../ui/views/loading-state.component';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';
import { ContentTextComponent } from '../page/content-text.component';
import { readingTexts } from '../page/reading-texts';

const DAYS = 24;
const PAGE_CLASS = 'advent-calendar-page';

/** Index of the last calendar window that is open. The operator decides which windows are open, not the date. */
const lastOpen = (boxes: readonly CmsAdventCalendarBox[] = []): number =>
  boxes.findLastIndex(({ active }) => active === 'true');

@Component({
  selector: 'advent-calendar-page',
  imports: [ContentTextComponent, HtmlPipe, LoadingStateComponent, TapOnceDirective],
  templateUrl: './advent-calendar-page.component.html',
  styleUrls: ['../page/full-page.css', './advent-calendar-page.component.css'],
})
export class AdventCalendarPageComponent {
  private readonly router = inject(Router);

  /**
   * The calendar's title and its terms and conditions, from the last successful load. They are shown if the next load
   * fails.
   */
  private lastTexts: CmsAdventCalendarContent[] = [];
  protected readonly calendar = readingTexts((cmsService) =>
    combineLatest([
      cmsService.getAdventCalendarContent().pipe(
        tap((texts) => (this.lastTexts = texts)),
        catchError(() => of(this.lastTexts)),
      ),
      cmsService.getAdventCalendar(),
    ]),
  );
  protected readonly contents = computed(() => this.calendar.value()?.[0]);
  protected readonly boxes = computed(() => this.calendar.value()?.[1]);
  /** Labels for the days that the operator hasn't added to the calendar yet. */
  protected readonly fakeBoxes = computed(() => {
    const listed = this.boxes()?.length;
    return listed === undefined
      ? []
      : Array.from({ length: Math.max(0, DAYS - listed) }, (_, index) => String(listed + index + 1).padStart(2, '0'));
  });
  private readonly newest = computed(() => lastOpen(this.boxes()));
  /** Index of the shown calendar window. The player's choice is kept until a new window opens. */
  protected readonly activeIndex = linkedSignal(() => this.newest());
  protected readonly offer = computed(() => this.boxes()?.[this.activeIndex()]);
  protected readonly shownTerms = signal<CmsAdventCalendarContent | undefined>(undefined);

  private readonly strip = viewChild<ElementRef<HTMLElement>>('strip');
  private readonly elements = viewChildren<ElementRef<HTMLElement>>('box');

  constructor() {
    onAppResume(() => this.calendar.reload());
    const { classList } = inject(DOCUMENT).body;
    classList.add(PAGE_CLASS);
    inject(DestroyRef).onDestroy(() => classList.remove(PAGE_CLASS));
    afterRenderEffect(() => {
      const element = this.elements()[this.activeIndex()]?.nativeElement;
      if (element) this.scrollToItem(element);
    });
  }

  activeBox(box: CmsAdventCalendarBox, index: number): void {
    if (box.active === 'true') this.activeIndex.set(index);
  }

  navigate(path: string | undefined): void {
    if (path) void this.router.navigateByUrl(path);
  }

  toggleTabActive(content: CmsAdventCalendarContent): void {
    this.shownTerms.update((shown) => (shown === content ? undefined : content));
  }

  /** Centres a calendar window in the strip without scrolling the page. */
  private scrollToItem(element: HTMLElement): void {
    const strip = this.strip()?.nativeElement;
    if (!strip) return;
    const [item, frame] = [element.getBoundingClientRect(), strip.getBoundingClientRect()];
    strip.scrollTo({
      left: item.left - frame.left + strip.scrollLeft - (frame.width - item.width) / 2,
      top: 0,
      behavior: 'instant',
    });
  }
}
