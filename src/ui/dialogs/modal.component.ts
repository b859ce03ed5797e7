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
import { lockScroll } from '../../core/page/scroll-lock';
import { TapShieldService } from '../../core/page/tap-shield.service';
import { config } from '../../environments/config';
import { AppType } from '../../records/app.enums';
import { ModalService } from './modal.service';

let titles = 0;

/**
 * The frame of every dialog. The content goes into three slots: `.modal-header` is the title, `.modal-action` a link or
 * button beside the close button, and `.modal-context` the body.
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
  /** Whether the dialog opens by itself as soon as its view is ready. */
  readonly autoOpen = input(true);
  readonly isClosable = input(true);
  /** Whether closing the dialog also removes its route from the address. */
  readonly navigateAfterClose = input(true);
  readonly disableCloseOnOverlay = model(false);
  /** Whether to move the dialog's element out of its parent component and into the app's root element. */
  readonly moveToModalContainer = input(false);
  readonly cssClasses = input('');
  readonly closeEvent = output<void>();
  /**
   * Emits when the phone's back button is pressed while `isClosable` is false. Only a dialog that lies over another
   * dialog emits this.
   */
  readonly backPressed = output<void>();

  /** Result of a request, shown above the dialog's body. The component that uses this frame sets it. */
  readonly errorMessage = signal('');
  readonly successMessage = signal('');

  private readonly wasShown = signal(false);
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
      // A dialog with its own route closes when the browser goes back in the history. Any other dialog must listen for
      // the back button.
      if (!this.visible() || (!isOverPage && this.navigateAfterClose())) return;
      // If a dialog over a page can't be closed, the component that shows the dialog has to handle the back button, as
      // `PlaceBetSuccessComponent` does. Otherwise, the button acts on the page behind the dialog, and may for example
      // close the betslip.
      if (isOverPage && !this.isClosable()) return;
      const layer = backbutton.subscribe(() => (this.isClosable() ? void this.close() : this.backPressed.emit()));
      onClose(() => layer.unsubscribe());
    });
  }

  /** Aborts as soon as the dialog is closed. The component is destroyed a little later. */
  get whileShown(): AbortSignal {
    return this.showing.signal;
  }

  ngAfterViewInit(): void {
    // The page stops reacting to taps now, because an opening dialog takes a moment to appear. Otherwise, the second
    // tap of a double tap could still press a button on the page.
    if (this.visible() || this.autoOpen()) this.tapShield.raiseForDialog();
    if (this.autoOpen()) this.opening = setTimeout(() => this.show(), ModalComponent.SMOOTH_SHOW_UP_DELAY);
  }

  ngOnDestroy(): void {
    this.showing.abort();
    this.historySteps.unsubscribe();
    clearTimeout(this.opening);
    this.modalService.remove(this);
    this.checkBodyClasses();
    // The router may destroy the dialog without calling `close`.
    if (this.focusedBefore) this.giveFocusBack();
    if (this.visible()) this.tapShield.raise();
  }

  show(): void {
    if (this.whileShown.aborted) this.showing = new AbortController();
    // Remembers which element had the focus, because it gets the focus back when the dialog closes. If the focus is
    // already inside the dialog, there is nothing to remember.
    if (!this.thisElement.contains(this.document.activeElement)) this.focusedBefore ??= this.document.activeElement;
    this.visible.set(true);
    this.wasShown.set(true);
    this.tapShield.raiseForDialog();
    this.opening = setTimeout(() => {
      this.takeFocus();
      // Hides the page from screen readers. This must come after `takeFocus()`, because browsers don't hide an element
      // that contains the focus.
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
    // While the on-screen keyboard is open, a tap outside the dialog closes only the keyboard.
    if (this.document.documentElement.hasAttribute('data-keyboard')) return;
    if (!this.disableCloseOnOverlay()) void this.close();
  }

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
    // Skipped for a dialog without a route, because `close(undefined)` would close any open dialog that has a route.
    if (dialog) void this.dialogs.close(dialog.url[0]?.path);
  }

  private ownRoute(): ActivatedRouteSnapshot | undefined {
    return this.route?.snapshot.pathFromRoot.find(({ outlet }) => outlet === DIALOG_OUTLET);
  }

  clearMessages(): void {
    this.errorMessage.set('');
    this.successMessage.set('');
  }

  /** Keeps the page from scrolling while any dialog is visible. */
  checkBodyClasses(): void {
    const shown = this.modalService.shown().length > 0;
    this.document.body.classList.toggle('modal-open', shown);
    lockScroll(this.document, shown);
    this.modalService.keepReadersInside();
  }

  protected onEscape(event: Event): void {
    // If a list or calendar is open in the dialog, Escape closes only that list or calendar.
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
   * Cancels a login that is in progress in this dialog as soon as the back button is pressed. The dialog itself closes
   * a little later, when the router has finished going back.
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
    // The first empty field with `data-wants-focus` gets the focus, but not where an on-screen keyboard would cover the
    // dialog.
    const fields = hasKeyboard() ? [...sheet.querySelectorAll<HTMLInputElement>('input[data-wants-focus]')] : [];
    (fields.find(({ value }) => !value) ?? sheet).focus({ preventScroll: true });
  }

  private giveFocusBack(): void {
    const earlier = this.focusedBefore;
    this.focusedBefore = null;
    if (earlier instanceof HTMLElement && earlier.isConnected) earlier.focus({ preventScroll: true });
  }
}

/**
 * Whether the user has a real keyboard, which usually comes with a mouse. Terminals always have an on-screen keyboard,
 * and some of their touch screens act as a mouse.
 */
const hasKeyboard = (): boolean =>
  config.app !== AppType.terminal && !!globalThis.matchMedia?.('(hover: hover) and (pointer: fine)').matches;

const TAB_STOPS =
  'a[href], button:not(:disabled), input:not(:disabled), select:not(:disabled), textarea:not(:disabled), ' +
  'iframe, [tabindex]:not([tabindex="-1"])';
const isShown = (element: HTMLElement): boolean => element.checkVisibility?.({ visibilityProperty: true }) ?? true;
