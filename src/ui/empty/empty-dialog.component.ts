import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { ModalComponent } from '../dialogs/modal.component';

/** Stands behind the route of a dialog that isn't built yet. */
@Component({
  selector: 'empty-dialog',
  imports: [ModalComponent],
  template: `<app-modal
    ><span class="modal-header">{{ title }}</span></app-modal
  >`,
})
export class EmptyDialogComponent {
  protected readonly title = String(inject(ActivatedRoute).snapshot.data['title'] ?? '');
}
