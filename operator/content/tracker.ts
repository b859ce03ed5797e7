/*
 * Supplies the match tracker with its data, its script and its page. `trackedMatch` finds a match
 * by the tracker's id and reduces it to a flat record. The script fetches such a record, draws it
 * and asks again 2 seconds after each try, until the match is over or the tracker is removed. The
 * page waits for a message from its parent window, then replaces the tracker it shows with one for
 * the new id. Script and page are strings, so the compiler doesn't notice when a field renamed in
 * `summary` is still read there by its old name.
 */
import type { OfferView } from '../context.ts';
import { matchOfTracker } from '../offer/fixture.ts';
import type { Match } from '../offer/match.ts';
import { courts } from './courts.ts';

/** Data for the match tracker. Ended matches are included, because the tracker shows their final score. */
export function trackedMatch(offer: OfferView, id: string) {
  // The id comes as text, while the offer is searched by number. `matchOfTracker` turns the
  // tracker's number into the offer's own id, so `match` is undefined if the offer has no such
  // match.
  const match = offer.match(matchOfTracker(Number(id)));
  // Finding a match isn't enough: the id must also equal one of its two tracker ids. Both are
  // compared as text, so the spelling counts. If a match has the id 812, "812" gets its summary,
  // but "0812" gets undefined although `Number` reads both as 812. An unknown match gives
  // undefined too, so callers have one case to handle.
  return match && [match.livescoreproId, match.scoreframeId].map(String).includes(id) ? summary(match) : undefined;
}

/**
 * The defaults matter because JSON leaves out undefined fields. The script calls `replace` on the
 * score of a live or ended match, and compares the minute with null, so a missing minute would be
 * printed as "undefined". `isOver` follows from visibility alone: once a match is hidden, the
 * script shows it as ended and stops asking. `sport` is also the key of the court drawing, with
 * football for unknown labels. The first and third sports groups must exist, or this throws.
 */
const summary = ({ participants, date, isLive, isVisible, stats, sportsGroups }: Match) => ({
  home: participants.home,
  away: participants.away ?? '',
  sport: sportsGroups[0].label,
  league: sportsGroups[2].name,
  date,
  isLive,
  isOver: !isVisible,
  score: stats?.score ?? '',
  minute: stats?.currentMinute ?? null,
  event: stats?.eventType ?? '',
  side: stats?.side ?? null,
});

/** Script of the match animation. It loads its own updates, so it works in the app's page as well as in an iframe. */
export const trackerScript = String.raw`(() => {
  const site = new URL('.', document.currentScript.src).href;
  const events = {
    kick_off: 'Rozpoczęcie', attack: 'Atak', dangerous_attack: 'Groźny atak', corner: 'Rzut rożny',
    throw_in: 'Wrzut z autu', goal_kick: 'Rzut od bramki', free_kick: 'Rzut wolny', offside: 'Spalony',
    shot_on_target: 'Strzał celny', shot_off_target: 'Strzał niecelny', goalkeeper_save: 'Obrona bramkarza',
    goal: 'Gol', penalty: 'Rzut karny', yellow_card: 'Żółta kartka', red_card: 'Czerwona kartka',
    substitution: 'Zmiana', point: 'Punkt', ace: 'As', game: 'Gem', timeout: 'Przerwa na żądanie',
    foul: 'Faul', period: '', finished: 'Koniec meczu',
  };
  const style = 'display:grid;gap:8px;padding:16px;background:#10172B;color:#fff;text-align:center;' +
    "font:560 15px/1.35 'Archivo Variable',Roboto,'Noto Sans',sans-serif;font-variant-numeric:tabular-nums";
  const courts = ${JSON.stringify(courts)};
  const pitch = '<svg viewBox="0 0 260 90" fill="none" stroke="#fff" stroke-opacity=".25" stroke-width="1.5" style="width:100%;max-height:180px">' +
    '<g data-court></g>' +
    '<circle data-ball r="5" cy="45" fill="#fff" stroke="none" style="transition:cx 260ms"/></svg>';

  class Generator {
    create(element, name, id, configId, options) {
      const box = document.createElement('div');
      box.id = name;
      box.style.cssText = style;
      box.innerHTML = '<small data-league style="color:#B9C0D4"></small><div style="display:grid;grid-template-columns:1fr auto 1fr;gap:12px;align-items:center">' +
        '<span data-home></span><b data-score style="font-size:40px;line-height:1.15"></b><span data-away></span></div>' + pitch +
        '<span data-news style="color:#FFA36B;min-height:1.35em"></span>';
      element.append(box);
      const put = (key, text) => { box.querySelector('[data-' + key + ']').textContent = text; };
      const ball = box.querySelector('[data-ball]');
      const court = box.querySelector('[data-court]');
      ball.setAttribute('cx', 130);
      let timer;
      let removed = false;
      const read = async () => {
        try {
          const answer = await fetch(site + 'tracker/' + encodeURIComponent(id));
          if (removed) return;
          if (answer.ok) {
            const match = await answer.json();
            // Players of electronic sports are shown on a pitch too.
            court.innerHTML ||= courts[match.sport] || courts.football;
            put('league', match.league);
            put('home', match.home);
            put('away', match.away);
            put('score', match.isLive || match.isOver ? match.score.replace(':', ' : ') : new Date(match.date).toLocaleTimeString('pl', { hour: '2-digit', minute: '2-digit' }));
            const minute = match.isLive && match.minute !== null ? match.minute + '\u2032 ' : '';
            put('news', match.isOver ? 'Koniec meczu' : minute + (events[match.event] || ''));
            ball.setAttribute('cx', match.side === 1 ? 190 : match.side === 2 ? 70 : 130);
            if (match.isOver) return;
          } else if (answer.status === 404) {
            put('news', 'Brak danych o meczu');
          }
        } catch {
          // Without an answer the last picture stays until the next one comes.
        }
        if (!removed) timer = setTimeout(read, 2000);
      };
      read();
      return { remove() { removed = true; clearTimeout(timer); box.remove(); } };
    }
  }
  window.Softnetsport = { LSP: { Generator } };
})();
`;

/**
 * The match tracker's page, which the phone app shows in an iframe. The app sends it the match's id, and the page
 * reports its height to the app.
 */
export const trackerPage = String.raw`<!doctype html>
<html lang="pl"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>Przebieg meczu</title><style>body { margin: 0; background: #10172B; }</style>
<script src="tracker.js?auto_init=false"></script></head>
<body><div id="tracker"></div><script>
  const place = document.getElementById('tracker');
  let shown;
  addEventListener('message', ({ source, data }) => {
    if (source !== parent || !data || typeof data !== 'object' || data.id === undefined || data.id === null) return;
    shown?.remove();
    shown = new Softnetsport.LSP.Generator().create(place, String(data.trackerName), String(data.id), data.configId, data.additionalConfig);
  });
  new ResizeObserver(() => {
    if (!place.offsetHeight) return;
    parent.postMessage({ eventName: 'resize', eventData: { height: { total: place.offsetHeight } } }, '*');
  }).observe(place);
</script></body></html>
`;
