import { ElementRef, Injector, Service, afterNextRender, inject, signal } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Result } from '../../session/commands';
import { showFirstError } from '../../ui/forms/first-error';
import { pauseForm } from '../../ui/forms/form-field';
import { SERVER_SIDE, serverMessage, showServerMessages } from '../../ui/forms/server-messages';
import type { RegistrationResult } from './own-registration.service';

/**
 * Sends the forms of a registration dialog. A form is disabled during its request, and shows the server's messages
 * afterwards.
 */
@Service({ autoProvided: false })
export class RegistrationSender {
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly isBusy = signal(false);
  readonly isSending = this.isBusy.asReadonly();

  /** Sends a form and disables it until the outcome is known. */
  async send<Answer>(
    form: FormGroup,
    send: () => Promise<RegistrationResult<Answer>>,
  ): Promise<RegistrationResult<Answer>> {
    if (this.isSending()) return undefined;
    this.isBusy.set(true);
    form.markAllAsDirty();
    const open = pauseForm(form);
    const result = await send();
    open();
    this.isBusy.set(false);
    return result;
  }

  /**
   * Shows the server's messages at their fields and scrolls to the first one. `rest` is the text that no field shows.
   */
  explain(form: FormGroup, result: Exclude<Result<unknown>, { state: 'done' }>): { isShown: boolean; rest?: string } {
    const refusal = result.state === 'refused' ? result.refusal : undefined;
    const { rest } = showServerMessages(form, refusal);
    const isShown = Object.values(form.controls).some((control) => control.enabled && control.hasError(SERVER_SIDE));
    if (!isShown) return { isShown, rest: rest ?? result.message };
    afterNextRender(() => showFirstError(this.element), { injector: this.injector });
    return { isShown, rest: serverMessage(refusal) };
  }
}
