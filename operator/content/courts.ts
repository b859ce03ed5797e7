const net = '<path d="M130 0v90" stroke-width="3"/>';

/** The lines of each sport's field, seen from above in a box of 260 by 90. */
export const courts: Readonly<Record<string, string>> = {
  football:
    '<rect x="1" y="1" width="258" height="88" rx="4"/><circle cx="130" cy="45" r="20"/>' +
    '<path d="M130 1v88M1 22h34v46H1M259 22h-34v46h34"/>',
  tennis: `${net}<rect x="40" y="4" width="180" height="82"/><path d="M40 14h180M40 76h180M82 14v62M178 14v62M82 45h96"/>`,
  volleyball: `${net}<rect x="45" y="3" width="170" height="84"/><path d="M102 3v84M158 3v84"/>`,
  'beach-volleyball': `${net}<rect x="45" y="3" width="170" height="84"/>`,
  basketball:
    '<rect x="49" y="1" width="162" height="88"/><circle cx="130" cy="45" r="11"/>' +
    '<path d="M130 1v88M49 31h34v28H49M211 31h-34v28h34M83 34a11 11 0 0 1 0 22M177 34a11 11 0 0 0 0 22' +
    'M49 7h19a39 39 0 0 1 0 76H49M211 7h-19a39 39 0 0 0 0 76h19"/>',
  handball:
    '<rect x="44" y="2" width="172" height="86"/>' +
    '<path d="M130 2v86M44 13a26 26 0 0 1 26 26v12a26 26 0 0 1-26 26M216 13a26 26 0 0 0-26 26v12a26 26 0 0 0 26 26"/>',
  'ice-hockey':
    '<rect x="42" y="1" width="176" height="88" rx="25"/><circle cx="130" cy="45" r="13"/>' +
    '<path d="M130 1v88M54 8v74M206 8v74"/><path d="M109 1v88M151 1v88" stroke-width="3"/>',
  'table-tennis': `${net}<rect x="55" y="4" width="150" height="82"/><path d="M55 45h150"/>`,
  badminton:
    `${net}<rect x="37" y="3" width="186" height="84"/>` +
    '<path d="M37 9h186M37 81h186M48 3v84M212 3v84M102 3v84M158 3v84M37 45h65M158 45h65"/>',
  'water-polo':
    '<rect x="37" y="2" width="186" height="86"/><path d="M130 2v86"/>' +
    '<path d="M50 2v86M210 2v86M74 2v86M186 2v86" stroke-dasharray="4 4"/>',
};
