import { Service, inject } from '@angular/core';
import { Router } from '@angular/router';
import { native } from '../../native/bridge';
import { plainStorage } from '../../core/device/plain-storage';
import { VisibilityService } from '../../core/live/visibility.service';

const LAST_LOCATION = 'lastLocation';

/**
 * Tells the phone app when it goes to the background and when it comes back. Listens to the phone's native shell,
 * because the page's own events don't report that.
 */
@Service()
export class BackgroundReloadService extends VisibilityService {
  private readonly router = inject(Router);

  constructor() {
    super();
    this.watchResumePauseChange();
  }

  protected override watchVisibilityChange(): void {
    return;
  }

  private watchResumePauseChange(): void {
    const address = plainStorage.read(LAST_LOCATION);
    if (address) {
      plainStorage.write(LAST_LOCATION, null);
      void this.router.navigateByUrl(address);
    }
    native.on('pause', () => this.change(false));
    native.on('resume', () => this.change(true));
  }

  private change(inFront: boolean): void {
    this.visibilityChangeSubject$.next(inFront);
    this.activityChangeSubject$.next(inFront);
  }
}
