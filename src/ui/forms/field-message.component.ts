import { Component, InjectionToken, inject, input } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import type { AbstractControl } from '@angular/forms';
import { map, startWith, switchMap } from 'rxjs';
import { SERVER_SIDE } from './server-messages';

/**
 * Message below a required field that was left empty. By default there is no message, and the field is only marked in
 * red.
 */
export const MISSING_TEXT = new InjectionToken<string>('MISSING_TEXT', { factory: () => '' });

/** The message below a form field: the server's message or `MISSING_TEXT`. */
@Component({
  selector: 'field-message',
  template: `
    @if (message(); as text) {
      <p class="qv-msg" role="alert">{{ text }}</p>
    }
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class FieldMessageComponent {
  readonly control = input.required<AbstractControl>();
  private readonly missing = inject(MISSING_TEXT);
  protected readonly message = toSignal(
    toObservable(this.control).pipe(
      switchMap((control) =>
        control.events.pipe(
          startWith(undefined),
          map(() => (control.getError(SERVER_SIDE) as string | null) ?? this.missingIn(control)),
        ),
      ),
    ),
  );

  private missingIn(control: AbstractControl): string | null {
    return control.dirty && control.hasError('required') ? this.missing : null;
  }
}
