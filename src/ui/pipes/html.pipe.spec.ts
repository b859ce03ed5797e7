import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { HtmlPipe } from './html.pipe';

@Component({
  selector: 'test-texts',
  imports: [HtmlPipe],
  template: `<p class="free" [innerHTML]="text | html: 'free'"></p>
    <p class="strict" [innerHTML]="text | html"></p>`,
})
class Texts {
  readonly text = [
    '<table id="t" class="wide qv-sheet" style="color: red"><tbody><tr><td>a</td></tr></tbody></table>',
    '<a href="/pl/regulamin" target="_blank" mobilePreventOpenLink="true">b</a>',
    '<a href="https://elsewhere.test/" target="_self"></a><a href="mailto:a@elsewhere.test"></a>',
    '<iframe src="https://video.test/1" srcdoc="<script>alert(1)</script>" onload="alert(1)"></iframe>',
    ...['javascript:alert(1)', 'data:text/html,x', '/pl', ''].map((src) => `<iframe src="${src}"></iframe>`),
    '<iframe srcdoc="c"></iframe>',
  ].join('');
}

it('keeps marked links, opens other sites in a new tab, and keeps frames and styles only with "free"', async () => {
  const fixture = TestBed.createComponent(Texts);
  const shown = (form: string) => (fixture.nativeElement as HTMLElement).querySelector(`.${form}`)!;
  await vi.waitFor(() => expect(shown('free').textContent).toBe('ab'));
  for (const form of ['free', 'strict'])
    expect(shown(form).querySelector('a')?.getAttribute('mobilePreventOpenLink')).toBe('true');
  const links = [...shown('strict').querySelectorAll('a')];
  expect(links.map(({ target, rel }) => `${target} ${rel}`)).toEqual([' ', '_blank noopener', ' ']);
  expect([...shown('free').querySelectorAll('iframe')].map(({ outerHTML }) => outerHTML)).toEqual([
    '<iframe src="https://video.test/1"></iframe>',
  ]);
  expect(shown('free').querySelector('#t')?.getAttribute('style')).toBe('color: red');
  expect(shown('free').querySelector('#t')?.className).toBe('wide');
  expect(shown('strict').innerHTML).not.toMatch(/iframe|style|class/);
  expect(shown('strict').querySelector('#t')).not.toBeNull();
});
