import { Service, inject } from '@angular/core';
import { Subject } from 'rxjs';
import { DialogOutletService } from '../dialogs/dialog-outlet.service';

export interface CommonModalData {
  message?: string;
  /** Runs when the user confirms, on `context`. */
  callback?: (this: unknown) => unknown;
  context?: unknown;
}

/** Opens the shared confirmation and error dialogs and hands them their content. One instance for the whole app. */
@Service()
export class CommonModalService {
  private readonly dialogs = inject(DialogOutletService);
  readonly invokeModal = new Subject<CommonModalData>();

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
