import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { environment } from '../../environments/environment';
import { TerminalLinksService } from './terminal-links.service';

it('a text opens over the dialog or form that names it, and elsewhere as a page', () => {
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
