import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { WebLinksService } from './web-links.service';

it('keeps plain clicks on marked links inside the app, and leaves all others to the browser', () => {
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  TestBed.inject(WebLinksService);
  const mark = 'mobilepreventopenlink="true"';
  const cases: { link: string; click?: MouseEventInit; opens?: string }[] = [
    { link: `href="/pl/regulamin?a=1#reg-3" ${mark}`, opens: '/pl/regulamin?a=1#reg-3' },
    { link: `href="pl/faq" target="_self" ${mark}`, opens: '/pl/faq' },
    { link: `href="/pl/faq" ${mark}`, click: { ctrlKey: true } },
    { link: `href="/pl/faq" ${mark}`, click: { button: 1 } },
    { link: `href="/pl/faq" target="_blank" ${mark}` },
    { link: `href="https://bank.test/pl/faq" ${mark}` },
    { link: 'href="/pl/faq"' },
  ];
  const holder = document.body.appendChild(document.createElement('p'));
  // Keeps the browser from opening the link, which would leave the test's page.
  const keep = (event: Event) => event.preventDefault();
  addEventListener('click', keep);
  for (const { link, click, opens } of cases) {
    navigate.mockClear();
    holder.innerHTML = `<a ${link}><b>text</b></a>`;
    holder.querySelector('b')!.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...click }));
    expect(navigate.mock.calls, link).toEqual(opens ? [[opens]] : []);
  }
  removeEventListener('click', keep);
  holder.remove();
});
