import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { GeoBlockingService } from './geo-blocking.service';

/** Covers the app while the device is outside the allowed areas, or its position is unknown. */
@Component({
  selector: 'geo-blocking',
  template: `
    @if (blockApp()) {
      <section class="qv-state" role="alert">
        <img src="img/logo-big.svg" alt="Quorva" />
        @if (!available()) {
          <p>Aplikacja nie jest dostępna w Twoim kraju</p>
        }
        @if (!geolocationAvailable()) {
          <p>Zezwól na dostęp do lokalizacji aby sprawdzić dostępność aplikacji w kraju Twojego pobytu.</p>
          <button type="button" class="qv-btn qv-btn-main" (click)="onRequestPermissionClick()">
            Request permission
          </button>
        }
      </section>
    }
  `,
  styles: `
    section {
      position: fixed;
      z-index: var(--qv-z-loading);
      inset: 0;
      align-content: center;
      background: var(--qv-surface);
    }
    img {
      width: min(60vw, 16rem);
      margin-bottom: var(--qv-5);
    }
  `,
})
export class GeoBlockingComponent {
  private readonly geoBlockingService = inject(GeoBlockingService);
  protected readonly blockApp = toSignal(this.geoBlockingService.blockApp$);
  protected readonly available = toSignal(this.geoBlockingService.available$);
  protected readonly geolocationAvailable = toSignal(this.geoBlockingService.geolocationAvailable$);

  onRequestPermissionClick(): void {
    this.geoBlockingService.checkCurrentPosition();
  }
}
