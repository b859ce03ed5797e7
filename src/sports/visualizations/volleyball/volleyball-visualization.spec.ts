/*
 * Plays volleyball events in a real scene with a controlled clock, and checks where the ball is,
 * which side plays it and what the text shows.
 */
import { imitateBrowser, run, type Shown, showScene, written } from '../shared/scene.fixture';

let scene: Shown;

beforeEach(async () => {
  imitateBrowser();
  let randomCalls = 0;
  // Cycles through 0.50, 0.51 and 0.52, so targets lie near the middle of their zones without
  // coinciding from one stroke to the next.
  vi.spyOn(Math, 'random').mockImplementation(() => 0.5 + (randomCalls++ % 3) / 100);
  scene = await showScene('volleyball');
});

afterEach(() => {
  scene.manager.destroy();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * Compares x, y and height. The margin of 9 absorbs the small random offsets and the unfinished
 * ends of flights.
 */
const near = (x: number, y: number, height: number) => {
  scene.at.forEach((value, i) => expect(Math.abs(value - [x, y, height][i]!), `${scene.at}`).toBeLessThan(9));
};

// The expected x values are zone middles: reception (130 + 262) / 2 = 196, set 306, spike about
// 445. The waits follow the strokes' durations, with 2000 + 500 before the next serve.
it('takes, sets and spikes a point; then the same side serves and the rally goes on', () => {
  scene.play('point', 1, { periodScore: ['24', '15'] });
  run(1000);
  near(196, 161, 50);
  run(990);
  near(306, 161, 50);
  run(600);
  near(306, 161, 90);
  expect(scene.info.visible).toBe(false);
  run(300);
  near(445, 161, 0);
  expect([scene.info.visible, written.includes('24')]).toEqual([true, true]);
  run(2000 + 500 + 20);
  near(40, 213, 50);
  run(1300 + 590);
  near(462, 161, 25);
  expect(scene.manager.updateData.side).toBe('right');
  run(1000 + 600 + 400);
  near(214, 161, 25);
  expect(scene.manager.updateData.side).toBe('left');
});

it.each([
  [1, [40, 213], 495],
  [2, [561, 98], 164],
] as const)('sends an ace of side %s from %s to the back of the other half', (side, from, x) => {
  // The middle of the ace zone is 494.5 for the left side and 163.5 for the right.
  scene.play('ace', side);
  near(from[0], from[1], 50);
  run(500 + 1300 + 620);
  near(x, 161, 0);
});

it('stops the rally for a timeout, and names nobody at the end of a period', () => {
  scene.play('point', 1);
  run(1500);
  scene.play('timeout');
  // An unchanged x after 5000 proves that no stroke of the old rally is still running.
  const { x } = scene.ball;
  run(5000);
  expect([scene.ball.visible, scene.ball.x]).toEqual([false, x]);
  scene.play('period', undefined, { periodName: 'Przerwa' });
  run(3000);
  expect(written).toContain('Przerwa');
  expect(scene.info.children[2]!.visible).toBe(false);
});

it("rolls the scorer's points up with the ball, from the second ace on, and catches up on missed points", () => {
  const [home, , away] = scene.info.children[3]!.children;
  const serve = (...periodScore: readonly [string, string]) => {
    scene.play('ace', 1, { periodScore });
    const before = home!.y;
    // 1800 covers wait and toss, so this looks at the score 750 after the ball was hit.
    run(1800 + 750);
    const during = home!.y;
    run(1000);
    return [before, during < 0, home!.y, away!.y];
  };
  // The first ace has no earlier score to roll from. The second jumps from 2 to 4: the scorer's
  // points roll, and both columns end at rest.
  expect(serve('2', '0')).toEqual([0, false, 0, 0]);
  expect(serve('4', '3')).toEqual([0, true, 0, 0]);
});
