import { Component, input, viewChild } from '@angular/core';
import { ModalComponent } from './modal.component';

/** Shown while a long action is running. The user can't close this dialog. */
@Component({
  selector: 'processing-modal',
  imports: [ModalComponent],
  template: `
    <app-modal #modal cssClasses="modal-processing" [isClosable]="false">
      <span class="modal-header qv-cap">{{ mobileHeaderTitle() }}</span>
      <div class="modal-context" role="status">
        <img class="qv-preloader" src="img/logo.svg" alt="" />
        <p>{{ title() }}</p>
      </div>
    </app-modal>
  `,
  styles: `
    .modal-context {
      display: grid;
      justify-items: center;
      gap: var(--qv-4);
      padding: var(--qv-4) 0 var(--qv-3);
      color: var(--qv-ink-2);
    }
  `,
})
export class ProcessingModalComponent {
  readonly title = input('');
  readonly mobileHeaderTitle = input('');
  readonly modal = viewChild.required<ModalComponent>('modal');
}
