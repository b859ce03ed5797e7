import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { environment } from '../../environments/environment';
import { TerminalLinksService } from './terminal-links.service';

it('a text opens on top of the dialog or form that links to it, and as a page everywhere else', () => {
  const navigateByUrl = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: Router, useValue: { navigateByUrl } }] });
  const links = TestBed.inject(TerminalLinksService);
  const overlaid = ['app-modal', 'form', 'main'].filter((parent) => {
    links.text.set(undefined);
    const anchor = document.createElement('a');
    anchor.href = `${environment.gatewaysUrl.cms}polityka-prywatnosci`;
    document.body.appendChild(document.createElement(parent)).append(anchor);
    anchor.click();
    return links.text() === 'polityka-prywatnosci';
  });
  expect(overlaid).toEqual(['app-modal', 'form']);
  expect(navigateByUrl.mock.calls).toEqual([['/pl/polityka-prywatnosci']]);
});
