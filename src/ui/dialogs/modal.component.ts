import { Location } from '@angular/common';
import {
  type AfterViewInit,
  Component,
  DOCUMENT,
  ElementRef,
  type OnDestroy,
  type Type,
  computed,
  effect,
  inject,
  input,
  model,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { ActivatedRoute, type ActivatedRouteSnapshot, UrlSerializer } from '@angular/router';
import { BackbuttonService } from '../../core/device/backbutton.service';
import { DIALOG_OUTLET, dialogOf } from '../../core/dialogs/dialog-address';
import { DialogOutletService } from '../../core/dialogs/dialog-outlet.service';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { ModalService } from './modal.service';

let titles = 0;

/**
 * The frame that every dialog wraps its content in. Its slots: `.modal-header` (the title's text), `.modal-action`
 * (a link or button beside the close button) and `.modal-context` (the body).
 */
@Component({
  selector: 'app-modal',
  templateUrl: './modal.component.html',
  styleUrl: './modal.component.css',
  host: { '(document:keydown.escape)': 'onEscape($event)' },
})
export class ModalComponent implements AfterViewInit, OnDestroy {
  static readonly SMOOTH_SHOW_UP_DELAY = 100;
  static readonly SHOW_ADD_CLASS_DELAY = 50;

  readonly visible = model(false);
  /** The dialog opens by itself once its view is ready. */
  readonly autoOpen = input(true);
  readonly isClosable = input(true);
  /** Remove the dialog's route from the address after it has closed. */
  readonly navigateAfterClose = input(true);
  readonly disableCloseOnOverlay = model(false);
  /** Lift the dialog out of its owner's layout into the root container. */
  readonly moveToModalContainer = input(false);
  readonly cssClasses = input('');
  readonly closeEvent = output<void>();
  /** Emits when the phone's back button is pressed while this notice lies over a dialog and can't be closed. */
  readonly backPressed = output<void>();

  /**
   * Messages that the dialog shows about a request, such as a refused form. The component around this frame sets them.
   */
  readonly errorMessage = signal('');
  readonly successMessage = signal('');

  private readonly wasShown = signal(false);
  /** True while the dialog is about to open by itself. */
  readonly isComing = computed(() => this.autoOpen() && !this.wasShown());

  readonly thisElement: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly titleId = `dialog-title-${++titles}`;
  protected readonly dialogs = inject(DialogOutletService);
  private readonly modalService = inject(ModalService);
  private readonly document = inject(DOCUMENT);
  private readonly tapShield = inject(TapShieldService);
  private readonly sheet = viewChild<ElementRef<HTMLElement>>('sheet');
  private readonly route = inject(ActivatedRoute, { optional: true });
  private opening?: ReturnType<typeof setTimeout>;
  private focusedBefore: Element | null = null;
  private showing = new AbortController();
  private readonly serializer = inject(UrlSerializer);
  private readonly historySteps = inject(Location).subscribe(({ url = '' }) => this.onHistoryStep(url));

  constructor() {
    this.modalService.add({ component: this.constructor as Type<unknown>, data: this });
    const backbutton = inject(BackbuttonService);
    effect((onClose) => {
      const isOverPage = !this.ownRoute();
      // A dialog with a route closes by itself when the history goes back. A notice without a route has to listen for
      // the back button.
      if (!this.visible() || (!isOverPage && this.navigateAfterClose())) return;
      // A notice over the page that can't be closed leaves the back button to what lies below: a panel, or the history.
      if (isOverPage && !this.isClosable()) return;
      const layer = backbutton.subscribe(() => (this.isClosable() ? void this.close() : this.backPressed.emit()));
      onClose(() => layer.unsubscribe());
    });
  }

  /** Aborts as soon as the dialog is closed. Its route and its owner are removed a little later. */
  get whileShown(): AbortSignal {
    return this.showing.signal;
  }

  ngAfterViewInit(): void {
    // The second half of a double tap often comes before the dialog is visible.
    if (this.visible() || this.autoOpen()) this.tapShield.raiseForDialog();
    if (this.autoOpen()) this.opening = setTimeout(() => this.show(), ModalComponent.SMOOTH_SHOW_UP_DELAY);
  }

  ngOnDestroy(): void {
    this.showing.abort();
    this.historySteps.unsubscribe();
    clearTimeout(this.opening);
    this.modalService.remove(this);
    this.checkBodyClasses();
    // The router may remove the dialog without a call of `close`.
    if (this.focusedBefore) this.giveFocusBack();
    if (this.visible()) this.tapShield.raise();
  }

  show(): void {
    if (this.whileShown.aborted) this.showing = new AbortController();
    // A dialog that is visible from the start may have the focus already.
    if (!this.thisElement.contains(this.document.activeElement)) this.focusedBefore ??= this.document.activeElement;
    this.visible.set(true);
    this.wasShown.set(true);
    this.tapShield.raiseForDialog();
    this.opening = setTimeout(() => {
      this.takeFocus();
      // The page is hidden from screen readers only after the focus has left it: browsers hide nothing that has the
      // focus.
      this.checkBodyClasses();
    }, ModalComponent.SHOW_ADD_CLASS_DELAY);
  }

  hide(): void {
    if (this.visible()) this.showing.abort();
    if (this.visible()) this.tapShield.raise();
    this.visible.set(false);
    this.checkBodyClasses();
    this.clearMessages();
    this.giveFocusBack();
  }

  overlayClick(): void {
    // While the on-screen keyboard is up, a tap beside the dialog closes only the keyboard.
    if (this.document.documentElement.hasAttribute('data-keyboard')) return;
    if (!this.disableCloseOnOverlay()) void this.close();
  }

  /** Always resolves to false, so that a link's handler can return it. */
  close(): Promise<boolean> {
    if (this.isClosable()) {
      this.hide();
      this.closeEvent.emit();
      if (this.navigateAfterClose()) this.navigateAfterClosingModal();
    }
    return Promise.resolve(false);
  }

  navigateAfterClosingModal(): void {
    const dialog = this.ownRoute();
    // A dialog that a page shows by itself has no route, and must not close one that has opened over the page.
    if (dialog) void this.dialogs.close(dialog.url[0]?.path);
  }

  private ownRoute(): ActivatedRouteSnapshot | undefined {
    return this.route?.snapshot.pathFromRoot.find(({ outlet }) => outlet === DIALOG_OUTLET);
  }

  clearMessages(): void {
    this.errorMessage.set('');
    this.successMessage.set('');
  }

  /** The page stays locked as long as any dialog lies over it. */
  checkBodyClasses(): void {
    const shown = this.modalService.shown().length > 0;
    for (const name of ['modal-open', 'disable-scroll']) this.document.body.classList.toggle(name, shown);
    this.modalService.keepReadersInside();
  }

  protected onEscape(event: Event): void {
    // A list or calendar that is open inside the dialog takes the Escape key first.
    if (event.defaultPrevented || !this.visible() || !this.modalService.isOnTop(this)) return;
    event.preventDefault();
    void this.close();
  }

  /** Keeps the focus inside the dialog when Tab is pressed. */
  protected onTab(event: Event, backwards = false): void {
    const sheet = this.sheet()?.nativeElement;
    const stops = [...(sheet?.querySelectorAll<HTMLElement>(TAB_STOPS) ?? [])].filter(isShown);
    const edges = backwards ? [stops[0], sheet] : [stops.at(-1)];
    if (stops.length && !edges.includes(this.document.activeElement as HTMLElement)) return;
    event.preventDefault();
    stops.at(backwards ? -1 : 0)?.focus();
  }

  /**
   * The back button aborts `whileShown` at once. The dialog itself stays until the page below is ready, and for good if
   * that page can't be opened.
   */
  private onHistoryStep(address: string): void {
    const dialog = this.ownRoute()?.url[0]?.path;
    if (!this.visible() || !dialog || dialog === dialogOf(this.serializer.parse(address))) return;
    this.showing.abort();
    this.showing = new AbortController();
  }

  private takeFocus(): void {
    const sheet = this.sheet()?.nativeElement;
    if (!this.visible() || !sheet || sheet.contains(this.document.activeElement)) return;
    // The dialog itself gets the focus, not its first field: that would raise the phone's keyboard over the dialog.
    (sheet.querySelector<HTMLElement>('[autofocus]') ?? sheet).focus({ preventScroll: true });
  }

  private giveFocusBack(): void {
    const earlier = this.focusedBefore;
    this.focusedBefore = null;
    if (earlier instanceof HTMLElement && earlier.isConnected) earlier.focus({ preventScroll: true });
  }
}

const TAB_STOPS =
  'a[href], button:not(:disabled), input:not(:disabled), select:not(:disabled), textarea:not(:disabled), ' +
  'iframe, [tabindex]:not([tabindex="-1"])';
const isShown = (element: HTMLElement): boolean => element.checkVisibility?.({ visibilityProperty: true }) ?? true;
