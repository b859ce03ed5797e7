import { Component } from '@angular/core';

/** Explains why the registration asks for personal data. */
@Component({
  selector: 'data-use-note',
  template: `
    Prosimy o Twoje dane osobowe przy rejestracji, ponieważ bez nich nie możemy świadczyć ani rozwijać naszych usług.
    Wyrażając zgodę, pozwalasz na przetwarzanie swoich danych osobowych, w tym danych wrażliwych.
  `,
  styles: `
    :host {
      display: block;
      font-size: var(--qv-text-sm);
      color: var(--qv-ink-2);
    }
  `,
})
export class DataUseNoteComponent {}
