import { type Container } from '../scene/nodes';
import { event, hasFrames, imitateBrowser, loads, missing, run, showScene, written } from './scene.fixture';
import { VisualizationsManager } from './visualizations-manager';

beforeEach(() => {
  imitateBrowser();
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

it('shows the last of the events that come within 100 ms, and no event that it does not know', async () => {
  const scene = await showScene('football');
  scene.send('red_card', 1);
  run(50);
  scene.send('offside', 2);
  run(120);
  expect([written.includes('name of red_card'), written.includes('name of offside')]).toEqual([false, true]);
  expect([scene.actions.visible, scene.background.scaleX]).toEqual([true, 0]);
  scene.play('coin_toss', 1);
  expect(written.at(-1)).not.toBe('name of coin_toss');
  expect(scene.actions.visible).toBe(true);
});

it('shows an event that came before the pictures had loaded, and does without pictures that fail to load', async () => {
  missing.push('ball.svg', 'logo');
  const manager = new VisualizationsManager({
    baseUrl: 'base/',
    container: document.createElement('div'),
    sportName: 'football',
  });
  manager.update({ event: event('goal', 2), actionName: 'Gol!' });
  await vi.waitFor(() => {
    run(120);
    expect(written).toContain('Gol!');
  });
  run(3000);
  expect(written).toContain('Away');
  expect(loads).toContain('base/assets/gfx/football/field/green.svg');
});

it('cleans up after a closed match, and leaves the pictures of other matches alone', async () => {
  const container = document.createElement('div');
  const early = new VisualizationsManager({ baseUrl: '', container, sportName: 'football' });
  early.destroy();
  const scene = await showScene('football', container);
  expect([early.clock.isIdle, early.stage.children.length]).toEqual([true, 0]);
  expect(container.childElementCount).toBe(1);
  scene.play('attack', 1);
  scene.manager.destroy();
  expect([hasFrames(), scene.manager.clock.isIdle, container.childElementCount]).toEqual([false, true, 0]);
});

it('holds the ball still while nobody can see the picture', async () => {
  let see!: (seen: { isIntersecting: boolean }[]) => void;
  vi.stubGlobal('IntersectionObserver', class {
    constructor(call: typeof see) { see = call; }
    observe() {}
    disconnect() {}
  }); // prettier-ignore
  const scene = await showScene('football');
  see([{ isIntersecting: true }]);
  scene.play('shot_on_target', 1);
  run(100);
  const { x } = scene.ball;
  see([{ isIntersecting: false }]);
  run(5000);
  see([{ isIntersecting: true }]);
  run(10);
  expect(scene.ball.x).toBe(x);
  run(300);
  expect(scene.ball.x).toBe(550);
});

it('draws the text again when the page becomes visible again', async () => {
  const scene = await showScene('football');
  scene.play('red_card', 1);
  run(5000);
  written.length = 0;
  run(100);
  expect(written).toEqual([]);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(written).toContain('name of red_card');
  scene.manager.destroy();
});

it.each([
  ['football', 'goal'],
  ['tennis', 'point'],
] as const)('shows only the outcome to users who prefer reduced motion: %s, %s', async (sport, type) => {
  vi.stubGlobal('matchMedia', () => ({ matches: true }));
  const scene = await showScene(sport);
  for (const gameScore of [['15', '0'], ['30', '0']] as const) scene.send(type, 1, { gameScore }); // prettier-ignore
  expect(written).toEqual(expect.arrayContaining([`name of ${type}`, 'Home']));
  expect([scene.info.visible, scene.info.alpha, scene.ball.visible, hasFrames()]).toEqual([true, 1, false, false]);
});

it.each([
  ['the same again', {}, false],
  ['another score', { score: ['2', '0'] }, true],
  ['another period', { periodName: '2 połowa' }, true],
  ['the next point', { gameScore: ['30', '0'] }, true],
  ['the next game', { setScore: ['1', '0'] }, true],
  ['another server', { server: 2 }, false],
] as const)('knows whether an update is a new event: %s (%#)', async (_, more, isNew) => {
  const { manager } = await showScene('football');
  manager.update({ event: event('goal', 1), actionName: 'one' });
  manager.update({ event: event('goal', 1, more), actionName: 'two' });
  expect(manager.updateData.actionName).toBe(isNew ? 'two' : 'one');
});

describe('the text over the pitch', () => {
  const texts = (info: Container) => ({ info: info.children[1]!, participant: info.children[2]! });

  it('is shown beside the event, with the name of the side if the event has one', async () => {
    const scene = await showScene('football');
    scene.play('attack', 2);
    run(400);
    expect(scene.info.x).toBeCloseTo(331.5 + 50 + 70 * 0.7);
    expect(texts(scene.info).participant.visible).toBe(true);
    scene.play('attack', undefined);
    expect(texts(scene.info).participant.visible).toBe(false);
  });

  it('cuts a long name off with "…", and keeps it readable in a small picture', async () => {
    const scene = await showScene('football');
    const participants = { home: 'A'.repeat(27), away: 'B' };
    const name = texts(scene.info).participant.children[0]!;
    scene.play('attack', 1, { participants });
    run(400);
    expect(written).toContain(`${'A'.repeat(25)}…`);
    expect(name.scale).toBe(1);
    scene.manager.shownScale = 360 / 663;
    scene.play('attack', 2, { participants });
    expect(20 * name.scale * scene.info.scale * scene.manager.shownScale).toBeCloseTo(11);
  });

  it('names periods, and shows the score', async () => {
    const scene = await showScene('football');
    scene.play('period', undefined, { periodName: 'Przerwa', score: ['3', '2'] });
    expect(scene.info.alpha).toBe(0);
    run(2500);
    expect(written).toEqual(expect.arrayContaining(['Przerwa', '3', '2']));
    expect([scene.info.alpha, scene.info.scaleX, scene.background.scaleX]).toEqual([1, 0.9, 1]);
  });
});
