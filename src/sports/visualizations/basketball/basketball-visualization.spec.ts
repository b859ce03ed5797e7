import { imitateBrowser, run, type Shown, showScene } from '../shared/scene.fixture';

let scene: Shown;

beforeEach(async () => {
  imitateBrowser();
  vi.spyOn(Math, 'random').mockReturnValue(0.5);
  scene = await showScene('basketball');
});

afterEach(() => {
  scene.manager.destroy();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const near = (x: number, y: number) => {
  const { ball } = scene;
  expect(Math.hypot(ball.x - x, ball.y - y), `${scene.at}`).toBeLessThan(9);
};

it.each([
  // Columns: event, side, place of the throw, ms until the throw, place of the rim, place where the ball lands, ms of
  // its fall.
  ['free_throw', 1, [488, 116], 2500, [531, 36], [531, 119], 500],
  ['one_point', 2, [176, 116], 2500, [131, 36], [131, 119], 500],
  ['missed_free_throw', 1, [488, 116], 2500, [520, 32], [438, 75], 650],
  ['two_points', 1, [495.5, 118.5], 1500, [531, 36], [531, 119], 500],
  ['three_points', 2, [164, 196], 1500, [131, 36], [131, 119], 500],
] as const)('throws the ball for %s of side %s', (type, side, spot, ready, rim, fall, falling) => {
  scene.play(type, side);
  run(1000);
  near(spot[0], spot[1]);
  run(ready - 1000 + 10);
  near(spot[0], spot[1] - 40);
  run(1010);
  near(rim[0], rim[1]);
  run(falling + 10);
  near(fall[0], fall[1]);
  // After the shot, the same side has the ball again, in the half that it attacks.
  run(1000 + 1350 + 1020);
  near(side === 1 ? 423 : 239.5, 134);
});

it('bounces the ball 20 px high, also when it comes back after a foul', () => {
  const heights = () => Array.from({ length: 71 }, () => (run(10), scene.at[2]));
  scene.play('attack', 1);
  const dribbled = heights();
  expect([Math.abs(Math.min(...dribbled)), Math.max(...dribbled)]).toEqual([0, 20]);
  scene.play('foul', 2);
  expect(scene.ball.visible).toBe(false);
  const { x } = scene.ball;
  scene.play('attack', 1);
  expect([scene.ball.visible, scene.ball.x]).toEqual([true, x]);
  expect(Math.max(...heights())).toBe(20);
});
