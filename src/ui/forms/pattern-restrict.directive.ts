import { Directive, ElementRef, inject, input } from '@angular/core';
import { NgControl } from '@angular/forms';

/** Undoes every change that makes the field's text break the pattern, and puts the caret back. */
@Directive({
  selector: 'input[a-pattern-restrict]',
  host: { '(beforeinput)': 'remember()', '(input)': 'check()' },
})
export class PatternRestrictDirective {
  readonly pattern = input<RegExp | undefined>(undefined, { alias: 'a-pattern-restrict' });

  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  private readonly control = inject(NgControl, { self: true });
  private before = { text: '', caret: 0 };

  /** Stores the field's text just before each change, as the form itself may have put a new one there. */
  protected remember(): void {
    this.before = { text: this.field.value, caret: this.field.selectionStart ?? this.field.value.length };
  }

  protected check(): void {
    if (this.pattern()?.test(this.field.value) !== false) return;
    this.control.control?.setValue(this.before.text);
    this.field.setSelectionRange(this.before.caret, this.before.caret);
  }
}
