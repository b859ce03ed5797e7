import { Directive, type Signal, computed, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import type { AbstractControl, FormControl, FormGroup } from '@angular/forms';
import { map, startWith, switchMap } from 'rxjs';
import { SERVER_SIDE } from './server-messages';

let fields = 0;

/**
 * Base class of all form fields. Empty fields are marked only once the form was submitted: it then calls
 * `markAllAsDirty()`. While the form is disabled for a request, nothing is marked.
 */
@Directive()
export abstract class FormFieldBase {
  readonly registrationForm = input.required<FormGroup>();
  /** Name of the control in the form. The server's messages about the field use the same name. */
  readonly name = input.required<string>();

  protected readonly id = `field-${++fields}`;
  protected readonly control = computed(() => this.registrationForm().controls[this.name()] as FormControl);
  protected readonly value = controlSignal(this.control, ({ value }) => value as unknown);
  protected readonly isDisabled = controlSignal(this.control, ({ disabled }) => disabled);
  /**
   * Whether the field is marked as wrong: its value was edited or submitted and is invalid, or the server has rejected
   * it.
   */
  readonly isAlerted = controlSignal(this.control, (one) => one.invalid && (one.dirty || one.hasError(SERVER_SIDE)));
  protected readonly messageId = `${this.id}-message`;
}

/** A signal with what `read` returns for a control, such as its value. It is updated whenever the control changes. */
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
 * Disables a form while its request runs. The returned function enables it again, except for controls that were
 * disabled before. Call that function before showing the server's messages: enabling validates the form again, which
 * would remove them.
 */
export function pauseForm(form: FormGroup): () => void {
  const closed = Object.values(form.controls).filter((control) => control.disabled);
  form.disable();
  return () => {
    form.enable();
    for (const control of closed) control.disable();
  };
}
