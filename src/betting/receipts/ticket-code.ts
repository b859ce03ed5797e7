/**
 * A character of the first table is printed as the one at its place in the second. Tickets outlive app versions, so the
 * tables never change.
 */
const HashTables = [[...'WMSP785ERCGLFKDVZXH69TON20IUB1JY4A3Q'], [...'2UKMHW0PO1I5V68JTS7DF9LG4QECNAXBZRY3']] as const;
const [plain, printed] = HashTables;

export const encodeTicket = (uuid: string): string => swap(uuid, plain, printed);
export const decodeTicket = (code: string): string => swap(code, printed, plain);

const swap = (text: string, from: readonly string[], to: readonly string[]): string =>
  [...text].map((letter) => to[from.indexOf(letter)] ?? letter).join('');
