import type { RateType } from '../../../records/betslip.enums';
import { type Piece, type Placed, at, group, onOneLine, rule } from './layout';

const HORIZONTAL_PADDING = 16;
const HALF_LINE_PADDING = 90;
const MINIMAL_COUPON_HEIGHT = 510;
const COUPON_BOTTOM_MARGIN = 50;

export interface ReceiptOptions {
  /** Width of the paper, in pixels. */
  width: number;
  rateType: RateType;
  /** Address of the betting shop. */
  address: string;
  printedAt: Date;
  isCompact: boolean;
  /** Whether to leave out the selections, because the receipt would be too long for the printer. */
  withoutParticipantsSection: boolean;
}

export class Receipt {
  readonly width: number;
  readonly verticalMargin: number;
  private readonly rows: Placed[] = [];
  private height = 0;

  constructor(readonly options: ReceiptOptions) {
    this.width = options.width;
    this.verticalMargin = options.isCompact ? 10 : 20;
  }

  get lineWidth(): number {
    return this.width - 2 * HORIZONTAL_PADDING;
  }

  add(piece: Piece, margin = 0): void {
    this.rows.push(at(0, piece, this.height + margin));
    this.height += margin + piece.height;
  }

  addRow(margin: number, ...parts: Placed[]): void {
    this.add(group(...parts), margin);
  }
  /** Adds a name and its value on one line, or on two lines if they don't fit. */
  addPair(name: Piece, value: Piece, margin: number): void {
    const [left, right] = [this.left(name), this.right(value)];
    if (left.x + name.width <= right.x) return this.add(onOneLine(left, right), margin);
    this.addRow(margin, left);
    this.addRow(0, right);
  }
  addCentred(piece: Piece, margin: number): void {
    this.addRow(margin, this.center(piece));
  }
  addLine(margin: number): void {
    this.addRow(margin, this.left(rule(this.lineWidth)));
  }
  addHalfLine(margin: number): void {
    this.addRow(margin, this.center(rule(this.width - 2 * HALF_LINE_PADDING)));
  }

  left(piece: Piece, y = 0): Placed {
    return at(HORIZONTAL_PADDING, piece, y);
  }
  center(piece: Piece, y = 0): Placed {
    return at((this.width - piece.width) / 2, piece, y);
  }
  right(piece: Piece, y = 0): Placed {
    return at(this.width - piece.width - HORIZONTAL_PADDING, piece, y);
  }

  paint(): HTMLCanvasElement {
    const canvas = document.createElement('canvas');
    canvas.width = this.width;
    canvas.height = Math.ceil(Math.max(this.height, MINIMAL_COUPON_HEIGHT)) + COUPON_BOTTOM_MARGIN;
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    context.fillStyle = '#fff';
    context.fillRect(0, 0, canvas.width, canvas.height);
    group(...this.rows).paint(context, 0, 0);
    return canvas;
  }
}
