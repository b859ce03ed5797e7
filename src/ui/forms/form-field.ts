import { Directive, type Signal, computed, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import type { AbstractControl, FormControl, FormGroup } from '@angular/forms';
import { map, startWith, switchMap } from 'rxjs';
import { SERVER_SIDE } from './server-messages';

let fields = 0;

/**
 * Base class of all form fields. When a form is submitted, call its `markAllAsDirty()`, which marks the empty required
 * fields in red.
 */
@Directive()
export abstract class FormFieldBase {
  readonly registrationForm = input.required<FormGroup>();
  /** Name of the field's control in the form, and of the field in the server's messages. */
  readonly name = input.required<string>();

  protected readonly id = `field-${++fields}`;
  protected readonly control = computed(() => this.registrationForm().controls[this.name()] as FormControl);
  protected readonly value = controlSignal(this.control, ({ value }) => value as unknown);
  protected readonly isDisabled = controlSignal(this.control, ({ disabled }) => disabled);
  /**
   * Whether the field is marked in red: after the server has rejected its value, or if an edited or submitted value is
   * invalid.
   */
  readonly isAlerted = controlSignal(this.control, (one) => one.invalid && (one.dirty || one.hasError(SERVER_SIDE)));
  protected readonly messageId = `${this.id}-message`;
}

/** Creates a signal with the result of `read`, such as the control's value. The signal changes with the control. */
export function controlSignal<T>(
  control: Signal<AbstractControl>,
  read: (control: AbstractControl) => T,
): Signal<T | undefined> {
  return toSignal(
    toObservable(control).pipe(
      switchMap((one) =>
        one.events.pipe(
          startWith(undefined),
          map(() => read(one)),
        ),
      ),
    ),
  );
}

/**
 * Disables a form while its request is running. The returned function enables it again. Call that function before you
 * show the server's messages, because enabling a form removes them.
 */
export function pauseForm(form: FormGroup): () => void {
  const closed = Object.values(form.controls).filter((control) => control.disabled);
  form.disable();
  return () => {
    form.enable();
    for (const control of closed) control.disable();
  };
}
