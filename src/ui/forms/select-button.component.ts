/*
 * Sends its options to the shared dialog on a click and listens for the answer, which carries a
 * select's name and the index of an option. The button then emits that option but stores nothing
 * itself: its text follows the `value` input, so the parent has to write the chosen id back.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { filter } from 'rxjs';
import { SelectDialogService, type SelectOption } from './select-dialog.service';

/** A button that shows the chosen option. A tap on it opens the dialog with all options. */
@Component({
  selector: 'button[appSelect]',
  host: { type: 'button', class: 'qv-input', 'aria-haspopup': 'dialog', '(click)': 'onClick()' },
  template: `
    @if (chosen(); as chosen) {
      <span>{{ chosen.name }}</span>
    } @else {
      <span class="placeholder">{{ placeholder() }}</span>
    }
    <img class="qv-ico qv-ico-sm" src="img/icons/arrow-down-grey.png" alt="" />
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      justify-content: space-between;
      gap: var(--qv-2);
      text-align: left;
      /* The button is disabled while the form's request is running. It turns grey with a delay, so that it doesn't
         flicker during a short request. */
      transition: background 0s 0.4s;
    }
    :host(:disabled) {
      background: var(--qv-fill);
      cursor: default;
    }
    :host(:disabled) img {
      visibility: hidden;
    }
    .placeholder {
      color: var(--qv-ink-3);
    }
  `,
})
export class SelectButtonComponent {
  private readonly selects = inject(SelectDialogService);
  /** Name of this select, unique in its form. */
  readonly name = input.required<string>();
  readonly title = input.required<string>();
  readonly options = input<readonly SelectOption[]>([]);
  readonly value = input<unknown>();
  readonly placeholder = input('');
  readonly picked = output<SelectOption>();

  /**
   * The comparison is strict, so the value "7" doesn't find the id 7. Without a match the index is
   * -1, `chosen` is undefined and the placeholder appears.
   */
  private readonly index = computed(() => this.options().findIndex(({ id }) => id === this.value()));
  protected readonly chosen = computed(() => this.options()[this.index()]);

  constructor() {
    // Every select button hears every answer, so each keeps only those with its own name. The name
    // is read when an answer arrives, because a required input has no value yet in the
    // constructor.
    this.selects.updateSelectSubject
      .pipe(
        filter(({ name }) => name === this.name()),
        takeUntilDestroyed(),
      )
      .subscribe(({ selectedOptionIndex }) => {
        // An index outside the list gives undefined, and nothing is emitted.
        const option = this.options()[selectedOptionIndex];
        if (option) this.picked.emit(option);
      });
  }

  protected onClick(): void {
    this.selects.showSelectSubject.next({
      title: this.title(),
      // If nothing is chosen yet, a select with a placeholder highlights its first option. Other selects highlight
      // none.
      selectedOptionIndex: this.placeholder() ? Math.max(0, this.index()) : this.index(),
      name: this.name(),
      options: this.options(),
    });
  }
}
