/*
 * Offers city suggestions from a fixed list held in memory, without any request. Two compact
 * texts, one with a region beside each city and one grouped by region, are split once when the
 * module loads and joined into a single array of "city, region" strings. searchCities filters that
 * array and returns the strings as they are displayed, accents included. The array's order ranks
 * the matches, so where a name stands in the texts decides how early it is suggested.
 */
import { plain } from '#core/data/plain.ts';

/** The most populous first; the others follow region by region. Suggestions keep this order. */
const largest = `
  Roma/Lazio; Milano/Lombardia; Napoli/Campania; Torino/Piemonte; Palermo/Sicilia; Genova/Liguria;
  Bologna/Emilia-Romagna; Firenze/Toscana; Bari/Puglia; Catania/Sicilia; Verona/Veneto;
  Venezia/Veneto; Messina/Sicilia; Padova/Veneto; Trieste/Friuli-Venezia Giulia;
  Parma/Emilia-Romagna; Brescia/Lombardia; Prato/Toscana; Taranto/Puglia; Modena/Emilia-Romagna;
  Reggio Calabria/Calabria; Reggio Emilia/Emilia-Romagna; Perugia/Umbria; Ravenna/Emilia-Romagna;
  Livorno/Toscana; Rimini/Emilia-Romagna; Cagliari/Sardegna; Foggia/Puglia;
  Ferrara/Emilia-Romagna; Latina/Lazio; Salerno/Campania; Giugliano in Campania/Campania;
  Monza/Lombardia; Sassari/Sardegna; Bergamo/Lombardia; Pescara/Abruzzo;
  Trento/Trentino-Alto Adige; Forlì/Emilia-Romagna; Siracusa/Sicilia; Vicenza/Veneto;
  Terni/Umbria; Bolzano/Trentino-Alto Adige; Piacenza/Emilia-Romagna; Novara/Piemonte;
  Ancona/Marche; Udine/Friuli-Venezia Giulia; Andria/Puglia; Arezzo/Toscana;
  Cesena/Emilia-Romagna; Pesaro/Marche; Lecce/Puglia; Barletta/Puglia; La Spezia/Liguria;
  Alessandria/Piemonte; Pisa/Toscana; Pistoia/Toscana; Lucca/Toscana; Guidonia Montecelio/Lazio;
  Catanzaro/Calabria; Treviso/Veneto; Como/Lombardia; Busto Arsizio/Lombardia; Brindisi/Puglia;
  Fiumicino/Lazio; Grosseto/Toscana; Torre del Greco/Campania; Sesto San Giovanni/Lombardia;
  Varese/Lombardia; Marsala/Sicilia; Pozzuoli/Campania; Corigliano-Rossano/Calabria;
  Cinisello Balsamo/Lombardia; Caserta/Campania; Aprilia/Lazio; Asti/Piemonte; Ragusa/Sicilia;
  Cremona/Lombardia; Carpi/Emilia-Romagna; Pavia/Lombardia; Gela/Sicilia;
  Quartu Sant'Elena/Sardegna; Altamura/Puglia; Imola/Emilia-Romagna; Lamezia Terme/Calabria;
  L'Aquila/Abruzzo; Massa/Toscana; Viterbo/Lazio; Cosenza/Calabria; Potenza/Basilicata;
  Afragola/Campania; Vittoria/Sicilia; Crotone/Calabria; Castellammare di Stabia/Campania;
  Pomezia/Lazio; Vigevano/Lombardia; Carrara/Toscana; Olbia/Sardegna; Viareggio/Toscana;
  Caltanissetta/Sicilia; Matera/Basilicata
`;

/**
 * The key is the region and becomes part of every entry under it. Because that text is searched as
 * well, a region should be spelled here exactly as in the list above, or a search for it would
 * miss some of its cities. The order of the keys is also the order in which the regions follow.
 */
const others: Record<string, string> = {
  Piemonte: `
    Cuneo; Vercelli; Biella; Verbania; Moncalieri; Nichelino; Collegno; Rivoli; Settimo Torinese;
    Venaria Reale; Grugliasco; Chieri; Casale Monferrato; Pinerolo; Novi Ligure; Alba; Bra; Ivrea;
    Chivasso; Carmagnola`,
  "Valle d'Aosta": `
    Aosta`,
  Lombardia: `
    Lecco; Lodi; Mantova; Sondrio; Legnano; Gallarate; Rho; Paderno Dugnano; Cologno Monzese;
    Seregno; Desio; Rozzano; Saronno; Lissone; Cantù; Cesano Maderno; Voghera; Bollate; Pioltello;
    Corsico; Brugherio; Limbiate; Crema; San Giuliano Milanese; Abbiategrasso;
    Cernusco sul Naviglio; San Donato Milanese; Segrate; Parabiago; Buccinasco`,
  'Trentino-Alto Adige': `
    Rovereto; Merano; Bressanone; Riva del Garda; Brunico; Arco`,
  Veneto: `
    Rovigo; Belluno; Chioggia; Bassano del Grappa; Schio; Mira; San Donà di Piave; Conegliano;
    Montebelluna; Castelfranco Veneto; Vittorio Veneto; Spinea; Valdagno; Mogliano Veneto;
    Legnago; Arzignano; Thiene; Montecchio Maggiore`,
  'Friuli-Venezia Giulia': `
    Pordenone; Gorizia; Monfalcone; Sacile; Cordenons; Porcia; Codroipo`,
  Liguria: `
    Savona; Imperia; Sanremo; Rapallo; Chiavari; Sarzana; Ventimiglia; Albenga; Sestri Levante`,
  'Emilia-Romagna': `
    Faenza; Sassuolo; Casalecchio di Reno; Riccione; Formigine; Vignola; San Lazzaro di Savena;
    Fidenza; Lugo; Cervia; Cesenatico; Cento; Bellaria-Igea Marina; Mirandola;
    Castelfranco Emilia; Fiorano Modenese`,
  Toscana: `
    Siena; Sesto Fiorentino; Scandicci; Capannori; Cascina; Empoli; Campi Bisenzio; Piombino;
    Camaiore; Cecina; Poggibonsi; Follonica; Pontedera; Pietrasanta; Montevarchi;
    Montecatini Terme; Montemurlo; San Miniato`,
  Umbria: `
    Foligno; Città di Castello; Spoleto; Bastia Umbra; Gubbio; Umbertide`,
  Marche: `
    Ascoli Piceno; Macerata; Fermo; San Benedetto del Tronto; Civitanova Marche; Fano; Jesi;
    Senigallia; Falconara Marittima; Fabriano; Porto Sant'Elpidio; Osimo`,
  Lazio: `
    Frosinone; Rieti; Velletri; Civitavecchia; Anzio; Nettuno; Marino; Monterotondo; Ciampino;
    Ladispoli; Terracina; Formia; Cisterna di Latina; Albano Laziale; Fondi; Sora; Tivoli; Cassino`,
  Abruzzo: `
    Chieti; Teramo; Montesilvano; Avezzano; Lanciano; Vasto; Francavilla al Mare; Sulmona;
    Giulianova`,
  Molise: `
    Campobasso; Isernia; Termoli`,
  Campania: `
    Benevento; Avellino; Casoria; Portici; Acerra; Ercolano; Aversa; Marano di Napoli; Scafati;
    Cava de' Tirreni; Battipaglia; Casalnuovo di Napoli; San Giorgio a Cremano; Nocera Inferiore;
    Torre Annunziata; Marcianise; Pomigliano d'Arco; Quarto; Melito di Napoli; Arzano; Caivano`,
  Puglia: `
    Trani; Molfetta; San Severo; Cerignola; Bisceglie; Manfredonia; Bitonto; Corato;
    Gravina in Puglia; Monopoli; Martina Franca; Modugno; Francavilla Fontana; Lucera; Grottaglie;
    Massafra; Canosa di Puglia; Nardò; Manduria`,
  Basilicata: `
    Lavello; Melfi; Rionero in Vulture; Policoro`,
  Calabria: `
    Vibo Valentia; Castrovillari; Gioia Tauro; Palmi; San Giovanni in Fiore; Siderno; Cirò Marina;
    Villa San Giovanni; Rosarno`,
  Sicilia: `
    Trapani; Agrigento; Milazzo; Enna; Bagheria; Acireale; Paternò; Mazara del Vallo;
    Misterbianco; Alcamo; Modica; Sciacca; Licata; Caltagirone; Carini; Barcellona Pozzo di Gotto;
    Adrano; Canicattì; Favara; Augusta; Mascalucia; Partinico`,
  Sardegna: `
    Nuoro; Oristano; Carbonia; Alghero; Assemini; Selargius; Iglesias; Porto Torres`,
};

/**
 * Trimming removes the line breaks and indentation of the template texts, so they can be wrapped
 * freely. A semicolon is a separator, not an ending: one after the last name would add an empty
 * name, which under Lazio would become the entry ", Lazio".
 */
const names = (text: string) => text.split(';').map((name) => name.trim());

/** Each as "Milano, Lombardia". */
const italianCities: readonly string[] = [
  ...names(largest).map((city) => city.replace('/', ', ')),
  ...Object.entries(others).flatMap(([region, towns]) =>
    names(towns).map((town) => `${town}, ${region}`),
  ),
];

/** Cities whose name begins with the text, then those that hold it anywhere. */
export function searchCities(query: string, limit = 8): string[] {
  // The query and the entries pass through the same function, so both are compared in the same
  // form, while the results keep their original spelling.
  const wanted = plain(query);
  // Measured after that conversion. A single character would match a large part of the list, so
  // nothing is suggested until there are two.
  if (wanted.length < 2) return [];
  // The region is part of the searched text, so typing one lists its cities. It also brings in
  // less obvious matches: "roma" is found in "Bologna, Emilia-Romagna".
  const found = italianCities.filter((city) => plain(city).includes(wanted));
  // A subset of found, still in list order. For "roma" it holds just "Roma, Lazio".
  const beginning = found.filter((city) => plain(city).startsWith(wanted));
  // A Set keeps the first place of each string, so cities already listed by their beginning are
  // not repeated when found follows. Cutting comes last, so the limit counts distinct cities.
  // "roma" with the default of 8 gives Roma, then Bologna, Parma, Modena, Reggio Emilia, Ravenna,
  // Rimini and Ferrara; the rest of Emilia-Romagna is cut off. A city entered twice with the same
  // region would also appear once.
  return [...new Set([...beginning, ...found])].slice(0, limit);
}
