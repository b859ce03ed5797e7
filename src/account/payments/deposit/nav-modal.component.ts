import { Component, inject } from '@angular/core';
import { ModalComponent } from '../../../ui/dialogs/modal.component';
import { NavigationService } from '../../../session/navigation/navigation.service';

/** A dialog about a finished payment. Closing it opens the start page. */
@Component({
  selector: 'nav-modal',
  templateUrl: '../../../ui/dialogs/modal.component.html',
  styleUrl: '../../../ui/dialogs/modal.component.css',
})
export class NavModalComponent extends ModalComponent {
  private readonly navigationService = inject(NavigationService);

  override navigateAfterClosingModal(): void {
    void this.navigationService.navigateToHome();
  }
}
