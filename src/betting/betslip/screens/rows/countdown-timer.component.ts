import { Component, computed, effect, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ServerClock } from '../../../../core/requests/server-clock.service';

/** The countdown appears this many milliseconds before the match starts. */
const LIMIT = 12 * 60 * 60 * 1_000;
const MINUTE = 60;

const twoDigits = (number: number): string => String(number).padStart(2, '0');

/** Shows the hours and minutes until a match starts. */
@Component({
  selector: 'countdown-timer',
  template: `
    @if (timeLeft(); as time) {
      <span class="qv-when">Rozpoczęcie za: {{ time }}</span>
    }
  `,
})
export class CountdownTimerComponent {
  private readonly clock = inject(ServerClock);
  readonly startDate = input<string>();
  private readonly now = signal(this.clock.now());
  private readonly duration = computed(() => Date.parse(this.startDate() ?? '') - this.now());
  private readonly isNear = computed(() => this.duration() > 0 && this.duration() < LIMIT);

  protected readonly timeLeft = computed(() => {
    if (!this.isNear()) return undefined;
    const minutes = Math.ceil(Math.floor(this.duration() / 1_000) / MINUTE);
    return `${twoDigits(Math.floor(minutes / 60))}:${twoDigits(minutes % 60)}`;
  });

  constructor() {
    const readClock = () => this.now.set(this.clock.now());
    this.clock.corrected.pipe(takeUntilDestroyed()).subscribe(readClock);
    effect((onCleanup) => {
      if (!this.isNear()) return;
      const seconds = Math.floor(this.duration() / 1_000) % MINUTE || MINUTE;
      const timer = setTimeout(readClock, seconds * 1_000);
      onCleanup(() => clearTimeout(timer));
    });
  }
}
