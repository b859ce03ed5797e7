import { ApplicationRef, type EnvironmentInjector, createComponent } from '@angular/core';
import type { AcceptorFunctions } from './acceptor-functions';
import { NoteAcceptorComponent } from './note-acceptor.component';

/**
 * The imitated bank-note acceptor for development and tests, which is shown on the page. Delivered packages contain
 * `imitated-acceptor.window.ts` instead.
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
