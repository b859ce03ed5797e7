import { randomUUID } from 'node:crypto';
import type { FastifyRequest } from 'fastify';
import { refuse } from '../accounts/requests.ts';
import { lazyState, type ServerContext, type Service } from '../server-context.ts';
import { type Query, textOf } from '../query.ts';

/** The virtual games, by their ids in the server settings. Players play for points, not for money. */
const games: Record<string, { title: string; kind: 'race' | 'match'; names: readonly string[] }> = {
  1: { title: 'Wyścigi', kind: 'race', names: ['Grom', 'Iskra', 'Wicher', 'Orzeł'] },
  2: { title: 'Tenis', kind: 'match', names: ['A. Wrona', 'M. Lis'] },
  3: { title: 'Piłka nożna', kind: 'match', names: ['Żubry', 'Fala'] },
  4: { title: 'Wyścigi na żądanie', kind: 'race', names: ['Grom', 'Iskra', 'Wicher'] },
  5: { title: 'Wyścigi psów', kind: 'race', names: ['Azor', 'Burza', 'Ciapek', 'Figa'] },
  6: { title: 'Piłka nożna na żądanie', kind: 'match', names: ['Wilki', 'Fala'] },
};

const LONGEST_VISIT = 60 * 60_000;

/** For each opened game, the player who opened it. The key is the `visit` parameter in the game's address. */
const visitsOf = lazyState((_server: ServerContext) => new Map<string, { player?: string; until: number }>());

/**
 * Opens a game by redirecting the browser to the game's page. The phone app instead gets a line of HTML and searches it
 * for the page's address.
 */
export const gameStarts: Service = {
  base: '/wallet-api',
  register(app, server) {
    const visits = visitsOf(server);
    app.get('/games/start/:id/', (request, reply) => {
      const { id } = request.params as { id: string };
      if (!Object.hasOwn(games, id)) throw refuse.request('Nie ma takiej gry', 404);
      const now = server.clock.now();
      for (const [visit, { until }] of visits) if (until < now) visits.delete(visit);
      const visit = randomUUID();
      visits.set(visit, { player: server.sessions.account(request)?.login, until: now + LONGEST_VISIT });
      const address = `${request.protocol}://${request.host}/site/games/${id}?visit=${visit}`;
      if (!('is_mobile' in (request.query as Query))) return reply.redirect(address);
      return reply
        .type('text/html; charset=utf-8')
        .send(`<!doctype html><body onload="window.location='${address}';return false;"></body>`);
    });
  },
};

export const gamePages: Service = {
  base: '/site',
  register(app, server) {
    app.get('/games/:id', (request: FastifyRequest, reply) => {
      const { id } = request.params as { id: string };
      const query = request.query as Query;
      const visit = visitsOf(server).get(textOf(query, 'visit') ?? '');
      if (!visit || !Object.hasOwn(games, id)) throw refuse.request('Ta gra już się skończyła', 404);
      const hasKeyboard = textOf(query, 'mobileapp') === '1';
      return reply.type('text/html; charset=utf-8').send(gamePage({ ...games[id]!, ...visit, hasKeyboard }));
    });
  },
};

type Game = (typeof games)[string] & { player?: string; hasKeyboard: boolean };

const gamePage = ({ title, kind, names, player = 'Gość', hasKeyboard }: Game) => `<!doctype html>
<html lang="pl"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1"><title>${title}</title>
<style>
  * { box-sizing: border-box; }
  body { margin: 0; min-height: 100vh; background: #10172B; color: #fff; font: 450 15px/1.4 'Archivo Variable', Roboto, 'Noto Sans', sans-serif; }
  header { display: flex; align-items: center; gap: 12px; padding: 8px 12px; background: #1E2742; }
  header b { flex: 1; font-size: 17px; } header small { color: #B9C0D4; }
  button, input { min-height: 48px; border: 0; border-radius: 8px; font: inherit; }
  button { padding: 0 16px; background: #1E2742; color: #fff; font-weight: 680; }
  header button { min-width: 48px; background: none; font-size: 24px; }
  main { display: grid; gap: 16px; max-width: 560px; margin: 0 auto; padding: 16px; }
  .choices { display: flex; gap: 8px; } .choices button { flex: 1; padding: 0 4px; } [aria-pressed=true] { background: #fff; color: #10172B; }
  .lane { position: relative; height: 44px; border-bottom: 1px dashed #3A4669; }
  .lane span { position: absolute; left: 0; top: 8px; padding: 2px 10px; border-radius: 16px; background: #A9B5FF; color: #10172B; font-weight: 680; transition: left .3s linear; }
  .score { font-size: 48px; font-weight: 720; text-align: center; } .score small { display: block; font-size: 15px; color: #B9C0D4; }
  label { display: flex; align-items: center; gap: 12px; } input { width: 120px; padding: 0 12px; background: #fff; color: #10172B; }
  #start { background: #fff; color: #10172B; } #start:disabled { opacity: .4; } #result { min-height: 21px; font-weight: 680; text-align: center; }
</style></head><body>
<header><button id="back" aria-label="Wróć">‹</button><b>${title}</b><small id="player">${player}</small></header>
<main>
  <div id="field"></div>
  <div class="choices"></div>
  <label>Punkty <input id="points" inputmode="decimal" value="10" autocomplete="off"></label>
  <button id="start">Graj</button>
  <p id="result" role="status"></p>
  <small>Gra pokazowa na punkty, bez pieniędzy.</small>
</main>
<script>
  const names = ${JSON.stringify(names)}, race = ${kind === 'race'};
  const find = (selector) => document.querySelector(selector);
  const add = (parent, tag, text) => Object.assign(parent.appendChild(document.createElement(tag)), { textContent: text });
  find('#back').onclick = () => parent.postMessage({ action: 'CLICK', target: 'LOGO-BACKBUTTON' }, '*');

  const field = find('#field'), points = find('#points'), start = find('#start');
  const runners = race ? names.map((name) => { const lane = add(field, 'div', ''); lane.className = 'lane'; return add(lane, 'span', name); }) : [];
  const score = race ? null : Object.assign(add(field, 'div', ''), { className: 'score' });
  const showScore = (goals, minute) => { score.textContent = goals.join(' : '); add(score, 'small', names.join(' – ') + ', ' + minute + ' min'); };
  if (score) showScore([0, 0], 0);

  let chosen = 0;
  const keys = (race ? names : [names[0], 'Remis', names[1]]).map((name, index) => {
    const key = add(find('.choices'), 'button', name);
    key.onclick = () => { chosen = index; keys.forEach((one, at) => one.setAttribute('aria-pressed', at === chosen)); };
    return key;
  });
  keys[0].onclick();

  start.onclick = () => {
    start.disabled = true;
    find('#result').textContent = '';
    const progress = names.map(() => 0);
    let minute = 0;
    const turn = setInterval(() => {
      let winner = -1;
      if (race) {
        progress.forEach((_, at) => { progress[at] = Math.min(80, progress[at] + Math.random() * 9); runners[at].style.left = progress[at] + '%'; });
        if (Math.max(...progress) >= 80) winner = progress.indexOf(Math.max(...progress));
      } else {
        minute += 5;
        if (Math.random() < 0.16) progress[Math.random() < 0.5 ? 0 : 1]++;
        showScore(progress, minute);
        if (minute >= 90) winner = progress[0] === progress[1] ? 1 : progress[0] > progress[1] ? 0 : 2;
      }
      if (winner < 0) return;
      clearInterval(turn);
      start.disabled = false;
      const stake = parseFloat(points.value.replace(',', '.')) || 0;
      find('#result').textContent = keys[winner].textContent + (winner === chosen ? ': wygrywasz ' + stake * keys.length + ' pkt' : ': tym razem nie');
    }, 300);
  };

  // A terminal has no keyboard of its own: the app lends its keys.
  if (${!hasKeyboard}) {
    const ask = (action, data) => parent.postMessage({ action, data }, '*');
    points.inputMode = 'none';
    points.onfocus = () => ask('openKeyboard', {});
    addEventListener('message', ({ source, data }) => {
      if (source !== parent || !data) return;
      const { action, data: sent } = data;
      const { selectionStart: at, selectionEnd: end } = points;
      if (action === 'characterPressed') points.setRangeText(sent.character, at, end, 'end');
      if (action === 'value') points.value = sent.value;
      if (action === 'backspace') points.setRangeText('', Math.max(0, at === end ? at - 1 : at), end, 'end');
      if (action === 'left' || action === 'right') points.selectionStart = points.selectionEnd = Math.max(0, at + (action === 'left' ? -1 : 1));
      if (action === 'clear') points.value = '';
      if (action === 'close') points.blur();
    });
  }
</script></body></html>`;
