import { Container, type Pen } from './nodes';

/**
 * A keyframe: the value of one property, such as `x`, at a time in ms. Between two keyframes the value changes
 * smoothly.
 */
export type Key = readonly [time: number, value: number];
type Property = 'x' | 'y' | 'rotation' | 'scaleX' | 'scaleY' | 'alpha';

/** A part of a drawing. Its own `parts` move with it, as a forearm moves with the arm. */
export interface Part extends Partial<Record<Property, number>> {
  /** The name by which an animation moves this part. */
  name?: string;
  /** The part's outline, in the syntax of SVG paths. */
  path?: string;
  fill?: string;
  stroke?: string;
  width?: number;
  parts?: readonly Part[];
}

export interface Animation {
  duration: number;
  /** Whether the animation is mirrored, so that left becomes right. */
  isMirrored?: boolean;
  tracks: Readonly<Record<string, Partial<Record<Property, readonly Key[]>>>>;
}

/**
 * Animated drawings as data. `slots` are layers from back to front, and each slot can show one drawing of
 * `attachments`.
 */
export interface SkeletonData {
  slots: readonly string[];
  attachments: Readonly<Record<string, readonly Part[]>>;
  animations: Readonly<Record<string, Animation>>;
}

const outlines = new WeakMap<Part, Path2D>();

function outlineOf(part: Part): Path2D {
  let outline = outlines.get(part);
  if (!outline) outlines.set(part, (outline = new Path2D(part.path)));
  return outline;
}

function valueAt(keys: readonly Key[], time: number): number {
  const next = keys.findIndex(([at]) => at > time);
  if (next < 0) return keys.at(-1)![1];
  const [end, to] = keys[next]!;
  if (next === 0) return to;
  const [start, from] = keys[next - 1]!;
  const share = (time - start) / (end - start);
  return from + (to - from) * share * share * (3 - 2 * share);
}

/** Plays animated drawings. `VisualizationsManager` calls `advance` in each frame. */
export class Skeleton extends Container {
  onComplete?: () => void;
  readonly #shown = new Map<string, readonly Part[]>();
  #animation?: Animation;
  #isLooping = true;
  #time = 0;

  constructor(private readonly data: SkeletonData) {
    super();
  }

  /** Shows a drawing in a slot. If the name is missing or unknown, the slot becomes empty. */
  setAttachment(slot: string, name?: string): void {
    const parts = name === undefined ? undefined : this.data.attachments[name];
    if (parts) this.#shown.set(slot, parts);
    else this.#shown.delete(slot);
  }

  clearAttachments(): void {
    this.#shown.clear();
  }

  setAnimation(name: string, isLooping: boolean): void {
    this.#animation = this.data.animations[name];
    this.#isLooping = isLooping;
    this.#time = 0;
  }

  /**
   * Advances the animation. `onComplete` is called at its end. If the animation loops, it is called after each
   * repetition.
   */
  advance(ms: number): void {
    if (!this.#animation || this.#shown.size === 0) return;
    const { duration } = this.#animation;
    const before = this.#time;
    if (!this.#isLooping && before >= duration) return;
    this.#time = this.#isLooping ? (before + ms) % duration : Math.min(duration, before + ms);
    if (before + ms >= duration) this.onComplete?.();
  }

  protected override draw(pen: Pen, alpha: number): void {
    if (this.#animation?.isMirrored) pen.scale(-1, 1);
    for (const slot of this.data.slots) {
      for (const part of this.#shown.get(slot) ?? []) this.#drawPart(pen, part, alpha);
    }
  }

  #drawPart(pen: Pen, part: Part, parentAlpha: number): void {
    const track = (part.name !== undefined && this.#animation?.tracks[part.name]) || undefined;
    const value = (property: Property, usual: number): number => {
      const keys = track?.[property];
      return keys ? valueAt(keys, this.#time) : (part[property] ?? usual);
    };
    const alpha = parentAlpha * value('alpha', 1);
    if (alpha <= 0) return;
    pen.save();
    pen.translate(value('x', 0), value('y', 0));
    const rotation = value('rotation', 0);
    if (rotation) pen.rotate((rotation * Math.PI) / 180);
    const scaleX = value('scaleX', 1);
    const scaleY = value('scaleY', 1);
    if (scaleX !== 1 || scaleY !== 1) pen.scale(scaleX, scaleY);
    pen.globalAlpha = alpha;
    if (part.path !== undefined) {
      const outline = outlineOf(part);
      if (part.fill) {
        pen.fillStyle = part.fill;
        pen.fill(outline);
      }
      if (part.stroke) {
        pen.strokeStyle = part.stroke;
        pen.lineWidth = part.width ?? 1;
        pen.lineCap = 'round';
        pen.lineJoin = 'round';
        pen.stroke(outline);
      }
    }
    for (const inner of part.parts ?? []) this.#drawPart(pen, inner, alpha);
    pen.restore();
  }
}
