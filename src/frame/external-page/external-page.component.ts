import { Component, DestroyRef, type ElementRef, computed, inject, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DomSanitizer } from '@angular/platform-browser';
import { ActivatedRoute } from '@angular/router';
import type { Subscription } from 'rxjs';
import { ExternalCommunication } from '../../core/page/external-communication';
import { ownPage } from '../../core/page/web-address';
import { AuthorizationService } from '../../session/authorization.service';

/** Shows another page of the operator's site in an iframe and exchanges messages with it. */
@Component({
  selector: 'page-home',
  template: `
    @if (source(); as address) {
      <iframe
        #frame
        scrolling="auto"
        title="Quorva"
        [class.fullscreen]="fullscreen()"
        [style.height.px]="height()"
        [src]="address"
        (load)="initCommunication()"
      ></iframe>
    }
  `,
  styles: `
    iframe {
      display: block;
      width: 100%;
      min-height: 60vh;
      border: 0;
    }
    .fullscreen {
      position: fixed;
      z-index: var(--qv-z-menu);
      inset: 0;
      height: 100%;
    }
  `,
})
export class ExternalPageComponent extends ExternalCommunication {
  private readonly authorizationService = inject(AuthorizationService);
  private readonly sanitizer = inject(DomSanitizer);
  private readonly iframeElement = viewChild<ElementRef<HTMLIFrameElement>>('frame');
  private loginChanges?: Subscription;

  private readonly iframeSrc = signal('');
  protected readonly source = computed(() => {
    const page = this.iframeSrc() && ownPage(this.iframeSrc());
    return page ? this.sanitizer.bypassSecurityTrustResourceUrl(page) : null;
  });
  protected readonly fullscreen = signal<string | null>(null);
  protected readonly height = signal<number | null>(null);

  constructor() {
    super();
    inject(ActivatedRoute)
      .queryParamMap.pipe(takeUntilDestroyed())
      .subscribe((params) => {
        this.iframeSrc.update((now) => params.get('page') ?? now);
        this.fullscreen.set(params.get('fullscreen'));
        this.height.update((now) => Number(params.get('height')) || now);
      });
    inject(DestroyRef).onDestroy(() => {
      this.loginChanges?.unsubscribe();
      this.removeListener();
    });
  }

  /** Called whenever the iframe has loaded a page. */
  initCommunication(): void {
    const target = this.iframeElement()?.nativeElement.contentWindow;
    if (!target) return;
    this.sendMessage(target, 'loaded', {});
    this.loginChanges?.unsubscribe();
    this.loginChanges = this.authorizationService.isLoggedIn.subscribe((isLoggedIn) =>
      this.sendMessage(target, 'authorizationChanged', { isLoggedIn }),
    );
  }

  externalResize({ height }: { height: number }): void {
    this.height.set(height);
  }

  externalSetBreadcrumb(): void {
    return;
  }
}
