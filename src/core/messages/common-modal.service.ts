import { Service, inject } from '@angular/core';
import { ReplaySubject } from 'rxjs';
import { DialogOutletService } from '../dialogs/dialog-outlet.service';

export interface CommonModalData {
  /** Heading of the dialog; "Czy jesteś pewien?" when left out. */
  title?: string;
  message?: string;
  /** Word on the confirming button, such as the name of the action; "Potwierdź" when left out. */
  confirmLabel?: string;
  /** Runs when the user confirms; `context` is its `this`. */
  callback?: (this: unknown) => unknown;
  context?: unknown;
}

/** Opens the shared confirmation and error dialogs and hands them their content. One instance for the whole app. */
@Service()
export class CommonModalService {
  private readonly dialogs = inject(DialogOutletService);
  /**
   * Content of the latest confirmation or error dialog. It is replayed when the browser's Forward button brings the
   * dialog back.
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
