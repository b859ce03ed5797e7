import { shorten } from './formats';
import type { TextStyle } from './text-styles';

/** Part of a receipt. Its size must be known before it is painted, because the canvas needs its full height first. */
export interface Piece {
  readonly width: number;
  readonly height: number;
  /**
   * Distance from the top to the baseline of the first line. Pieces on the same line are aligned at their baselines.
   */
  readonly baseline?: number;
  paint(context: CanvasRenderingContext2D, x: number, y: number): void;
}

export interface Placed {
  piece: Piece;
  x: number;
  y: number;
}

const BORDER = 2;
const INK = '#000';
/** As multiples of the font size. */
const [ASCENT, LINE_HEIGHT] = [1.02, 1.3];

const measuring = document.createElement('canvas').getContext('2d')!;

export function text(content: string, style: TextStyle, { wrapAt = Infinity, isCentred = false } = {}): Piece {
  const { size, padding } = style;
  setFont(measuring, style);
  const lines = wrap(content, wrapAt).map((line) => ({ line, width: measuring.measureText(line).width }));
  const widest = Math.max(...lines.map(({ width }) => width));
  return {
    width: Math.ceil(widest) + 2 * padding,
    height: Math.ceil(lines.length * LINE_HEIGHT * size) + 2 * padding,
    baseline: padding + ASCENT * size,
    paint(context, x, y) {
      setFont(context, style);
      lines.forEach(({ line, width }, index) => {
        const indent = isCentred ? (widest - width) / 2 : 0;
        const baseline = y + padding + (index * LINE_HEIGHT + ASCENT) * size;
        context.fillText(line, x + padding + indent, baseline);
      });
    },
  };
}

/** A single line of text, shortened to at most `room` pixels. */
export function line(content: string, style: TextStyle, room: number): Piece {
  let piece = text(content, style);
  for (let length = content.length; piece.width > room && length > 0; length--)
    piece = text(shorten(content, length), style);
  return piece;
}

function setFont(context: CanvasRenderingContext2D, { size, weight, isItalic, letterSpacing }: TextStyle): void {
  context.font = `${isItalic ? 'italic ' : ''}${weight} ${size}px "Open Sans"`;
  context.letterSpacing = `${letterSpacing}px`;
  context.fillStyle = INK;
}

/** Breaks a text into lines. Words that are longer than a line are broken, too. */
function wrap(content: string, width: number): string[] {
  const fits = (line: string) => measuring.measureText(line).width <= width;
  if (width === Infinity || fits(content)) return [content];
  const lines: string[] = [];
  let line = '';
  for (const word of content.split(' ')) {
    const longer = line ? `${line} ${word}` : word;
    if (fits(longer)) {
      line = longer;
      continue;
    }
    if (line) lines.push(line);
    line = '';
    for (const letter of word) {
      if (line && !fits(line + letter)) {
        lines.push(line);
        line = '';
      }
      line += letter;
    }
  }
  return [...lines, line];
}

export const rule = (width: number): Piece => ({
  width,
  height: BORDER,
  paint(context, x, y) {
    context.fillStyle = INK;
    context.fillRect(x, y, width, BORDER);
  },
});

export const picture = (image: HTMLCanvasElement): Piece => ({
  width: image.width,
  height: image.height,
  paint: (context, x, y) => context.drawImage(image, x, y),
});

/** A frame with `content` in its centre. If `radius` is half the width, the frame is a circle. */
export const framed = (content: Piece, width: number, height = width, radius = 4): Piece => ({
  width,
  height,
  paint(context, x, y) {
    context.strokeStyle = INK;
    context.lineWidth = BORDER;
    context.beginPath();
    context.roundRect(x + BORDER / 2, y + BORDER / 2, width - BORDER, height - BORDER, radius);
    context.stroke();
    content.paint(context, x + (width - content.width) / 2, y + (height - content.height) / 2);
  },
});

export const at = (x: number, piece: Piece, y = 0): Placed => ({ piece, x, y });

export const group = (...parts: readonly Placed[]): Piece => ({
  width: Math.max(0, ...parts.map(({ piece, x }) => x + piece.width)),
  height: Math.max(0, ...parts.map(({ piece, y }) => y + piece.height)),
  paint: (context, left, top) => parts.forEach(({ piece, x, y }) => piece.paint(context, left + x, top + y)),
});

export function inline(pieces: readonly Piece[], gap = 0): Piece {
  let x = 0;
  return onOneLine(
    ...pieces.map((piece) => {
      const placed = at(x, piece);
      x += piece.width + gap;
      return placed;
    }),
  );
}

export function onOneLine(...parts: readonly Placed[]): Piece {
  const baseline = Math.max(...parts.map(({ piece }) => piece.baseline ?? 0));
  const moved = parts.map(({ piece, x, y }) => at(x, piece, y + baseline - (piece.baseline ?? baseline)));
  return { ...group(...moved), baseline };
}
