import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { MatchesGroup } from '../../offer/store/sort-matches.service';
import { shownTab } from './shown-tab';

it('shows another tab while the chosen one is empty, and keeps to that tab whatever the order', () => {
  const chosen = signal('football');
  const groups = signal<string[]>([]);
  const shown = TestBed.runInInjectionContext(() =>
    shownTab(chosen, () => groups().map((label, id) => ({ id, label, name: label, matches: [] }) as MatchesGroup)),
  );
  const seen = [[], ['top', 'football'], ['tennis', 'top'], ['top', 'tennis'], ['top', 'football', 'tennis']].map(
    (labels) => {
      groups.set(labels);
      return shown();
    },
  );
  expect(seen).toEqual(['football', 'football', 'tennis', 'tennis', 'football']);
});
