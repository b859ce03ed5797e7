import { Service, inject } from '@angular/core';
import { ReplaySubject } from 'rxjs';
import { DialogOutletService } from '../dialogs/dialog-outlet.service';

export interface CommonModalData {
  /** Heading of the confirmation dialog; "Czy jesteś pewien?" by default. */
  title?: string;
  message?: string;
  /** Text of the confirming button; "Potwierdź" by default. */
  confirmLabel?: string;
  /** Called with `context` as `this` when the user confirms. */
  callback?: (this: unknown) => unknown;
  context?: unknown;
}

/** Opens the app's confirmation and error dialogs. */
@Service()
export class CommonModalService {
  private readonly dialogs = inject(DialogOutletService);
  /**
   * Content of the latest confirmation or error dialog. The browser's Forward button can reopen that dialog, so the
   * content is replayed.
   */
  readonly invokeModal = new ReplaySubject<CommonModalData>(1);

  confirm(data: CommonModalData): void {
    void this.open('confirmation', data);
  }

  error(data: CommonModalData, goHomeFirst = false): void {
    void this.open('error', data, goHomeFirst);
  }

  private async open(route: string, data: CommonModalData, goHomeFirst = false): Promise<void> {
    if (goHomeFirst) await this.dialogs.goHome();
    await this.dialogs.open(route);
    this.invokeModal.next(data);
  }
}
