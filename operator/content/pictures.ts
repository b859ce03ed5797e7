/*
 * Puts together SVG markup as plain strings. Banners, guide pictures and menu icons are drawn
 * once, when the module loads, and wait in a table. `picture` looks a name up there, or draws an
 * advent window from the day in the name. `voucher` draws anew on each call from its arguments.
 * Shapes later in a string cover earlier ones, so backgrounds come first and the ball comes last.
 */
import { create } from 'qrcode';

/** This file draws the operator's pictures as SVG, so there are no photographs to license or resize. */

const NIGHT = '#10172B';
const PATH = '#A9B5FF';
const ACCENT = '#1F37D6';

/** Drawings for slides. `lines` are the field's lines, `way` is the ball's path, and `ball` is its position. */
const scenes = {
  football: {
    lines:
      '<path d="M122-64v252M260 22h-46v80h46M260 42h-18v40h18M214 44a22 22 0 0 0 0 36"/><circle cx="122" cy="62" r="34"/>',
    way: 'M122 62 214 20',
    ball: [122, 62],
  },
  tennis: {
    lines:
      '<path d="M40 12h212v100H40zM40 27h212M40 97h212M93 27v70M199 27v70M93 62h106"/><path d="M146 2v120" stroke-width="3"/>',
    way: 'M62 90Q150-20 224 44',
    ball: [224, 44],
  },
  volleyball: {
    lines:
      '<path d="M20 104h236M138 30v74M132 30h12M138 42h96M138 56h96M138 70h96M162 30v40M186 30v40M210 30v40M234 30v74"/>',
    way: 'M48 92Q104-24 186 18',
    ball: [186, 18],
  },
  calendar: {
    lines:
      '<rect x="86" y="14" width="104" height="96" rx="10"/><path d="M86 40h104M112 40v70M138 40v70M164 40v70M86 63h104M86 87h104M112 6v16M164 6v16"/>',
    way: 'M99 52h26l26 23h26',
    ball: [177, 75],
  },
} as const;
type Scene = keyof typeof scenes;

const svg = (width: number, height: number, content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`;

/**
 * Scenes keep their own coordinates, and the transform puts them on the right of the banner: a
 * point lands at 270 + .46x, 32 + .46y. Football's ball at 122, 62 is drawn at about 326, 61. A
 * scene wider than 260 would cross the right edge at 390.
 */
function banner(name: Scene): string {
  // `ball` can't be derived from `way`: football's ball lies at the start of its path, the others
  // at the end.
  const { lines, way, ball } = scenes[name];
  return svg(
    390,
    124,
    `<rect width="390" height="124" fill="${NIGHT}"/>` +
      `<g transform="translate(270 32) scale(.46)" fill="none" stroke="#fff" stroke-width="2.5"><g stroke-opacity=".2">${lines}</g>` +
      `<path d="${way}" stroke="${PATH}" stroke-width="5" stroke-dasharray="1 13" stroke-linecap="round"/>` +
      `<circle cx="${ball[0]}" cy="${ball[1]}" r="8" fill="#fff" stroke="none"/></g>`,
  );
}

/** The picture behind one window of the advent calendar. The ball is in a different place each day. */
function calendarWindow(day: number): string {
  // The remainder keeps x within 24 to 95, so the ball stays inside the picture. As 37 and 72
  // share no factor, all 24 days differ. Day 2 gives 74 % 72 = 2, so x is 26.
  const x = 24 + ((day * 37) % 72);
  const y = 30 + ((day * 23) % 50);
  return svg(
    120,
    120,
    `<rect width="120" height="120" fill="${NIGHT}"/><g fill="none" stroke="#fff" stroke-width="1.5">` +
      `<g stroke-opacity=".2"><circle cx="60" cy="60" r="34"/><path d="M60-4v128M-4 60h128"/></g>` +
      `<path d="M8 112 ${x} ${y}" stroke="${PATH}" stroke-width="3" stroke-dasharray="1 8" stroke-linecap="round"/>` +
      `<circle cx="${x}" cy="${y}" r="6" fill="#fff" stroke="none"/></g>`,
  );
}

/**
 * `x` is the text's middle, not its left edge, because the group in `guide` sets the anchor. `y`
 * is the baseline.
 */
const label = (x: number, y: number, text: string, fill: string, size = 17) =>
  `<text x="${x}" y="${y}" font-size="${size}" fill="${fill}">${text}</text>`;

/** A picture for the guide for new players. It looks like a part of the app's screen. */
const guide = (content: string) =>
  svg(
    358,
    110,
    `<rect width="358" height="110" rx="12" fill="#F4F2ED"/>` +
      `<g font-family="Archivo Variable, Roboto, Arial, sans-serif" font-weight="700" text-anchor="middle">${content}</g>`,
  );
/**
 * Keys are 100 wide and start 108 apart, which leaves gaps of 8. The titles above them use the
 * same step, so both have to change together.
 */
const oddsKey = (x: number, odds: string, isChosen = false) =>
  `<rect x="${x}" y="44" width="100" height="46" rx="8" fill="${isChosen ? ACCENT : '#EFEDE7'}" stroke="${isChosen ? ACCENT : '#D6D2C8'}"/>` +
  label(x + 50, 73, odds, isChosen ? '#fff' : NIGHT);

const icon = (path: string) =>
  svg(
    24,
    24,
    `<path d="${path}" fill="none" stroke="${NIGHT}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/>`,
  );

const named: Record<string, string> = {
  'slide-football': banner('football'),
  'slide-tennis': banner('tennis'),
  'slide-volleyball': banner('volleyball'),
  'promotion-calendar': banner('calendar'),
  'about-pitch': banner('football'),
  'guide-odds': guide(
    ['1', 'x', '2'].map((name, index) => label(71 + index * 108, 30, name, '#5F667A', 13)).join('') +
      oddsKey(21, '1.95') +
      oddsKey(129, '3.40', true) +
      oddsKey(237, '4.10'),
  ),
  'guide-stake': guide(
    `<rect x="21" y="20" width="150" height="70" rx="8" fill="#fff" stroke="${ACCENT}" stroke-width="2"/>` +
      label(96, 44, 'Stawka', '#5F667A', 13) +
      label(96, 72, '20.00 PLN', NIGHT, 20) +
      label(262, 44, 'Możliwa wygrana', '#5F667A', 13) +
      label(262, 72, '59.84 PLN', NIGHT, 20),
  ),
  'menu-calendar': icon('M4 6h16v14H4zM4 10h16M8 3v4M16 3v4'),
  'menu-inbox': icon('M4 6h16v12H4zM4 7l8 6 8-6'),
  'menu-wallet': icon('M4 7h14v12H4zM4 7l11-3v3M14 11h6v4h-6z'),
  'menu-jackpot': icon('M7 4h10v5a5 5 0 0 1-10 0zM7 6H3c0 3 2 5 4 5M17 6h4c0 3-2 5-4 5M12 14v4M8 20h8'),
  'menu-shield': icon('M12 3l8 3v6c0 5-3.5 8-8 9-4.5-1-8-4-8-9V6zM9 12l2 2 4-4'),
};

export function picture(name: string): string | undefined {
  // Only 1 to 24 without a leading zero fit, so "window-07" and "window-25" go on to the table and
  // find nothing there.
  const day = /^window-([1-9]|1\d|2[0-4])$/.exec(name)?.[1];
  if (day) return calendarWindow(Number(day));
  // A plain lookup would also find inherited members, such as "constructor", and return a function
  // instead of a picture.
  return Object.hasOwn(named, name) ? named[name] : undefined;
}

/**
 * Draws a voucher with its QR code, which the cash provider's machines read. Whoever has this code can get the money.
 */
export function voucher(code: string, amount: string, at: number, width: number): string {
  const { modules } = create(code);
  // The modules come row by row in one flat array. With a size of 21, index 45 is column 3 of row
  // 2 and becomes "M3 2h1v1h-1z". `Array.from` is needed because the typed array's own `map` would
  // turn these strings into numbers.
  const dots = Array.from(modules.data, (isDark, index) =>
    isDark ? `M${index % modules.size} ${Math.floor(index / modules.size)}h1v1h-1z` : '',
  ).join('');
  const line = (y: number, size: number, text: string, weight = 400) =>
    `<text x="192" y="${y}" font-size="${size}" font-weight="${weight}">${text}</text>`;
  const date = new Date(at).toLocaleString('pl', { dateStyle: 'short', timeStyle: 'short' });
  // `width` only scales the result, as the drawing is always 384 units wide. The QR code is always
  // 200 units wide, whatever its number of modules: 25 modules get 8 units each. Its left edge at
  // 92 centres it.
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${width}" viewBox="0 0 384 384">` +
    '<rect width="384" height="384" fill="#fff"/>' +
    '<g font-family="Archivo Variable, Arial, sans-serif" text-anchor="middle" fill="#000">' +
    line(30, 20, 'Voucher na wypłatę', 700) +
    line(76, 40, `${amount} PLN`, 700) +
    line(102, 16, 'Punkt przy Rynku 7, Karniew') +
    line(124, 16, date) +
    line(370, 18, code) +
    `</g><path transform="translate(92 142) scale(${200 / modules.size})" d="${dots}"/></svg>`
  );
}
