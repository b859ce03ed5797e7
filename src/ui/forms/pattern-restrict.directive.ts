import { Directive, ElementRef, inject, input } from '@angular/core';
import { NgControl } from '@angular/forms';

/** Undoes input that doesn't match the pattern, and puts the cursor back. */
@Directive({
  selector: 'input[a-pattern-restrict]',
  host: { '(beforeinput)': 'remember()', '(input)': 'check()' },
})
export class PatternRestrictDirective {
  readonly pattern = input<RegExp | undefined>(undefined, { alias: 'a-pattern-restrict' });

  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  private readonly control = inject(NgControl, { self: true });
  private before = { text: '', caret: 0 };

  /**
   * Stores the text right before the user changes it, so that `check` can put it back. Storing the text at the end of
   * `check` would be too early, because the form may still change it, for example by filling in "+48".
   */
  protected remember(): void {
    this.before = { text: this.field.value, caret: this.field.selectionStart ?? this.field.value.length };
  }

  protected check(): void {
    if (this.pattern()?.test(this.field.value) !== false) return;
    this.control.control?.setValue(this.before.text);
    this.field.setSelectionRange(this.before.caret, this.before.caret);
  }
}
