/**
 * Character substitution of printed ticket codes: what stands in the first table is printed as what stands at its place
 * in the second, and read back the other way round. Tickets outlive app versions, so the tables never change.
 */
export const HashTables = [
  [...'WMSP785ERCGLFKDVZXH69TON20IUB1JY4A3Q'],
  [...'2UKMHW0PO1I5V68JTS7DF9LG4QECNAXBZRY3'],
] as const;
