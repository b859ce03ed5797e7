/** A valid PESEL. Up to 1260, each number gives another one, with another date of birth. */
export function peselOf(number: number): string {
  const parts = [50 + (number % 45), 1 + (number % 12), 1 + (number % 28)];
  const digits = `${parts.map((part) => String(part).padStart(2, '0')).join('')}1234`;
  const sum = [...digits].reduce((total, digit, index) => total + Number(digit) * [1, 3, 7, 9][index % 4]!, 0);
  return `${digits}${(10 - (sum % 10)) % 10}`;
}
