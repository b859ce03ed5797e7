/*
 * Plays events on a football scene in an imitated browser and checks where the ball is, what is
 * visible and which event the manager holds afterwards. A test starts an event and then lets time
 * pass with `run`, so successive `run` calls add up to the time since that event. The scene is
 * created anew before each test, after `Math.random` has been fixed, because the expected
 * positions depend on its value.
 */
import { imitateBrowser, run, type Shown, showScene } from '../shared/scene.fixture';

let scene: Shown;

beforeEach(async () => {
  imitateBrowser();
  // With 0.5, random positions are in the middle of their range, and events that can be shown at either edge of the
  // pitch use the upper one.
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  scene = await showScene('football');
});

afterEach(() => {
  // The scene is destroyed first, while the mocks and imitated globals that it was created with
  // are still in place.
  scene.manager.destroy();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const place = () => scene.at.slice(0, 2);

it.each([
  // The ball must be at `ball` when the event has been shown for `after` ms, and at `next` another `then` ms later. At
  // the end, the animation must show the event `type2` of the team `side2`. "left" is the home team (side 1), which
  // attacks to the right.
  { type: 'goal', side: 1, after: 230, ball: [570, 80], then: 50, next: [332, 86], type2: 'goal', side2: 'left' },
  { type: 'corner', side: 1, after: 1000, ball: [530, 11], then: 0, next: [530, 11], type2: 'dangerous_attack', side2: 'left' },
  { type: 'corner', side: 2, after: 1000, ball: [130, 11], then: 2900, next: [166, 101], type2: 'dangerous_attack', side2: 'right' },
  { type: 'shot_blocked', side: 1, after: 300, ball: [130, 80], then: 2900, next: [218, 101], type2: 'ball_safe', side2: 'left' },
  { type: 'offside', side: 1, after: 1000, ball: [536, 144], then: 2900, next: [449, 101], type2: 'ball_safe', side2: 'right' },
  { type: 'shot_on_target', side: 2, after: 250, ball: [110, 86], then: 2900, next: [218, 101], type2: 'ball_safe', side2: 'left' },
  { type: 'shot_off_target', side: 1, after: 670, ball: [633, 110], then: 20, next: [550, 86], type2: 'ball_safe', side2: 'right' },
  { type: 'penalty', side: 2, after: 1000, ball: [141, 83], then: 5000, next: [141, 83], type2: 'penalty', side2: 'right' },
  { type: 'penalty_missed', side: 1, after: 470, ball: [600, 33], then: 2000, next: [550, 86], type2: 'penalty_missed', side2: 'left' },
  { type: 'goal_kick', side: 1, after: 1500, ball: [263, 46], then: 520, next: [416, 86], type2: 'attack', side2: 'left' },
  { type: 'free_kick', side: 1, after: 3500, ball: [473, 53], then: 520, next: [550, 86], type2: 'dangerous_attack', side2: 'left' },
  { type: 'throw_in', side: 1, after: 1000, ball: [332, 1], then: 3020, next: [332, 41], type2: 'ball_safe', side2: 'left' },
])('moves the ball for $type of side $side, and goes on as $type2', ({ type, side, after, ball, then, next, type2, side2 }) => {
  scene.play(type, side);
  run(after);
  // Compares each coordinate on its own and allows a difference of less than 6, so 575 passes for
  // 570, but 576 fails.
  const near = (found: number[], wanted: number[]) =>
    found.forEach((value, i) => expect(Math.abs(value - wanted[i]!), `${found} for ${wanted}`).toBeLessThan(6));
  near(place(), ball);
  run(then);
  near(place(), next);
  expect(scene.manager.updateData).toMatchObject({ type: type2, side: side2 });
}); // prettier-ignore

it('keeps the ball in the part of the pitch that an event names, until the next event', () => {
  scene.play('attack', 2);
  for (let move = 0; move < 20; move++) {
    run(500);
    // The lower limit counts only from the fourth round, 2000 ms after the event, whereas the
    // upper limit holds from the first.
    if (move > 2) expect(place()[0]).toBeGreaterThan(221);
    expect(place()[0]).toBeLessThan(333);
  }
  scene.play('yellow_card', 2);
  expect(scene.ball.visible).toBe(false);
});

it('breaks off a move of the ball for a new event', () => {
  scene.play('shot_on_target', 1);
  run(1000);
  scene.play('red_card', 1);
  run(5000);
  // The 5000 ms are longer than a shot on target needs to go on as `ball_safe` in the table above.
  // If the old move were still running, its end would have replaced the red card.
  expect(scene.manager.updateData.type).toBe('red_card');
  expect(scene.info.alpha).toBe(1);
});

it('shows a new event that comes just before the previous move ends', () => {
  scene.play('offside', 1);
  run(950);
  scene.send('corner', 1);
  run(90);
  // 1040 ms after the offside began, its move must not have replaced the corner that arrived in
  // between.
  expect(scene.manager.updateData).toMatchObject({ type: 'corner', side: 'left' });
});

it('lets the keeper catch the ball before play goes on', () => {
  scene.play('goalkeeper_save', 1);
  expect(scene.actions.visible).toBe(false);
  run(500);
  // The keeper's animation replaces the ball for a while. The ball returns when play goes on as
  // `ball_safe`, at the latest 2050 ms after the start.
  expect([scene.actions.visible, scene.ball.visible]).toEqual([true, false]);
  run(1550);
  expect([scene.ball.visible, scene.manager.updateData.type]).toEqual([true, 'ball_safe']);
});

it('takes a throw-in from where the ball went out, unless that is near a corner', () => {
  scene.play('throw_in', 1);
  run(1100);
  // The ball is at x = 332, and 88 is the arrow's offset for the touchline chosen with the fixed
  // random value.
  expect(scene.actions.x).toBe(332 + 88);
  scene.ball.x = 455;
  scene.play('throw_in', 2);
  run(1100);
  expect(place()).toEqual([300, 1]);
});

it('shows the sample events one after the other, with a pause before they start over', () => {
  const shown = Array.from({ length: 58 }, () => {
    scene.manager.changeDemoAction();
    return `${scene.manager.updateData.type} ${scene.manager.updateData.side}`;
  });
  // There are 56 sample steps, so index 55 is the last one. Index 56 is the pause, which leaves
  // the last event in place, and index 57 is the first step again.
  expect([shown[0], shown[55], shown[56], shown[57]]).toEqual([
    'ball_safe left',
    'ball_safe right',
    'ball_safe right',
    'ball_safe left',
  ]);
});
