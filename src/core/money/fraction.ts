/**
 * Fractional odds such as "5/2". `add`, `sub` and `multiple` change the object itself and don't reduce the fraction.
 */
export class Fraction {
  numerator = NaN;
  denominator = NaN;

  constructor(value: string | Fraction | null) {
    if (value instanceof Fraction) {
      this.numerator = value.numerator;
      this.denominator = value.denominator;
    } else if (typeof value === 'string') {
      const [over, under = '1'] = value.split('/');
      this.numerator = parseFloat(over ?? '');
      this.denominator = parseFloat(under);
    } else if (value === null) console.error("Fraction can't be null");
    else console.error('Fraction: object is not valid', value);
  }

  static max(list: readonly Fraction[]): Fraction {
    return list.reduce((best, one) => (one.toDecimal() >= best.toDecimal() ? one : best));
  }

  static min(list: readonly Fraction[]): Fraction {
    return list.reduce((best, one) => (one.toDecimal() <= best.toDecimal() ? one : best));
  }

  add(other: string | Fraction): this {
    const { numerator, denominator } = new Fraction(other);
    return this.set(this.numerator * denominator + numerator * this.denominator, this.denominator * denominator);
  }

  sub(other: string | Fraction): this {
    const { numerator, denominator } = new Fraction(other);
    return this.set(this.numerator * denominator - numerator * this.denominator, this.denominator * denominator);
  }

  multiple(other: string | Fraction): this {
    const { numerator, denominator } = new Fraction(other);
    return this.set(this.numerator * numerator, this.denominator * denominator);
  }

  gcd(a: number, b: number): number {
    return b === 0 ? a : this.gcd(b, a % b);
  }

  reduce(): this {
    const divisor = this.gcd(this.numerator, this.denominator);
    return this.set(this.numerator / divisor, this.denominator / divisor);
  }

  toDecimal(): number {
    return this.numerator / this.denominator;
  }

  toString(): string {
    return `${this.numerator}/${this.denominator}`;
  }

  private set(numerator: number, denominator: number): this {
    this.numerator = numerator;
    this.denominator = denominator;
    return this;
  }
}
