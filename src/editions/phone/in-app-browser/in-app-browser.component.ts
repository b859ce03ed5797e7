import { Location } from '@angular/common';
import { type AfterViewInit, Component, DestroyRef, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { isPackageAddress } from '../../../core/app-version/package-address';
import { downloadPackage } from '../../../core/app-version/package-download';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { native } from '../../../native/bridge';
import { UniversalLinksService } from '../universal-links.service';

const FILE_NAME = 'quorva.apk';
const PACKAGE_TYPE = 'application/vnd.android.package-archive';

/**
 * Handles links for which the app has no page. If the link leads to an update of the app, the update is downloaded and
 * installed.
 */
@Component({
  selector: 'in-app-browser',
  imports: [ModalComponent],
  templateUrl: './in-app-browser.component.html',
  styleUrl: './in-app-browser.component.css',
})
export class InAppBrowserComponent implements AfterViewInit {
  private readonly location = inject(Location);
  private readonly router = inject(Router);
  private readonly universalLinks = inject(UniversalLinksService);
  private readonly modal = viewChild.required(ModalComponent);
  private readonly addresses = inject(ActivatedRoute).queryParamMap.pipe(takeUntilDestroyed());
  private readonly leaving = new AbortController();
  private address = '';

  protected readonly isDownloading = signal(false);
  protected readonly isSaving = signal(false);
  /** Progress of the download; null while the size of the update isn't known. */
  protected readonly progressPercent = signal<number | null>(0);
  protected readonly error = signal('');

  constructor() {
    inject(DestroyRef).onDestroy(() => this.leaving.abort());
  }

  ngAfterViewInit(): void {
    this.addresses.subscribe((params) => this.open(params.get('url') ?? ''));
  }

  async dowloadAPK(address: string): Promise<void> {
    this.address = address;
    this.error.set('');
    this.progressPercent.set(0);
    this.modal().show();
    try {
      const { packages } = native;
      if (!packages) throw new Error('Instalacja nie jest możliwa na tym urządzeniu');
      this.isDownloading.set(true);
      const content = await downloadPackage(
        address,
        (percent) => this.progressPercent.set(percent),
        this.leaving.signal,
      );
      this.isDownloading.set(false);
      this.isSaving.set(true);
      const file = await packages.save(FILE_NAME, content).catch((error: unknown) => {
        throw new Error(`Failed file write:  ${messageOf(error)}`);
      });
      await packages.install(file, PACKAGE_TYPE);
      this.leave();
    } catch (error) {
      if (!this.leaving.signal.aborted) this.error.set(messageOf(error));
    } finally {
      this.isDownloading.set(false);
      this.isSaving.set(false);
    }
  }

  protected tryAgain(): void {
    void this.dowloadAPK(this.address);
  }

  protected leave(): void {
    if (!this.leaving.signal.aborted) this.location.back();
  }

  private open(url: string): void {
    const link = this.universalLinks.takeRequestedUrl();
    if (isPackageAddress(url)) void this.dowloadAPK(url);
    else if (link && link === url) {
      native.openBrowser(link, '_self');
      this.leave();
    } else void this.router.navigateByUrl('/404', { replaceUrl: true });
  }
}

const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error));
