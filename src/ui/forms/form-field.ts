import { Directive, type Signal, computed, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import type { AbstractControl, FormControl, FormGroup } from '@angular/forms';
import { map, startWith, switchMap } from 'rxjs';
import { SERVER_SIDE } from './server-messages';

let fields = 0;

/**
 * What all fields of forms share. A form marks its empty fields once it has been sent: it calls `markAllAsDirty()`
 * then. While the form is disabled for a request nothing is marked.
 */
@Directive()
export abstract class FormFieldBase {
  readonly registrationForm = input.required<FormGroup>();
  /** Key of the control in the form. The server's messages come under it too. */
  readonly name = input.required<string>();

  protected readonly id = `field-${++fields}`;
  protected readonly control = computed(() => this.registrationForm().controls[this.name()] as FormControl);
  protected readonly value = follow(this.control, ({ value }) => value as unknown);
  protected readonly isDisabled = follow(this.control, ({ disabled }) => disabled);
  /**
   * Whether the field is marked as wrong: its value was changed or sent and doesn't pass, or the server has complained
   * of it.
   */
  readonly isAlerted = follow(this.control, (one) => one.invalid && (one.dirty || one.hasError(SERVER_SIDE)));
  protected readonly messageId = `${this.id}-message`;
}

/** What `read` takes from a control, such as its value, as a signal that follows the control. */
export function follow<T>(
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
 * Closes a form while its request runs. The function that comes back opens it again, all but what was closed before;
 * call it before the server's messages are shown, as opening validates afresh.
 */
export function pauseForm(form: FormGroup): () => void {
  const closed = Object.values(form.controls).filter((control) => control.disabled);
  form.disable();
  return () => {
    form.enable();
    for (const control of closed) control.disable();
  };
}
