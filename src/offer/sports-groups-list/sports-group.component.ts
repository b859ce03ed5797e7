import { Component, computed, inject, input } from '@angular/core';
import { SportsGroupsService } from '../store/sports-groups.service';
import { OfferType } from '../../records/app.enums';
import type { SportsGroup } from '../../records/sports-group.model';
import { NavigateFromTypes } from '../odds/navigate-from-types';
import { GroupCountsService, type GroupsListType, ROOT_GROUP_ID } from './group-counts.service';
import { LinkOpenDirective } from '../../ui/views/link-open.directive';

/** One sport, region or league of the list, with a link to the level below. */
@Component({
  selector: 'sports-group',
  imports: [LinkOpenDirective],
  host: { role: 'listitem', '[hidden]': '!matchesCount()' },
  template: `
    @if (group().name) {
      <a [attr.href]="address()" (linkOpen)="openSportsGroup()">
        @if (hasIcon()) {
          <img [class]="isSport() ? 'qv-ico' : 'qv-flag'" src="img/icons/sports/{{ group().label }}.svg" alt="" />
        }
        <span>{{ group().name }}</span>
        <b [class.is-blinking]="isBlinking()" (animationend)="stopBlinking()">{{ matchesCount() }}</b>
        <img class="qv-ico qv-ico-sm" src="img/icons/arrow-right-white.png" alt="" />
      </a>
    }
  `,
  styles: `
    .qv-flag {
      width: 1.25rem;
      height: 1.25rem;
    }
    .is-blinking {
      animation: flash 3s ease-in-out;
    }
    @keyframes flash {
      33%,
      66%,
      100% {
        opacity: 0;
      }
      0%,
      50%,
      83% {
        opacity: 1;
      }
    }
  `,
})
export class SportsGroupComponent {
  private readonly groups = inject(SportsGroupsService);
  private readonly counts = inject(GroupCountsService);

  readonly group = input.required<SportsGroup>();
  readonly type = input.required<GroupsListType>();
  readonly hasIcon = input(true);

  protected readonly isSport = computed(() => this.group().parentId === ROOT_GROUP_ID);
  protected readonly matchesCount = computed(() => this.counts.matchesCount(this.group(), this.type()));
  protected readonly isBlinking = computed(() => this.counts.hasJustChanged(this.group(), this.type()));

  // Entries of the live list lead to live matches, all others to upcoming matches. The section of the open page doesn't
  // matter.
  private readonly section = computed(() => (this.type() === 'live' ? OfferType.live : OfferType.prematch));
  protected readonly address = computed(() => this.groups.addressOf(this.group().id, this.section()));

  protected stopBlinking(): void {
    this.counts.markAsSeen(this.group(), this.type());
  }

  protected openSportsGroup(): void {
    const isSingle = this.matchesCount() === 1;
    this.groups.openSportsGroupFromAnywhere(
      this.group().id,
      this.section(),
      isSingle ? { fragment: NavigateFromTypes.NAVIGATE_FROM_SINGLE_SPORTS_GROUP } : undefined,
    );
  }
}
