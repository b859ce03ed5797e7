import { DOCUMENT, InjectionToken, Service, inject } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { plainStorage } from '../../core/device/plain-storage';
import { type GeoArea, isAllowed } from './geo-areas';

export interface GeoBlockingConfig {
  /** Milliseconds between two checks of the position. */
  checkLocationInterval: number;
  /**
   * The app may be used only where all these areas overlap. If the list is empty, the app works everywhere and never
   * requests the position.
   */
  allow: readonly GeoArea[];
  /** Whether the app stays usable when the position can't be determined. */
  allowIfDeny?: boolean;
}
export const GeoBlockingConfig = new InjectionToken<GeoBlockingConfig>('GeoBlockingConfig');

const STORED = 'geolocationAvailable';

@Service()
export class GeoBlockingService {
  readonly blockApp$ = new BehaviorSubject(false);
  readonly available$ = new BehaviorSubject(true);
  readonly geolocationAvailable$ = new BehaviorSubject(false);

  private readonly config = inject(GeoBlockingConfig);
  private readonly document = inject(DOCUMENT);

  constructor() {
    if (!this.doYouNeedToCheckTheLocation()) return;
    const holdStill = (event: Event) => this.blockApp$.value && event.preventDefault();
    this.document.addEventListener('touchmove', holdStill, { passive: false });
    setInterval(
      () => this.geolocationAvailable$.value && this.checkCurrentPosition(),
      this.config.checkLocationInterval,
    );
    if (this.parseStorage(plainStorage.read(STORED))) this.checkCurrentPosition();
    else this.blockApp$.next(true);
  }

  doYouNeedToCheckTheLocation(): boolean {
    return this.config.allow.length > 0;
  }

  parseStorage(text: string | null): boolean {
    return text === 'true';
  }

  checkCurrentPosition(): void {
    navigator.geolocation.getCurrentPosition(
      ({ coords }) => {
        plainStorage.write(STORED, 'true');
        const allowed = isAllowed(this.config.allow, [coords.longitude, coords.latitude]);
        this.geolocationAvailable$.next(true);
        this.blockApp$.next(!allowed);
        this.available$.next(allowed);
      },
      () => {
        plainStorage.write(STORED, 'false');
        this.blockApp$.next(!this.config.allowIfDeny);
        this.geolocationAvailable$.next(false);
      },
    );
  }
}
