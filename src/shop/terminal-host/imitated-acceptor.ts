import { ApplicationRef, type EnvironmentInjector, createComponent } from '@angular/core';
import type { AcceptorFunctions } from './acceptor-functions';
import { NoteAcceptorComponent } from './note-acceptor.component';

/**
 * The imitated host's acceptor in development and tests: it is shown on the page and takes notes. Delivered packages
 * contain one that does nothing.
 */
export function imitatedAcceptor(injector: EnvironmentInjector): AcceptorFunctions {
  const acceptor = createComponent(NoteAcceptorComponent, { environmentInjector: injector });
  injector.get(ApplicationRef).attachView(acceptor.hostView);
  document.body.append(acceptor.location.nativeElement as HTMLElement);
  const { instance } = acceptor;
  return {
    TerminalEnableMoneyDeposit: () => instance.turn('enabled'),
    TerminalPauseMoneyDeposit: () => instance.turn('paused'),
    TerminalDisableMoneyDeposit: () => instance.turn('disabled'),
    TerminalServerConfirmedMoneyTransaction: (id) => void instance.confirm(id),
    TerminalGetMoneyDepositStatus: () => instance.deposits,
  };
}
