import type { MatchesService } from '../offer/store/matches.service';
import type { MatchesGroup } from '../offer/store/sort-matches.service';
import type { Match } from '../records/match.model';

/**
 * Fades out the marks of risen and fallen odds with a delayed animation. The app itself avoids such animations, because
 * they are repainted all the time.
 */
const FLASH = `
.qv-odds:is(.is-increased, .is-decreased)::before,
.qv-odds:is(.is-increased, .is-decreased)::after { animation: qv-fade 0.5s 2.5s both }`;

/**
 * Renders the list of live matches without a framework, for comparison with the app's own list. It keeps each row's
 * nodes and updates only those whose content has changed.
 */
export function drawByHand(host: HTMLElement, groups: MatchesGroup[], store: MatchesService | null): void {
  const template = document.createElement('template');
  template.innerHTML = `<div class="qv-halves qv-match"><button class="to-match" style="display: grid; text-align: left">
    <span class="qv-when"><span> </span><span class="qv-live">na żywo</span></span
    ><span class="qv-side"><span> </span><b> </b></span><span class="qv-side"><span> </span><b> </b></span></button
    ><div class="qv-cells">${'<div class="qv-cell"><button class="qv-odds"> </button></div>'.repeat(3)}</div></div>`;
  const rows = new Map<number, (match: Match) => void>();
  const list = document.createDocumentFragment();
  for (const { name, matches } of groups) {
    const group = document.createElement('div');
    group.className = 'qv-group';
    const rowsHost = document.createElement('div');
    rowsHost.style.cssText = `content-visibility: auto; contain-intrinsic-height: auto ${matches.length * 5}rem`;
    const chooser = `<div class="qv-halves"><button class="qv-chooser"><span>3-way</span></button>
      <div class="qv-cells qv-heads"><span>1</span><span>x</span><span>2</span></div></div>`;
    group.innerHTML = `<h2 class="qv-league qv-group-head"></h2>${list.childElementCount ? '' : chooser}`;
    group.firstElementChild!.textContent = `${matches[0]!.sportsGroups[1]!.name} | ${name}`;
    for (const match of matches) {
      const row = template.content.firstElementChild!.cloneNode(true) as HTMLElement;
      const update = updater(row, match);
      update(match);
      rows.set(match.id, update);
      rowsHost.append(row);
    }
    group.append(rowsHost);
    list.append(group);
  }
  const style = document.createElement('style');
  style.textContent = FLASH;
  host.append(style, list);
  document.addEventListener('animationend', ({ target }) =>
    (target as Element).classList.remove('is-increased', 'is-decreased'),
  );
  store?.matchUpdater.subscribe(({ match }) => rows.get(match.id)!(match));
}

function updater(row: HTMLElement, { participants }: Match): (match: Match) => void {
  const [minute] = row.querySelectorAll('.qv-when > span');
  const sides = row.querySelectorAll('.qv-side');
  sides[0]!.firstElementChild!.textContent = participants.home;
  sides[1]!.firstElementChild!.textContent = participants.away!;
  const scores = [...sides].map((side) => side.lastElementChild!.firstChild as Text);
  const clock = minute!.firstChild as Text;
  const buttons = [...row.querySelectorAll<HTMLButtonElement>('.qv-odds')].map((element) => ({
    element,
    text: element.firstChild as Text,
    rate: {},
    isSuspended: false,
  }));
  let shownScore = '';
  let shownMinute = -1;
  return ({ stats, isSuspended, primaryMarkets: [market] }) => {
    if (shownMinute !== stats!.currentMinute) clock.data = `${(shownMinute = stats!.currentMinute!)}\``;
    if (shownScore !== stats!.score) {
      shownScore = stats!.score!;
      shownScore.split(':').forEach((score, side) => (scores[side]!.data = score));
    }
    buttons.forEach((button, i) => {
      const { rate, isSuspended: isClosed } = market!.selections[i]!;
      if (button.rate !== rate) {
        button.rate = rate;
        button.text.data = `${rate.decimal}`;
        button.element.classList.toggle('is-increased', !!rate.isIncreased);
        button.element.classList.toggle('is-decreased', !!rate.isDecreased);
      }
      const suspended = isSuspended || market!.isSuspended || isClosed;
      if (button.isSuspended !== suspended) {
        button.element.disabled = button.isSuspended = suspended;
        button.element.classList.toggle('is-suspended', suspended);
      }
    });
  };
}
