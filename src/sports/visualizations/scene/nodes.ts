export interface Point {
  x: number;
  y: number;
}

/** The canvas context with which an element draws itself, in its own coordinates. */
export type Pen = CanvasRenderingContext2D;

/** The resolution of the animation that is being drawn: canvas pixels per pixel of the scene. */
let dots = 1;
export const drawWith = (dotsPerPixel: number): void => void (dots = dotsPerPixel);

/**
 * Incremented when the app returns from the background. All pictures are then drawn again, because the phone may have
 * deleted the kept images to free memory.
 */
let drawnSince = 0;
export const forgetDrawings = (): void => void drawnSince++;

/** A complex drawing that would be too slow to repeat in each frame. It is drawn only once and kept as an image. */
export class Picture {
  private image?: HTMLCanvasElement;
  private imageDots = 0;
  private drawnSince = 0;
  /** Resolution of this picture in the last frame. */
  private shownDots = 0;
  private previousDots = 0;

  constructor(
    readonly width: number,
    readonly height: number,
    private readonly drawing: (pen: Pen) => void,
    /** Space around the drawing for its shadow, in pixels. */
    private readonly margin = 0,
  ) {}

  draw(pen: Pen, x: number, y: number): void {
    const { a, b, c, d, e, f } = pen.getTransform();
    // While the picture grows, shrinks or rotates, a stored copy of it is stretched. Drawing the picture again for each
    // frame would be too slow, and the movement hides the blur.
    const isAtRest = a === this.shownDots && a === d && b === 0 && c === 0;
    this.shownDots = a;
    const wanted = isAtRest ? a : this.previousDots === dots ? this.imageDots : dots;
    if (!this.image || this.imageDots !== wanted || this.drawnSince !== drawnSince) this.image = this.#drawOnce(wanted);
    this.previousDots = dots;
    const { image, margin } = this;
    const left = x - margin;
    const top = y - margin;
    if (isAtRest) {
      // The image already has its final size, so it is copied without scaling, and to whole canvas pixels. Otherwise,
      // it would be blurred, and copying it would take much longer.
      pen.setTransform(1, 0, 0, 1, 0, 0);
      pen.drawImage(image, Math.round(e + left * a), Math.round(f + top * a));
      pen.setTransform(a, b, c, d, e, f);
    } else pen.drawImage(image, left, top, image.width / wanted, image.height / wanted);
  }

  #drawOnce(dotsPerPixel: number): HTMLCanvasElement {
    const { width, height, margin } = this;
    const image = document.createElement('canvas');
    this.imageDots = dotsPerPixel;
    this.drawnSince = drawnSince;
    image.width = Math.max(1, Math.ceil((width + 2 * margin) * dotsPerPixel));
    image.height = Math.max(1, Math.ceil((height + 2 * margin) * dotsPerPixel));
    const pen = image.getContext('2d');
    pen?.scale(dotsPerPixel, dotsPerPixel);
    pen?.translate(margin, margin);
    if (pen) this.drawing(pen);
    return image;
  }
}

/** An element of the animation. Its position, rotation, scale and transparency also apply to its children. */
export class Container {
  x = 0;
  y = 0;
  scaleX = 1;
  scaleY = 1;
  rotation = 0;
  alpha = 1;
  visible = true;
  /** The container and its children are clipped to this outline. */
  clip?: Path2D;
  readonly children: Container[] = [];

  /** Later children are drawn over earlier ones. */
  add(...children: Container[]): this {
    this.children.push(...children);
    return this;
  }

  addBehind(child: Container): this {
    this.children.unshift(child);
    return this;
  }

  place({ x, y }: Point): this {
    this.x = x;
    this.y = y;
    return this;
  }

  set scale(scale: number) {
    this.scaleX = this.scaleY = scale;
  }

  get scale(): number {
    return this.scaleX;
  }

  render(pen: Pen, parentAlpha = 1): void {
    const alpha = parentAlpha * Math.min(1, this.alpha);
    if (!this.visible || alpha <= 0 || this.scaleX === 0 || this.scaleY === 0) return;
    pen.save();
    pen.translate(this.x, this.y);
    if (this.rotation) pen.rotate(this.rotation);
    if (this.scaleX !== 1 || this.scaleY !== 1) pen.scale(this.scaleX, this.scaleY);
    if (this.clip) pen.clip(this.clip);
    pen.globalAlpha = alpha;
    this.draw(pen, alpha);
    for (const child of this.children) child.render(pen, alpha);
    pen.restore();
  }

  /**
   * Draws the element itself, without its children. A drawing that sets `_pen.globalAlpha` must multiply the new value
   * by `_alpha`. Without this factor, the drawing would stay visible while its element fades out.
   */
  protected draw(_pen: Pen, _alpha: number): void {}
}

/**
 * Shows a picture. `anchor` is the point of the picture that lies at the sprite's position: 0 is the upper left corner,
 * 0.5 is the centre.
 */
export class Sprite extends Container {
  constructor(
    public picture?: Picture,
    private readonly anchor = 0,
  ) {
    super();
  }

  protected override draw(pen: Pen): void {
    if (!this.picture) return;
    const { width, height } = this.picture;
    this.picture.draw(pen, -width * this.anchor, -height * this.anchor);
  }
}

/** A simple drawing that is fast enough to be repeated in each frame. */
export class Shape extends Container {
  constructor(private readonly drawing: (pen: Pen, alpha: number) => void = () => undefined) {
    super();
  }

  protected override draw(pen: Pen, alpha: number): void {
    this.drawing(pen, alpha);
  }
}
