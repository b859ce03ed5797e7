import { Service, inject } from '@angular/core';
import { ReplaySubject } from 'rxjs';
import { DialogOutletService } from '../dialogs/dialog-outlet.service';

export interface CommonModalData {
  /** Of a question that has a heading of its own. */
  title?: string;
  message?: string;
  /** Of a question whose key says what it leads to. */
  confirmLabel?: string;
  /** Runs when the user confirms, on `context`. */
  callback?: (this: unknown) => unknown;
  context?: unknown;
}

/** Opens the shared confirmation and error dialogs and hands them their content. One instance for the whole app. */
@Service()
export class CommonModalService {
  private readonly dialogs = inject(DialogOutletService);
  /** Also for a dialog that is made anew because the page under it has changed. */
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
