import { inputBinding, outputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { PaginationComponent } from './pagination.component';

it('the pager shows the pages, emits the chosen one and returns to the first page when the list changes', async () => {
  const itemCount = signal(20);
  const chosen = vi.fn();
  const pager = TestBed.createComponent(PaginationComponent, {
    bindings: [
      inputBinding('itemCount', itemCount),
      inputBinding('itemsPerPage', () => 20),
      outputBinding('page', chosen),
    ],
  });
  const element = pager.nativeElement as HTMLElement;
  const bar = async () => {
    await pager.whenStable();
    const places = [...element.querySelectorAll('pagination-button')].slice(1, -1);
    return places
      .map((one) => (one.matches('.is-active') ? `[${one.textContent.trim()}]` : one.textContent.trim()))
      .join(' ');
  };
  const press = (label: string) =>
    [...element.querySelectorAll('button')]
      .find((one) => one.textContent.trim() === label || one.getAttribute('aria-label')?.startsWith(label))!
      .click();

  expect(await bar()).toBe('');
  itemCount.set(121);
  expect(await bar()).toBe('[1] 2 3 4 5 ... 7');
  press('Poprzednia');
  press('5');
  expect(await bar()).toBe('1 ... 2 3 4 [5] 6');
  press('Następna');
  press('6');
  expect(chosen.mock.calls).toEqual([[4], [5], [5]]);
  itemCount.set(120);
  expect(await bar()).toBe('[1] 2 3 4 5 6');
  expect(chosen).toHaveBeenCalledTimes(3);
});
