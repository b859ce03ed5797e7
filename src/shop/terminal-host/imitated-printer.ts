import { ApplicationRef, type EnvironmentInjector, createComponent } from '@angular/core';
import { ReceiptTrayComponent } from './receipt-tray.component';

/**
 * The imitated printer for development and tests, which puts receipts into a tray on the page. Delivered packages
 * contain `imitated-printer.window.ts` instead.
 */
export function imitatedPrinter(injector: EnvironmentInjector): (image: string) => void {
  const tray = createComponent(ReceiptTrayComponent, { environmentInjector: injector });
  injector.get(ApplicationRef).attachView(tray.hostView);
  document.body.append(tray.location.nativeElement as HTMLElement);
  return (image) => tray.instance.print(image);
}
