import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { reading } from '../../core/requests/loaded';
import { LoadingStateComponent } from './loading-state.component';

@Component({
  imports: [LoadingStateComponent],
  template: `
    <loading-state [of]="rows.state()" (retry)="rows.reload()">Lista jest pusta</loading-state>
    @for (row of rows.value(); track row) {
      <b>{{ row }}</b>
    }
  `,
})
class RowsComponent {
  readonly page = signal(1);
  readonly answers: (() => Promise<string[]>)[] = [];
  readonly rows = reading({ params: () => this.page(), read: () => this.answers.shift()!(), isSameList: () => true });
}

it('a list shows that it is loading, has failed or is empty, and its button tries again', async () => {
  const fixture = TestBed.createComponent(RowsComponent);
  const element = fixture.nativeElement as HTMLElement;
  const { answers, page, rows } = fixture.componentInstance;
  const settled = async () => {
    await new Promise((resolve) => setTimeout(resolve));
    await fixture.whenStable();
    return element.textContent.replace(/\s+/g, ' ').trim();
  };
  const offline = () => Promise.reject(new ProgressEvent('error'));
  const failure = 'Problemy z połączeniemSpróbuj ponownie';

  answers.push(() => new Promise(() => undefined));
  await settled();
  expect(element.querySelector('.qv-preloader')).not.toBeNull();

  answers.push(
    offline,
    () => Promise.resolve(['a']),
    offline,
    () => Promise.resolve([]),
  );
  rows.reload();
  expect(await settled()).toBe(failure);
  element.querySelector('button')!.click();
  expect(await settled()).toBe('a');
  page.set(2);
  expect(await settled()).toBe(`${failure}a`);
  element.querySelector('button')!.click();
  expect(await settled()).toBe('Lista jest pusta');
});
