import { ApplicationRef, type EnvironmentInjector, createComponent } from '@angular/core';
import { ReceiptTrayComponent } from './receipt-tray.component';

/**
 * The imitated host's `TerminalPrint` in development and tests: puts receipts into a tray on the page. In delivered
 * packages `imitated-printer.window.ts` takes the place of this file.
 */
export function imitatedPrinter(injector: EnvironmentInjector): (image: string) => void {
  const tray = createComponent(ReceiptTrayComponent, { environmentInjector: injector });
  injector.get(ApplicationRef).attachView(tray.hostView);
  document.body.append(tray.location.nativeElement as HTMLElement);
  return (image) => tray.instance.print(image);
}
