import { Directive, type OnDestroy, type OnInit, inject } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import { RegistrationSender } from '../../registration-sender';
import { documentSides, RegistrationFiveStepsService } from '../registration-five-steps.service';

/**
 * Base class of the five registration tabs. Each tab has its own form, which opens with the values typed there earlier.
 */
@Directive()
export abstract class RegistrationFiveStepsInputsBase implements OnInit, OnDestroy {
  protected readonly state = inject(RegistrationFiveStepsService);
  private readonly sender = inject(RegistrationSender);
  abstract readonly tab: number;
  abstract readonly registrationForm: FormGroup;

  ngOnInit(): void {
    this.state.open(this.tab, this.registrationForm);
  }

  ngOnDestroy(): void {
    this.state.close(this.tab, this.registrationForm);
  }

  onSubmit(): void {
    if (!this.sender.isSending()) this.state.submit(this.tab, this.values());
  }

  goBack(): void {
    this.state.show(Math.max(0, this.tab - 1));
  }

  /**
   * Values that this tab of the form sends. Pictures of documents are left out, because they are stored in
   * `state.files`.
   */
  protected values(): Record<string, unknown> {
    const values = { ...this.registrationForm.value };
    for (const name of documentSides) delete values[name];
    return values;
  }
}
