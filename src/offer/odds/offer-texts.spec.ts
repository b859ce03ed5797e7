/*
 * Checks the small texts around a live match (clock, period word, score) and the markup that
 * `HtmlPipe` lets through. The text functions are called directly with a table of cases. The pipe
 * is mostly tested through a small host component, because its result has to be read from the
 * rendered page.
 */
import { TestBed } from '@angular/core/testing';
import { Component } from '@angular/core';
import { HtmlPipe } from '../../ui/pipes/html.pipe';
import { periodWord } from '../../records/sport-periods';
import { clockText } from './match-time.component';
import { EParticipant } from './participant.enum';
import { ScorePipe } from './score.pipe';

describe('texts of live matches', () => {
  // Minute 0 counts as unknown, so the second case falls back to characters 3 to 7 of "00:04:59",
  // which are "04:59".
  it.each([
    { stats: { currentMinute: 67, remainingTime: '00:23:00' }, text: '67`' },
    { stats: { currentMinute: 0, remainingTime: '00:04:59' }, text: '04:59' },
    { stats: {}, text: '' },
    { stats: undefined, text: '' },
  ])('clock $text', ({ stats, text }) => expect(clockText(stats)).toBe(text));

  it.each([
    ['tennis', 'set'],
    ['ice-hockey', 'tercja'],
    ['golf', ''],
    [undefined, ''],
  ])('period of %s: "%s"', (sport, word) => expect(periodWord(sport)).toBe(word));

  // The 0 in "10:0" must stay a number, while an absent score gives undefined and not 0 or NaN.
  it.each([
    ['2:1', 2, 1],
    ['10:0', 10, 0],
    ['', undefined, undefined],
    [undefined, undefined, undefined],
  ])('score %s', (score, home, away) => {
    const pipe = new ScorePipe();
    expect([pipe.transform(score, EParticipant.Home), pipe.transform(score, EParticipant.Away)]).toEqual([home, away]);
  });
});

describe('HtmlPipe', () => {
  @Component({ selector: 'test-text', imports: [HtmlPipe], template: `<p [innerHTML]="text | html: 'free'"></p>` })
  class Text {
    text = '';
  }
  // Renders the text and returns its paragraph. The text must leave some visible characters,
  // because the wait fails if the paragraph stays empty.
  const show = async (text: string): Promise<HTMLElement> => {
    const fixture = TestBed.createComponent(Text);
    fixture.componentInstance.text = text;
    await fixture.whenStable();
    await vi.waitFor(() => expect((fixture.nativeElement as HTMLElement).textContent).not.toBe(''));
    return (fixture.nativeElement as HTMLElement).querySelector('p')!;
  };

  it('keeps tags, classes and inline styles', async () => {
    const markup = '<b class="big" style="color: red">Kurs</b> dnia';
    expect((await show(markup)).innerHTML).toBe(markup);
  });

  it('removes everything that could run, and forms', async () => {
    const text = await show(
      `<b onclick="alert(1)">a</b><script>alert(1)</script><img src="x" onerror="alert(1)"><a href="javascript:alert(1)">b</a><form action="https://evil.test"><input type="password"><button>c</button></form>`,
    );
    // The form and button tags go but the text inside them stays, hence the "c". The script's
    // content is dropped together with its tag.
    expect(text.textContent).toBe('abc');
    expect(text.innerHTML).not.toMatch(/alert|script|onerror|form|input|button/);
  });

  it('shows plain text at once', () =>
    expect(TestBed.runInInjectionContext(() => new HtmlPipe()).transform('I liga')).toBe('I liga'));
});
