export interface Point {
  x: number;
  y: number;
}

/** What a part of an animated picture draws with; the coordinates are that part's own. */
export type Pen = CanvasRenderingContext2D;

/** How many canvas dots one pixel takes in the animated picture that is being drawn. */
let dots = 1;
export const drawWith = (dotsPerPixel: number): void => void (dots = dotsPerPixel);

/**
 * Incremented when the app returns from the background, so that its pictures are drawn again: phones may have freed the
 * memory of canvases, and not every browser reports that.
 */
let drawnSince = 0;
export const forgetDrawings = (): void => void drawnSince++;

/** A drawing that would take too long to repeat in each frame. It is drawn once, for the size at which it is shown. */
export class Picture {
  private image?: HTMLCanvasElement;
  /**
   * Scales in dots per pixel: of the kept image (`drawnWith`), of this picture in the last frame (`shownWith`), and of
   * the whole scene in that frame (`sceneDots`).
   */
  private drawnWith = 0;
  private drawnSince = 0;
  private shownWith = 0;
  private sceneDots = 0;

  constructor(
    readonly width: number,
    readonly height: number,
    private readonly drawing: (pen: Pen) => void,
    /** Room around the drawing, for shadows. */
    private readonly margin = 0,
  ) {}

  draw(pen: Pen, x: number, y: number): void {
    const { a, b, c, d, e, f } = pen.getTransform();
    // While a picture is being scaled or turned, nobody sees that it isn't drawn for that very size.
    const isAtRest = a === this.shownWith && a === d && b === 0 && c === 0;
    this.shownWith = a;
    const wanted = isAtRest ? a : this.sceneDots === dots ? this.drawnWith : dots;
    if (!this.image || this.drawnWith !== wanted || this.drawnSince !== drawnSince) this.image = this.#drawOnce(wanted);
    this.sceneDots = dots;
    const { image, margin } = this;
    const left = x - margin;
    const top = y - margin;
    if (isAtRest) {
      // Where the picture's dots fall exactly on those of the canvas, it is sharp, and copied many times faster.
      pen.setTransform(1, 0, 0, 1, 0, 0);
      pen.drawImage(image, Math.round(e + left * a), Math.round(f + top * a));
      pen.setTransform(a, b, c, d, e, f);
    } else pen.drawImage(image, left, top, image.width / wanted, image.height / wanted);
  }

  #drawOnce(dotsPerPixel: number): HTMLCanvasElement {
    const { width, height, margin } = this;
    const image = document.createElement('canvas');
    this.drawnWith = dotsPerPixel;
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

/** A place in an animated picture that moves, turns, scales and fades with all that it holds. */
export class Container {
  x = 0;
  y = 0;
  scaleX = 1;
  scaleY = 1;
  rotation = 0;
  alpha = 1;
  visible = true;
  /** Nothing of the container shows outside of this outline. */
  clip?: Path2D;
  readonly children: Container[] = [];

  /** Later children are drawn over earlier ones. */
  add(...children: Container[]): this {
    this.children.push(...children);
    return this;
  }

  /** Puts a child behind all others. */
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
   * The pen is already set to this `alpha`. Only a drawing that sets the pen's transparency itself needs the number.
   */
  protected draw(_pen: Pen, _alpha: number): void {}
}

/** A picture around its anchor: 0 is its left or upper edge, 0.5 its middle. */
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

/** A drawing of a few plain shapes, cheap enough to be drawn again in each frame. */
export class Shape extends Container {
  constructor(private readonly drawing: (pen: Pen, alpha: number) => void = () => undefined) {
    super();
  }

  protected override draw(pen: Pen, alpha: number): void {
    this.drawing(pen, alpha);
  }
}
