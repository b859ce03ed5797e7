import { Container, type Pen, Picture } from './nodes';

const FAMILY = "'Archivo Variable', 'Roboto', 'Noto Sans', sans-serif";
const SHADOW = { color: '#666666', blur: 4, distance: 1 };
/** Default line height, as a multiple of the text size. */
const LINE = 1.15;

export interface TextStyle {
  size: number;
  weight: 'bold' | 'normal';
  color: string;
  lineHeight?: number;
}

/** Loads the font. Texts that are drawn earlier would keep the fallback font. */
export async function loadFont(): Promise<void> {
  // The font consists of two files, and one of them has only the Polish letters. This sample text makes the browser
  // load both.
  const wanted = ['bold', 'normal'].map((weight) => document.fonts?.load(`${weight} 30px ${FAMILY}`, 'Aąż'));
  await Promise.all(wanted);
}

let measure: Pen | null = null;
const widthOf = (text: string, font: string): number => {
  measure ??= document.createElement('canvas').getContext('2d');
  if (!measure) return 0;
  measure.font = font;
  return measure.measureText(text).width;
};

/** A text with a soft shadow. Its position is that of its upper left corner. */
export class Text extends Container {
  align: 'left' | 'center' | 'right' = 'center';
  /** Longer lines are wrapped, if necessary inside a word. */
  wrapWidth = Infinity;
  /** Longer lines are truncated with "…". */
  cutWidth = Infinity;
  width = 0;
  height: number;
  #key = '';
  #picture?: Picture;
  readonly #font: string;
  readonly #margin = SHADOW.blur + SHADOW.distance;

  constructor(private readonly style: TextStyle) {
    super();
    this.#font = `${style.weight} ${style.size}px ${FAMILY}`;
    this.height = this.#heightOf(1);
  }

  set(text: string): void {
    const key = `${this.align} ${this.wrapWidth} ${this.cutWidth} ${text}`;
    if (key === this.#key) return;
    this.#key = key;
    const lines = this.#linesOf(text).map((line) => this.#cut(line));
    const widths = lines.map((line) => widthOf(line, this.#font));
    this.width = Math.max(...widths);
    this.height = this.#heightOf(lines.length);
    const { size, color, lineHeight = size * LINE } = this.style;
    const gaps = { left: 0, center: 0.5, right: 1 };
    this.#picture = this.width
      ? new Picture(
          this.width,
          this.height,
          (pen) => {
            pen.font = this.#font;
            pen.fillStyle = color;
            pen.textBaseline = 'middle';
            pen.shadowColor = SHADOW.color;
            // Canvas shadows ignore the current scale, so it is applied here.
            const { a: scale } = pen.getTransform();
            pen.shadowBlur = SHADOW.blur * scale;
            pen.shadowOffsetY = SHADOW.distance * scale;
            lines.forEach((line, i) =>
              pen.fillText(line, (this.width - widths[i]!) * gaps[this.align], (size * LINE) / 2 + i * lineHeight),
            );
          },
          this.#margin,
        )
      : undefined;
  }

  #heightOf(lines: number): number {
    const { size, lineHeight = size * LINE } = this.style;
    return size * LINE + (lines - 1) * lineHeight;
  }

  #cut(line: string): string {
    const letters = [...line];
    let shown = line;
    while (widthOf(shown, this.#font) > this.cutWidth && letters.pop()) shown = `${letters.join('').trimEnd()}…`;
    return shown;
  }

  #linesOf(text: string): string[] {
    const fits = (line: string) => this.wrapWidth === Infinity || widthOf(line, this.#font) <= this.wrapWidth;
    const lines: string[] = [];
    for (const word of text.split(/\s+/)) {
      const last = lines.at(-1);
      if (last !== undefined && fits(`${last} ${word}`)) {
        lines[lines.length - 1] = `${last} ${word}`;
        continue;
      }
      let rest = word;
      while (!fits(rest)) {
        let length = rest.length - 1;
        while (length > 1 && !fits(rest.slice(0, length))) length--;
        if (length < 1) break;
        lines.push(rest.slice(0, length));
        rest = rest.slice(length);
      }
      lines.push(rest);
    }
    return lines;
  }

  protected override draw(pen: Pen): void {
    this.#picture?.draw(pen, 0, 0);
  }
}
