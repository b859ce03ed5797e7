import { DatePipe } from '@angular/common';
import { Component, DestroyRef, inject, signal } from '@angular/core';
import { ServerClock } from '../../../core/requests/server-clock.service';

@Component({
  selector: 'tv-clock',
  imports: [DatePipe],
  template: `
    <img src="images/uploads/tv/logo.png" alt="" />
    <p>
      <b>{{ date() | date: 'mediumTime' }}</b> {{ date() | date: 'dd.MM.y' }}
    </p>
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      align-content: center;
      gap: var(--qv-2);
      white-space: nowrap;
    }
    img {
      height: 1.625rem;
    }
    p {
      color: var(--qv-ink-2);
    }
    b {
      margin-right: var(--qv-2);
      font-weight: var(--qv-bold);
      color: var(--qv-ink);
    }
  `,
})
export class TvClockComponent {
  private readonly clock = inject(ServerClock);
  protected readonly date = signal(this.clock.now());

  constructor() {
    const timer = setInterval(() => this.date.set(this.clock.now()), 1000);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
  }
}
