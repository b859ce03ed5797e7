import type { FrameClock } from '../scene/frame-clock';
import type { Container, Picture, Point } from '../scene/nodes';
import type { ParticleLayer } from '../scene/particles';
import type { SkeletonData } from '../scene/skeleton';

/** "left" is the home side, "right" the away side. */
export type Side = 'left' | 'right';
export type Pair = readonly [home: string, away: string];
export type BySide<T> = Readonly<Record<Side, T>>;

/** An event of a match, taken from the match's statistics. */
export interface VisualizationEvent {
  type: string;
  /** 1 is the home side, 2 the away side. */
  side?: number;
  score: Pair;
  participants: { home: string; away?: string };
  periodName?: string;
  periodScore?: Pair;
  gameScore?: Pair;
  setScore?: Pair;
  server?: number;
}

/**
 * The match event being animated. Until the next event arrives, the animation invents further play, and overwrites
 * `type` and `side` of this object as it goes.
 */
export interface VisualizationUpdate {
  type?: string;
  actionName: string;
  periodName?: string;
  participants: BySide<string>;
  score: Pair;
  periodScore: Pair;
  gameScore?: Pair;
  setScore?: Pair;
  server?: number;
  side?: Side;
  /**
   * Whether the event belongs to a side. If not, the ball moves as for the home side, but no team or player is named.
   */
  hasSide: boolean;
}

export const NO_SCORE: Pair = ['', ''];

export interface ActionInfoText {
  type: 'info' | 'participant' | 'score';
  yOffset?: number;
}

export interface ActionInfoConfig {
  /**
   * Where the event's text is shown: "moving" means beside the event's place on the pitch, "central" means large in the
   * middle.
   */
  type: 'moving' | 'central';
  visibleTexts: readonly ActionInfoText[];
  scale: number;
  position?: { y?: number } & Partial<BySide<{ x: number; y?: number }>>;
  videoIcon?: string;
  /** If true, the icon isn't mirrored for the away side. */
  videoIconUnturned?: boolean;
}

export interface ActionConfig {
  /** The names of the drawings shown on the pitch. Can be empty. */
  visibleSlots: readonly string[];
  /** The animation's name, if it differs from the event's type. */
  animationName?: string;
  noSide?: boolean;
  swapSides?: boolean;
  animationNameRandomVerticalSidePostfix?: boolean;
  animationLoop?: boolean;
  animationOnComplete?(): void;
  info?: ActionInfoConfig;
  particlesClass?: new () => ParticleEffectOfScene;
  /** Whether the pitch is darkened behind the event's text. */
  bg?: boolean;
}

export type ActionTable = Readonly<Record<string, ActionConfig>>;

export interface ParticleEffectOfScene {
  initialize(parts: { visualizationsManager: VisualizationsHost; particlesContainer: ParticleLayer }): void;
  update(): void;
}

/** The pictures and drawings of a scene, by name. Both methods return undefined if loading has failed. */
export interface LoadedResources {
  picture(name: string): Picture | undefined;
  drawing(name: string): SkeletonData | undefined;
}

/** The part of `ActionInfo` that the ball's animations use. */
export interface ActionInfoOfScene {
  readonly videoIcon: { readonly videoIconContainer: Container };
  show(): void;
  hideInfo(): void;
  updateTweens(target: Point): void;
}

export interface SceneOfHost {
  readonly loadedResources: LoadedResources;
  readonly gameplayContainer: Container;
  readonly actionInfo?: ActionInfoOfScene;
  readonly randomVerticalSide: '1' | '2';
  changeAction(): void;
  clearAction(): void;
  hideAction(): void;
  showAction(): void;
  demo(): void;
}

export interface SportLayout {
  height: number;
  marginTop: number;
  watermarkMarginTop: number;
  centralInfoMarginTop: number;
}

/** The part of `VisualizationsManager` that the scene and its elements use. */
export interface VisualizationsHost {
  readonly clock: FrameClock;
  readonly baseUrl: string;
  readonly sportName: string;
  readonly surfaceName: string;
  readonly layout: SportLayout;
  readonly stage: Container & { emit(event: 'assetsLoaded'): void };
  readonly mainContainer: Container;
  readonly screenCenter: Point;
  /** CSS pixels per pixel of the scene. */
  readonly shownScale: number;
  readonly isDestroyed: boolean;
  /** Whether the user prefers reduced motion. Each event is then shown as one still picture. */
  readonly prefersReducedMotion: boolean;
  readonly visualization?: SceneOfHost;
  updateData: VisualizationUpdate;
  particles?: ParticleEffectOfScene;
  /** Plays a drawing by calling its `advance` method in every frame. */
  play(drawing: { advance(ms: number): void }): void;
  /** Draws the event as one still picture, with all its text. */
  settle(): void;
}
