import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, RouterOutlet, provideRouter } from '@angular/router';
import { BehaviorSubject, of } from 'rxjs';
import { DialogOutletService } from '../core/dialogs/dialog-outlet.service';
import { config } from '../environments/config';
import { terminalHost } from '../native/terminal-host';
import { AppType } from '../records/app.enums';
import { AuthorizationService } from '../session/authorization.service';
import { accountDialogs } from './account-dialogs.routes';

@Component({ template: '' })
class Page {}
@Component({ imports: [RouterOutlet], template: '<router-outlet /><router-outlet name="modal" />' })
class Root {}

const { app } = config;
afterEach(() => {
  config.app = app;
  delete terminalHost.TerminalSerialNumber;
});

it.each<{ isPlayer: boolean; asked: string; opens?: string; terminal?: string; params?: Record<string, string> }>([
  { isPlayer: false, asked: 'register', opens: 'register-five-steps' },
  { isPlayer: false, asked: 'register-two-steps', opens: 'register-five-steps' },
  // A player who began to register at a terminal can log in on any device to finish his registration. The app then sets
  // `hasLoggedIn`.
  { isPlayer: false, asked: 'register-two-steps', params: { hasLoggedIn: 'true' }, opens: 'register-two-steps' },
  { isPlayer: false, asked: 'register', terminal: 'terminal-1', opens: 'register-two-steps' },
  { isPlayer: false, asked: 'register', terminal: 'x-kioskdesk1', opens: 'register-five-steps' },
  { isPlayer: true, asked: 'register', opens: undefined },
  { isPlayer: false, asked: 'reality-check', opens: 'login-mobile' },
  { isPlayer: true, asked: 'reality-check', opens: 'reality-check' },
  { isPlayer: false, asked: 'responsible-gaming-set-limits', opens: 'login-mobile' },
])('"$asked" opens "$opens", player: $isPlayer, at $terminal', async ({ isPlayer, asked, opens, terminal, params }) => {
  if (terminal) {
    config.app = AppType.terminal;
    terminalHost.TerminalSerialNumber = () => terminal;
  }
  const session = {
    isLoggedIn: new BehaviorSubject(isPlayer),
    infoResponseSubject$: of(undefined),
    isLoggedInAsPlayer: () => isPlayer,
    isLoggedInAsTerminal: () => false,
  };
  const dialogs = accountDialogs.map((route) => ({
    ...route,
    outlet: 'modal',
    loadComponent: undefined,
    component: Page,
  }));
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthorizationService, useValue: session },
      provideRouter([...dialogs, { path: 'pl', component: Page }]),
    ],
  });
  TestBed.createComponent(Root);
  await TestBed.inject(Router).navigateByUrl('/pl');
  const outlet = TestBed.inject(DialogOutletService);
  await outlet.open(asked, { params });
  await vi.waitFor(() => expect(outlet.current).toBe(opens));
});
