/*
 * Serves every select on the page with one dialog. A request from `SelectDialogService` replaces
 * the previous one, opens the dialog and, once the options are rendered, moves the focus to the
 * chosen one. A click sends the option's index back under the name from the request, so that the
 * right select can pick it up, and closes the dialog.
 */
import { Component, ElementRef, afterNextRender, inject, Injector, signal, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ModalComponent } from '../dialogs/modal.component';
import { SelectDialogService, type SelectRequest } from './select-dialog.service';

/**
 * This dialog shows the options of the select that the player has opened. It must come last in the page's template,
 * because a later dialog covers an earlier one.
 */
@Component({
  selector: 'registration-five-steps-select-modal',
  imports: [ModalComponent],
  template: `
    <app-modal #modal cssClasses="modal-select" [autoOpen]="false" [navigateAfterClose]="false">
      <span class="modal-header"
        ><span class="qv-cap">{{ request()?.title }}</span></span
      >
      <div
        class="modal-context qv-options-grid"
        role="presentation"
        [class.is-short]="hasShortNames()"
        (keydown)="onKey($event)"
      >
        @for (option of request()?.options; track option.id; let index = $index) {
          @let isChosen = index === request()?.selectedOptionIndex;
          <button
            type="button"
            class="qv-btn"
            [class.is-highlited]="isChosen"
            [attr.aria-current]="isChosen || null"
            (click)="onSelect(index)"
          >
            {{ option.name }}
          </button>
        }
      </div>
    </app-modal>
  `,
  styles: `
    .is-short {
      grid-template-columns: repeat(auto-fill, minmax(4.5rem, 1fr));
    }
  `,
})
export class RegistrationFiveStepsSelectModalComponent {
  private readonly selects = inject(SelectDialogService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  protected readonly modal = viewChild.required(ModalComponent);
  /**
   * Undefined until a select is first opened. The last request stays here after the dialog closes.
   */
  protected readonly request = signal<SelectRequest | undefined>(undefined);
  /**
   * Names of up to four characters, such as "31" or "1990", get narrower columns. One longer name
   * gives the whole list the normal width.
   */
  protected readonly hasShortNames = () => !!this.request()?.options.every(({ name }) => name.length <= 4);

  constructor() {
    this.selects.showSelectSubject.pipe(takeUntilDestroyed()).subscribe((request) => {
      this.request.set(request);
      this.modal().show();
      // The new options aren't in the DOM yet at this point. The injector is passed because this
      // callback runs outside an injection context.
      afterNextRender(() => this.showChosen(), { injector: this.injector });
    });
  }

  /**
   * Does nothing if no option is highlighted, as with an index of -1.
   */
  private showChosen(): void {
    const chosen = this.element.querySelector<HTMLElement>('.is-highlited');
    chosen?.scrollIntoView({ block: 'center' });
    chosen?.focus({ preventScroll: true });
  }

  /** Moves the focus from option to option with the arrow keys. */
  protected onKey(event: KeyboardEvent): void {
    const options = [...this.element.querySelectorAll<HTMLElement>('.modal-context button')];
    // Counts the buttons level with the first one, since the number of columns depends on the
    // width. With four columns, the down arrow moves from index 5 to 9.
    const columns = options.filter(({ offsetTop }) => offsetTop === options[0]!.offsetTop).length;
    const step = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }[event.key];
    // Other keys, such as Tab and Enter, keep their usual effect.
    if (!step) return;
    event.preventDefault();
    // Past either end of the list there is no button, so the focus stays where it is.
    options[options.indexOf(event.target as HTMLElement) + step]?.focus();
  }

  protected onSelect(selectedOptionIndex: number): void {
    const name = this.request()?.name;
    // Subscribers run at once, so the select has emitted the choice before the dialog starts to
    // close.
    if (name) this.selects.updateSelectSubject.next({ name, selectedOptionIndex });
    void this.modal().close();
  }
}
