/*
 * Renders one row of the results table and builds the link to the results of the match. Virtual
 * matches are shown by name and have no region cell; others are shown by their participants. The
 * link's pseudo-element is stretched over the row, which works because the row is the positioned
 * ancestor. The displayed name also travels with the link as navigation state.
 */
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { HelperService } from '../../core/text/helper.service';
import type { ResultMatch } from '../../records/results.model';
import { ResultsDatePipe } from './results-date.pipe';
import { TapOnceDirective } from '../../ui/views/tap-once.directive';

/** A settled match; the whole row leads to its results. */
@Component({
  selector: 'tr[results-matches-item]',
  imports: [ResultsDatePipe, RouterLink, TapOnceDirective],
  template: `
    <td>
      <a appTapOnce [routerLink]="address()" [state]="{ match: name() }">
        @if (type() === 'virtual') {
          {{ match().name }}
        } @else if (match().participants; as participants) {
          {{ participants.home }}
          @if (participants.away) {
            <small>vs</small> {{ participants.away }}
          }
        }
      </a>
    </td>
    @if (type() !== 'virtual') {
      <td>{{ match().region }}</td>
    }
    <td>{{ match().date | resultsDate }}</td>
  `,
  styles: `
    :host {
      position: relative;
    }
    a::after {
      content: '';
      position: absolute;
      inset: 0;
    }
    :host(:active) {
      background: var(--qv-fill);
    }
  `,
})
export class ResultsMatchesItemComponent {
  private readonly helper = inject(HelperService);

  readonly match = input.required<ResultMatch>();
  readonly type = input<string>();
  readonly sport = input.required<{ id: number; slug: string }>();

  /**
   * Gives "Żubry (K) vs Fala" for two participants, "Wyścig" for one, and the match's own name if
   * there is none.
   */
  protected readonly name = computed(() => {
    const { participants, name } = this.match();
    return [participants?.home, participants?.away].filter(Boolean).join(' vs ') || name;
  });
  /**
   * The order of the parts must fit the routes of the results section: sport, match, then their
   * readable names. Match 1 of sport 5 becomes "/pl/wyniki/5/1/tenis/…".
   */
  protected readonly address = computed(() => {
    const { id, slug } = this.sport();
    const branch = this.type() === 'virtual' ? '/pl/wyniki/wirtualne' : '/pl/wyniki';
    return [branch, id, this.match().id, slug, this.getParticipantsLabel(this.match())];
  });

  /**
   * The match's own name is used only if there is no participants object. The dash keeps the last
   * part of the address from being empty, as the route expects a segment there.
   */
  private getParticipantsLabel({ participants, name }: ResultMatch): string {
    const sides = participants ? [participants.home, participants.away] : [name];
    const words = sides.filter((side) => !!side).map((side) => this.helper.stringToUrl(side!));
    return words.join('-vs-') || '-';
  }
}
