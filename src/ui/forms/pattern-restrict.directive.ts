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
   * Stores the text just before each input. It can't be stored after the previous input, because the form may change
   * the text in between.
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
