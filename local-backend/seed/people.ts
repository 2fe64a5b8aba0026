/*
 * Describes the people and companies of the demo world and derives a fixed account id for a login.
 * Companies refer to people by login, both as owner and as keys of the team, and nothing here
 * checks that such a login exists among the workers. The ids come from a worker's position in the
 * list, so the order of that list is part of the data and not a matter of taste.
 */
import type { ContextRole } from '#core/identity/scope.ts';

interface DemoWorker {
  /**
   * The key that ties the data together: demoAccountId looks it up, companies point to it, and the
   * portraits and covers use the same words as keys. It has to be unique, since the lookup stops
   * at the first match.
   */
  login: string;
  name: string;
  /**
   * Written out by hand and not derived from the login or the name: dots, underscores and plain
   * joined words all occur.
   */
  alias: string;
  city: string;
  headline: string;
  mode: 'worker' | 'freelance' | 'professional';
}

interface DemoCompany {
  owner: string;
  /**
   * Login to role. The owner is named apart and isn't repeated here; an empty object means a
   * company with no one but its owner.
   */
  team: Record<string, ContextRole>;
  name: string;
  alias: string;
  city: string;
  headline: string;
}

/**
 * Append new people at the end. Inserting or moving one shifts the position, and with it the
 * account id, of everybody after.
 */
export const workers: readonly DemoWorker[] = [
  {
    login: 'giulia',
    name: 'Giulia Ferrero',
    alias: 'giulia.ferrero',
    city: 'Torino, Piemonte',
    headline: 'Falegname e progettista di arredi su misura',
    mode: 'professional',
  },
  {
    login: 'marco',
    name: 'Marco Bellandi',
    alias: 'marco.bellandi',
    city: 'Torino, Piemonte',
    headline: 'Responsabile del personale, amo le squadre piccole',
    mode: 'worker',
  },
  {
    login: 'sara',
    name: 'Sara Conti',
    alias: 'saraconti',
    city: 'Bologna, Emilia-Romagna',
    headline: 'Cuoca, cucina di stagione e banchetti',
    mode: 'worker',
  },
  {
    login: 'admin',
    name: 'Paola Riva',
    alias: 'paola.riva',
    city: 'Milano, Lombardia',
    headline: 'Assistenza e sicurezza di Quillorant',
    mode: 'worker',
  },
  {
    login: 'ahmed',
    name: 'Ahmed El Idrissi',
    alias: 'ahmed.elettrico',
    city: 'Genova, Liguria',
    headline: 'Elettricista, impianti civili e fotovoltaico',
    mode: 'freelance',
  },
  {
    login: 'chiara',
    name: 'Chiara Lombardi',
    alias: 'chiara_lombardi',
    city: 'Firenze, Toscana',
    headline: 'Restauratrice di affreschi e stucchi',
    mode: 'professional',
  },
  {
    login: 'davide',
    name: 'Davide Esposito',
    alias: 'davide.esposito',
    city: 'Napoli, Campania',
    headline: 'Pizzaiolo e docente di lievitazione',
    mode: 'worker',
  },
  {
    login: 'elena',
    name: 'Elena Marchetti',
    alias: 'elenamarchetti',
    city: 'Verona, Veneto',
    headline: 'Infermiera di terapia intensiva',
    mode: 'worker',
  },
  {
    login: 'luca',
    name: 'Luca Gattuso',
    alias: 'luca.gattuso',
    city: 'Palermo, Sicilia',
    headline: 'Fotografo di architettura e paesaggio',
    mode: 'freelance',
  },
  {
    login: 'irina',
    name: 'Irina Popescu',
    alias: 'irina.popescu',
    city: 'Roma, Lazio',
    headline: 'Sviluppatrice web, siti accessibili per il pubblico',
    mode: 'freelance',
  },
  {
    login: 'tommaso',
    name: 'Tommaso Sartori',
    alias: 'tommaso.sartori',
    city: 'Trento, Trentino-Alto Adige',
    headline: 'Guida alpina e istruttore di sicurezza in quota',
    mode: 'professional',
  },
  {
    login: 'nadia',
    name: 'Nadia Sanna',
    alias: 'nadiasanna',
    city: 'Cagliari, Sardegna',
    headline: 'Agronoma, vigneti e oliveti in transizione biologica',
    mode: 'professional',
  },
];

/**
 * No login appears in more than one company here, whether as owner or in a team.
 */
export const companies: readonly DemoCompany[] = [
  {
    owner: 'giulia',
    team: { marco: 'recruiter', irina: 'viewer' },
    name: 'Ferrero Legno',
    alias: 'ferrerolegno',
    city: 'Torino, Piemonte',
    headline: 'Arredi su misura in legno piemontese, dal disegno al montaggio',
  },
  {
    owner: 'davide',
    // Whoever belongs to no company can be reset by an administrator: Sara is the one to try it on.
    team: {},
    name: 'Forno Vesuvio',
    alias: 'fornovesuvio',
    city: 'Napoli, Campania',
    headline: 'Pane e pizza a lievitazione lenta, tre forni in città',
  },
  {
    owner: 'ahmed',
    team: { luca: 'recruiter' },
    name: 'Sole di Ponente',
    alias: 'solediponente',
    city: 'Genova, Liguria',
    headline: 'Impianti fotovoltaici per case e piccole imprese',
  },
  {
    owner: 'elena',
    team: { tommaso: 'member' },
    name: 'Casa Adige',
    alias: 'casa-adige',
    city: 'Verona, Veneto',
    headline: 'Assistenza a domicilio per anziani e famiglie',
  },
  {
    owner: 'nadia',
    team: { chiara: 'admin' },
    name: 'Vigne di Sanluri',
    alias: 'vignedisanluri',
    city: 'Sanluri, Sardegna',
    headline: 'Vino e olio biologici, visite e vendemmie aperte',
  },
];

/** The same on every machine, and easy to type: an administrator resets an account by its id. */
export function demoAccountId(login: string): string {
  // An unknown login gives -1 from findIndex, which the added 1 turns into 0, so 0 stands for "not
  // found" and real places start at 1.
  const place = workers.findIndex((worker) => worker.login === login) + 1;
  // 'nuovo' isn't in the list but still gets an id. Its 99 stays free as long as there are fewer
  // than 99 workers.
  const number = login === 'nuovo' ? 99 : place;
  if (!number) throw new Error(`nobody called ${login} in the demo world`);
  // Twelve digits fill the last group and keep the UUID shape, with its version digit 4 and
  // variant digit 8: 'marco' is second and ends in 000000000002, 'nadia' is twelfth and ends in
  // 000000000012. The number is written in decimal.
  return `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`;
}
