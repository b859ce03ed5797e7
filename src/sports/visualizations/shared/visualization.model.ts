import type { FrameClock } from '../scene/frame-clock';
import type { Container, Picture, Point } from '../scene/nodes';
import type { ParticleLayer } from '../scene/particles';
import type { SkeletonData } from '../scene/skeleton';

/** "left" is the home side. */
export type Side = 'left' | 'right';
export type Pair = readonly [home: string, away: string];
export type BySide<T> = Readonly<Record<Side, T>>;

/** An event of a match, as its statistics report it. */
export interface VisualizationEvent {
  type: string;
  /** 1 home, 2 away. */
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
 * The latest event, as the picture shows it. Until the next one comes the play runs on, and the ball's moves rewrite
 * `type` and `side`.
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
  /** Whether the event belongs to a side. Without a side the ball moves for the home side, but no name is shown. */
  hasSide: boolean;
}

export const NO_SCORE: Pair = ['', ''];

export interface ActionInfoText {
  type: 'info' | 'participant' | 'score';
  yOffset?: number;
}

export interface ActionInfoConfig {
  /** Whether the event's text is shown beside its place on the pitch, or large in the middle. */
  type: 'moving' | 'central';
  visibleTexts: readonly ActionInfoText[];
  scale: number;
  position?: { y?: number } & Partial<BySide<{ x: number; y?: number }>>;
  videoIcon?: string;
  /** The icon isn't mirrored for the away side. */
  videoIconUnturned?: boolean;
}

export interface ActionConfig {
  /** The drawings that lie over the pitch; empty for none. */
  visibleSlots: readonly string[];
  /** The animation's name, where it isn't the event's type. */
  animationName?: string;
  noSide?: boolean;
  swapSides?: boolean;
  animationNameRandomVerticalSidePostfix?: boolean;
  animationLoop?: boolean;
  animationOnComplete?(): void;
  info?: ActionInfoConfig;
  particlesClass?: new () => ParticleEffectOfScene;
  /** Darkens the pitch behind the event's text. */
  bg?: boolean;
}

export type ActionTable = Readonly<Record<string, ActionConfig>>;

export interface ParticleEffectOfScene {
  initialize(parts: { visualizationsManager: VisualizationsHost; particlesContainer: ParticleLayer }): void;
  update(): void;
}

/** The pictures and drawings that a scene has loaded, by name. Those that failed to load are missing. */
export interface LoadedResources {
  picture(name: string): Picture | undefined;
  drawing(name: string): SkeletonData | undefined;
}

/** What the ball's moves use of the text over the pitch. */
export interface ActionInfoOfScene {
  readonly videoIcon: { readonly videoIconContainer: Container };
  show(): void;
  hideInfo(): void;
  updateTweens(target: Point): void;
}

/** What the text over the pitch and the ball's moves use of a match's scene. */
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

/** What a scene, and all that is in it, uses of the manager that draws it. */
export interface VisualizationsHost {
  readonly clock: FrameClock;
  readonly baseUrl: string;
  readonly sportName: string;
  readonly surfaceName: string;
  readonly layout: SportLayout;
  readonly stage: Container & { emit(event: 'assetsLoaded'): void };
  readonly mainContainer: Container;
  readonly screenCenter: Point;
  /** How many pixels of the page a pixel of the scene takes. */
  readonly shownScale: number;
  readonly isDestroyed: boolean;
  /** The user prefers reduced motion: each event is shown as one still picture, without the moves of the ball. */
  readonly prefersReducedMotion: boolean;
  readonly visualization?: SceneOfHost;
  updateData: VisualizationUpdate;
  particles?: ParticleEffectOfScene;
  /** Advances a drawing with every frame. */
  play(drawing: { advance(ms: number): void }): void;
  /** Draws the event as one still picture, with all its text. */
  settle(): void;
}
