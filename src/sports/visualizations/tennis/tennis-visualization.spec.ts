/*
 * Plays tennis events in an imitated browser and checks, at chosen moments, where the ball is and
 * whether the text is visible. The expected times are sums of the steps in the gameplay: 600 ms
 * for a rally shot, 500 ms from the bounce to the player, and 450 ms for a serve.
 */
import type { VisualizationEvent } from '../shared/visualization.model';
import { imitateBrowser, run, type Shown, showScene } from '../shared/scene.fixture';

let scene: Shown;
const home: Partial<VisualizationEvent> = { server: 1, gameScore: ['15', '0'] };
const nextPoint: Partial<VisualizationEvent> = { server: 1, gameScore: ['30', '0'] };

beforeEach(async () => {
  imitateBrowser();
  // Puts every shot in the middle of its landing zone, so the places can be predicted: x from 374
  // to 518 and y from 47 to 135 give (446, 91).
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  scene = await showScene('tennis');
});

afterEach(() => {
  scene.manager.destroy();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * The third value is the height above the ground and counts upwards, so a held ball is at 40
 * although the gameplay stores -40.
 */
const near = (x: number, y: number, height: number) => {
  scene.at.forEach((value, i) => expect(Math.abs(value - [x, y, height][i]!), `${scene.at}`).toBeLessThan(9));
};
/**
 * Duration of a point in the tennis animation, in ms: two shots from player to player, and a last one until it lands.
 */
const UNTIL_DECIDED = 2 * 1100 + 590;

it('plays a point in three shots from the centre, and shows its text at the last one', () => {
  scene.play('point', 1, home);
  near(329, 98, 40);
  run(590);
  near(446, 91, 0);
  run(500);
  near(546, 85, 40);
  run(600);
  near(213, 91, 0);
  expect(scene.info.visible).toBe(false);
  run(UNTIL_DECIDED - 1690);
  near(446, 91, 0);
  expect(scene.info.visible).toBe(true);
});

it('serves and rallies on after a point, until the next one ends the rally', () => {
  scene.play('point', 1, home);
  // After the deciding shot come 500 ms of roll-out and the pause of 2000 ms. The first serve then
  // starts from the second of the two serving places, because the side is swapped before it is
  // used.
  run(UNTIL_DECIDED + 500 + 2000 + 20);
  near(84, 110, 40);
  run(500 + 1300 + 440);
  near(400, 60, 0);
  run(3000);
  expect(scene.info.visible).toBe(false);
  const [x] = scene.at;
  scene.play('point', 1, nextPoint);
  expect(Math.abs(scene.at[0] - x)).toBeLessThan(90);
  let shown = 0;
  // If the text never appears, `shown` ends at 5000 and the next check fails.
  for (let ms = 0; ms < 5000 && !scene.info.visible; ms += 10, shown = ms) run(10);
  expect(shown).toBeLessThan(3400);
});

it.each([
  ['in the pause after a point', 1000],
  ['just before the serve', 2300],
])('starts at the centre for a point that comes %s', (_, wait) => {
  scene.play('point', 1, home);
  // Waits until the first point is over and the players are in the middle of the next rally.
  run(UNTIL_DECIDED + 500 + 2000 + 5000);
  scene.play('point', 1, nextPoint);
  for (let ms = 0; ms < 4000 && !scene.info.visible; ms += 10) run(10);
  // The text appears when the last shot starts, so 1100 ms later the pause of 2000 ms begins. A
  // wait of 1000 falls within it, and 2300 falls in the 500 ms before the ball is tossed.
  run(1100 + wait);
  scene.play('point', 1, { server: 1, gameScore: ['40', '0'] });
  near(329, 98, 40);
  expect(scene.info.visible).toBe(false);
  run(UNTIL_DECIDED);
  expect(scene.info.visible).toBe(true);
});

// The starting place depends on the server and not on the event's side; a missing server counts as
// the right side.
it.each([
  ['ace', 1, 1, [84, 110], [400, 60]],
  ['ace', 2, 2, [577, 110], [260, 60]],
  ['service_fault', 2, undefined, [577, 110], [213, 27]],
  ['double_fault', 1, 1, [84, 110], [446, 27]],
] as const)('serves for %s of side %s, server %s, from %s to %s', (type, side, server, from, to) => {
  scene.play(type, side, { server });
  near(from[0], from[1], 40);
  run(500 + 1300 + 450);
  near(to[0], to[1], 0);
});

it('lets it rain until the next action', () => {
  scene.play('rain_delay');
  run(2000);
  expect([scene.manager.particles !== undefined, scene.ball.visible]).toEqual([true, false]);
  scene.play('ball_in_play', 2);
  expect([scene.manager.particles, scene.ball.visible, scene.info.visible]).toEqual([undefined, true, false]);
});
