/*
 * Supplies invented names for clubs, players, pairs and squads. A table of countries holds places
 * and name patterns, which `clubNames` combines by position and without chance, so equal arguments
 * give equal names. Player and pair names are drawn through the `random` function that the caller
 * passes in, and a set drops repeats until the wanted count is reached. `consoleNames` joins both
 * ways: it takes its clubs from `clubNames` and draws among them, so editing a country's first
 * places or patterns changes its output too.
 */
import { pick } from '../random.ts';

/** Invented places and clubs of one country. In the names of clubs, "%" stands for the place. */
interface Country {
  /**
   * The key by which `clubNames` finds a country. `overseas` repeats some of these labels as plain
   * strings, so a renamed label must change there as well.
   */
  label: string;
  name: string;
  /**
   * One club is made per place, so the length of this list is the size of a division: 14 clubs for
   * Poland, 12 for the Netherlands.
   */
  places: string[];
  /**
   * The patterns for the kind "football"; `clubs` below holds those for the other kind. Each
   * pattern needs its own "%", or every place would yield the same name.
   */
  football: string[];
  clubs: string[];
}

/**
 * Splits at every comma, so a name can't contain one. Spaces inside a name survive, which keeps
 * "Wierzbinek Górny" a single place.
 */
const list = (text: string): string[] => text.split(',').map((one) => one.trim());

/**
 * Takes the lists as comma-separated text to keep the table below compact. Both pattern lists must
 * have at least one entry that isn't blank.
 */
const country = (label: string, name: string, places: string, football: string, clubs: string): Country => ({
  label,
  name,
  places: list(places),
  football: list(football),
  clubs: list(clubs),
});

/**
 * The first entry doubles as the fallback for labels that `clubNames` doesn't find, so reordering
 * the table changes which country that is.
 */
export const countries: Country[] = [
  country(
    'poland',
    'Polska',
    'Karniew, Brzegówka, Modrzewo, Jezierz, Olszanek, Stawno, Wierzbinek Górny, Dąbrowiec, Lipnowo, Graniczka, Sosnówek, Borzygród, Zalewice, Kamionkowo',
    'Żubry %, Fala %, Iskra %, Kormorany %, Grom %, Wichry %, Zorza %, Orkan %, Sokół %, Błękitni %',
    'Wilki %, Żaglowiec %, Tur %, Bursztyn %, Jantar %, Rysie %, Husaria %',
  ),
  country(
    'england',
    'Anglia',
    'Haverleigh, Wexmoor, Thornmere, Coldbrook Vale, Ashenford, Marrowby, Dunsgate, Ravenholt, Pellingham, Oakhurst Bay, Stonewick, Fernley Cross, Kestrelton, Brackenshaw',
    '% United, % Town, % City, % Rovers, % Athletic, % Albion, AFC %',
    '% Falcons, % Lions, % Chargers, % Storm, % Kings, % Giants',
  ),
  country(
    'spain',
    'Hiszpania',
    'Marisela, Venturo, Lunaro, Almadera, Rocaverde, Santoval, Montelira, Brisamar, Campoluz, Valdorena, Peñarosa, Olivarte, Torrequil, Arenalta',
    'CD %, Real %, Atlético %, Union %, UD %, Deportivo %, SD %',
    'CB %, % Toros, Club %, Baloncesto %, % Estrellas',
  ),
  country(
    'germany',
    'Niemcy',
    'Nordhafen, Bergwalde, Steinfurt am See, Lindental, Rabenau-Ost, Kiefernbrück, Hohenmoor, Silberbach, Wendelheim, Eichenrode, Falkenried, Sandhagen, Moorstadt, Grünwerder',
    'SV %, FC %, VfL %, TSV %, % 04, Eintracht %, SpVgg %',
    '% Adler, % Löwen, HC %, % Bären, TV %, % Haie',
  ),
  country(
    'italy',
    'Włochy',
    'Montesalvo, Rivalunga, Castelmora, Portofiero, Valdisole, Serramonte, Acquabella, Torrescura, Campolieto, Fontechiara, Roccasale, Pianoverde, Lagomare, Belcastro',
    'AC %, US %, % Calcio, Virtus %, AS %, Aurora %, Pro %',
    'Pallavolo %, Olimpia %, % Aquile, Fortitudo %, Libertas %',
  ),
  country(
    'france',
    'Francja',
    'Montclair-sur-Lys, Belleroche, Port-Savin, Valmorel-le-Vieux, Rochebrune, Saint-Alvère, Clairvigne, Hautpré, Marivaux, Boisfleury, Lacombe-Noire, Vertcoteau, Grandpuy, Sablières',
    'FC %, AS %, Stade %, Olympique %, US %, Racing %',
    'BC %, % Volley, Étoile %, % Handball, Entente %',
  ),
  country(
    'netherlands',
    'Holandia',
    'Waterdam, Noorderveen, Zandvliet aan Zee, Kronenburg, Meerwijk, Oostergouw, Hazelrade, Vlierhoven, Duinkerke-Zuid, Lindedijk, Rietmolen, Westerhage',
    'FC %, SC %, VV %, Sparta %, % Boys, Excelsior %',
    'Orion %, % Wolves, Dynamo %, Set Up %',
  ),
  country(
    'portugal',
    'Portugalia',
    'Vila Serena, Monteclaro, Portela do Rio, Ribamar, Castro Alvo, Quintal Novo, Aldeia Mar, Ponte Ruiva, Pinhal Alto, Areosa Sul, Fontelira, Serpins Velho',
    'SC %, CD %, GD %, União %, Académico %',
    'AA %, Clube %, Ginásio %, % Vólei',
  ),
  country(
    'scotland',
    'Szkocja',
    'Glenharrow, Invercorrie, Kilbraith, Dunmorag, Lochferry, Strathbeg, Auchenmuir, Craigloan, Balmorrin, Ardwhin, Pitcairdie, Kirkhaven',
    '% Thistle, % Rangers FC, % Rovers, % United, % Academical',
    '% Rocks, % Stags, % Clan',
  ),
  country(
    'brazil',
    'Brazylia',
    'Rio Dourado, Serra Bonita, Porto Celeste, Ipêlândia, Campo Sereno, Jacaruna, Santa Alvorada, Monte Pardo, Lagoa Mansa, Itabirama, Pedra Lisa, Baía Clara',
    'EC %, % FC, Atlético %, Grêmio %, Nacional %',
    'Minas %, % Vôlei, Clube %',
  ),
  country(
    'sweden',
    'Szwecja',
    'Norrvika, Skogsund, Lindfors, Granhult, Björkanäs, Västerlunda, Älvstrand, Torshamn, Hagaby, Kvarnsjö, Stensele, Snötorp',
    '% IF, IFK %, % BK, % FF, Hammar %',
    '% HC, % Älgar, HK %, % Björnar',
  ),
  country(
    'czech-republic',
    'Czechy',
    'Horní Lesov, Kamenín, Javornice, Dubovany, Zlatohrad, Vrbovec nad Řekou, Skalinka, Borovno, Hradiska, Lipěnice, Stříbrov, Modřany-Ves',
    'FK %, SK %, Slovan %, Baník %, Spartak %',
    'HC %, % Draci, Rytíři %, % Kometa',
  ),
  country(
    'united-states-of-america',
    'USA',
    'Port Halden, Silver Mesa, Lake Orrin, Cedar Falls Bay, Redstone City, Eastmarch, Grand Willow, New Corinth, Palmetto Keys, Fort Larkin, Blue Prairie, Summit Harbor, Copper Hills, Juniper Valley',
    '% SC, % FC, Real %, % Union, Sporting %',
    '% Coyotes, % Thunderbirds, % Pilots, % Bison, % Comets, % Lynx, % Rangers',
  ),
  country(
    'norway',
    'Norwegia',
    'Fjellvik, Nordstrøm, Havnes, Granlia, Sildøy, Bjørkedal, Storeneset, Isdalen, Kvitfoss, Tindesund, Elvebakk, Røysheim',
    '% IL, FK %, % BK, SK %, % Fotball',
    '% HK, % Topphåndball, % Ørner',
  ),
  country(
    'denmark',
    'Dania',
    'Strandby Nord, Lyngholt, Havnekær, Østerlund, Bøgested, Klintrup, Sandager, Vesterå, Ellemose, Fjordkøb, Hedelund, Mølleby',
    '% IF, % BK, FC %, B 19 %, % fB',
    '% Håndbold, % HK, Team %, % Ravne',
  ),
  country(
    'argentina',
    'Argentyna',
    'Villa Aurora, Puerto Calma, Los Alerces del Sur, San Telmino, Río Manso, Las Acacias, Monte Bravo, Laguna Azul, El Trébolar, Campo Ventoso, Colonia Alba, Cerro Pampa',
    'Club Atlético %, Deportivo %, Sportivo %, Racing de %, Unión %',
    'Obras %, Gimnasia %, % Básquet',
  ),
];

/** Countries where matches take place during the European night. */
export const overseas: ReadonlySet<string> = new Set(['argentina', 'brazil', 'united-states-of-america']);

/**
 * Shared by single players and pairs. The entries must stay distinct, because `pairNames` compares
 * the drawn surnames by their text.
 */
const surnames = list(
  'Marzelak, Novarek, Tillgren, Ortevano, Beaumarin, Kestler, Dragomin, Halvert, Quintarra, Osterlind, Pavlenec, Rastovic, Whitlowe, Zambrelli, Corvane, Lindemar, Jurkowian, Feldanger, Montrevil, Saelund, Varnhof, Ibarreta, Kowalewin, Petroska, Dubravec, Engelmar, Fiorentti, Garvanov, Holmquen, Jaskolan, Krasnovic, Lavigniere, Mendovar, Nakatomi, Oliveranto, Pohjamaki, Ruskovan, Santorval, Takemira, Ulvestrand, Velicogna, Wierzbak, Yamadori, Zelenkov, Ambroziek, Brankovel, Castellvane, Demirsan, Eriksholt, Forsgaard, Grabinek, Hadzimir, Iversholm, Janosik-Bielan, Kettering, Lopatiuk, Moravant, Nystrand, Orlandesi, Przybor, Quesnault, Rydelius, Sokolnicek, Trevanio, Urbanecki, Vestergren, Wolskiej, Zdunarek, Abramelin, Bergstad, Cerventes, Dombrovan',
);
const initials = list('A., B., C., D., E., F., G., H., I., J., K., L., M., N., O., P., R., S., T., V., W.');

const squads = list(
  'Northlight, Iron Heron, Pixel Wolves, Nocna Zmiana, Hexagon Five, Vanta Squad, Blue Ember, Silent Orbit, Static Foxes, Kraken Nine, Paper Tigers Club, Neon Moose, Zero Parallax, Amber Ravens, Glitch Parade, Polar Circuit, Tenth Planet, Lazy Cobras',
);
const handles = list(
  'vexo, kriss7, mandarin, qbik, tornado9, lenny_k, zefir, oskarro, hydra, blazej10, niko_fc, pinta, jetlag, werty, sowa, rumcajs9, delta, mosq',
);

/**
 * The names of a league's clubs, made from the country's towns and patterns such as "FC %". Each division combines them
 * differently, so that no name appears twice.
 */
export function clubNames(label: string, kind: 'football' | 'clubs', division: number): string[] {
  // An unknown label doesn't fail: it gets the places and patterns of the first country, Poland.
  const home = countries.find((one) => one.label === label) ?? countries[0]!;
  const forms = home[kind];
  // The division shifts the pattern that each place gets. With Poland's ten football patterns,
  // Karniew (index 0) becomes "Żubry Karniew" in division 0 and "Fala Karniew" in division 1,
  // while Sosnówek (index 10) wraps round to "Żubry Sosnówek". Names repeat once two divisions
  // differ by the number of patterns, which is as low as three for Scotland's `clubs`. The
  // division must be a whole number from 0 up, since a negative index would find no pattern.
  return home.places.map((place, index) => forms[(index + division) % forms.length]!.replace('%', place));
}

/**
 * Returns exactly `count` different names, such as "Marzelak A.", in the order in which they were
 * first drawn.
 */
export function playerNames(random: () => number, count: number): string[] {
  const names = new Set<string>();
  // A repeated name leaves the set's size unchanged, so the loop just draws again. `count` must
  // not exceed the number of surnames times the number of initials, or the loop would never end.
  // Close to that limit it needs many more draws.
  while (names.size < count) names.add(`${pick(random, surnames)} ${pick(random, initials)}`);
  return [...names];
}

/**
 * Works like `playerNames`, but joins two surnames into one name for a pair.
 */
export function pairNames(random: () => number, count: number): string[] {
  const names = new Set<string>();
  while (names.size < count) {
    const first = pick(random, surnames);
    const second = pick(random, surnames);
    // Nobody is paired with their own surname; such a draw is dropped and the loop goes on. The
    // order counts, so "Kestler / Halvert" and "Halvert / Kestler" are two different names. The
    // same surname can also turn up in several pairs.
    if (first !== second) names.add(`${first} / ${second}`);
  }
  return [...names];
}

/**
 * Hands out a copy, so that a caller can sort or shorten the result without changing the shared
 * list.
 */
export const squadNames = (): string[] => [...squads];

/**
 * Returns one name per handle, in the fixed order of `handles`; only the club in front varies.
 */
export function consoleNames(random: () => number): string[] {
  // Two clubs from each of the 16 countries make 32 candidates. They are the first two names of
  // football division 0, for example "Żubry Karniew" and "Fala Brzegówka".
  const clubs = countries.flatMap((one) => clubNames(one.label, 'football', 0).slice(0, 2));
  // The same club may be drawn for several handles. The names still differ, because each handle
  // occurs once.
  return handles.map((handle) => `${pick(random, clubs)} (${handle})`);
}
