/**
 * Each character of the first table is replaced by the character at the same position in the second table. Printed
 * tickets outlive app versions, so these tables must never change.
 */
const HashTables = [[...'WMSP785ERCGLFKDVZXH69TON20IUB1JY4A3Q'], [...'2UKMHW0PO1I5V68JTS7DF9LG4QECNAXBZRY3']] as const;
const [plain, printed] = HashTables;

export const encodeTicket = (uuid: string): string => swap(uuid, plain, printed);
export const decodeTicket = (code: string): string => swap(code, printed, plain);

const swap = (text: string, from: readonly string[], to: readonly string[]): string =>
  [...text].map((letter) => to[from.indexOf(letter)] ?? letter).join('');
