/*
 * Holds the full demo profiles of four people in manual and creative trades, under constants named
 * like their logins. Names, aliases and cities aren't repeated here, since people.ts has them.
 * Periods are strings of months, two for a span and one for a job without an end, and the lists of
 * jobs, studies and projects run from newest to oldest. Helpers from demoProfile.ts build the
 * repeated entries; where one needs more fields, as with the first certificate, its result is
 * spread into a new object and the extra fields follow, so they would win over equal names.
 */
import {
  certificate,
  type DemoProfile,
  job,
  languages,
  skills,
  study,
  weekdays,
} from './demoProfile.ts';

/** Shares everything, even her contacts. */
export const giulia: DemoProfile = {
  bio: 'Disegno e costruisco arredi in legno massello nella bottega che era di mio nonno, in Vanchiglia. Seguo ogni lavoro dal primo schizzo al montaggio.\nMi piacciono gli incastri a vista, le finiture a olio e i clienti che fanno domande.',
  visibility: { contact_info: 'public' },
  email: 'giulia@ferrerolegno.example',
  pec: 'giulia.ferrero@pec.example',
  phone: '+39 333 000 0101',
  contact_notes: 'In bottega non sento il telefono: scrivimi, oppure chiama dopo le 17.',
  social_links: { website: 'https://ferrerolegno.example/' },
  education_level: 'laurea_triennale',
  categories: ['Falegnameria', 'Design di interni'],
  career_goals: {
    desired_role: 'Progettista di arredi per spazi pubblici',
    professional_goal:
      'Portare il legno locale in scuole e biblioteche, e formare due apprendisti.',
    value_proposition: 'Una sola persona risponde di disegno, costruzione e posa.',
    interest_sectors: ['Arredamento', 'Architettura', 'Restauro'],
    engagement_types: ['freelance', 'project'],
    work_modes: ['onsite', 'hybrid'],
    willing_to_relocate: false,
  },
  available: true,
  available_contract: true,
  available_for_flash: true,
  flash_profile: {
    categories: ['Montaggio mobili', 'Riparazioni in legno'],
    hourly_rate: 32.5,
    notice_days: 2,
    experience_years: 12,
    location: 'Torino',
    max_distance_km: 30,
  },
  preferences: {
    preferred_location: 'Torino e provincia',
    max_distance_km: 80,
    preferred_work_days: weekdays,
    preferred_time_ranges: [{ from: '08:00', to: '17:00' }],
    preferred_salary_amount: 2800,
    preferred_salary_period: 'monthly',
  },
  technical_skills: [
    ...skills(
      'Falegnameria',
      ['Incastri tradizionali', 'esperto', 12],
      ['Finiture a olio e cera', 'esperto', 10],
      ['Fresatura CNC', 'intermedio', 4],
    ),
    ...skills(
      'Progettazione',
      ['Disegno CAD', 'avanzato', 9],
      ['Preventivi e capitolati', 'avanzato', 7],
    ),
  ],
  languages: languages({ Italiano: 'madrelingua', Francese: 'avanzato', Inglese: 'intermedio' }),
  work_experiences: [
    job(
      '2019-03',
      'Titolare e progettista',
      'Ferrero Legno',
      'Torino',
      'Cucine, librerie e arredi per negozi: più di 140 lavori consegnati con una squadra di quattro persone.',
    ),
    job(
      '2016-01 2019-02',
      'Falegname di banco',
      'Atelier des Aravis',
      'Annecy',
      'Scale e boiserie per case di montagna. Dal secondo anno responsabile delle finiture.',
    ),
    job(
      '2013-10 2015-12',
      'Apprendista',
      'Bottega Aldo Ferrero',
      'Torino',
      'Restauro di serramenti e mobili antichi, affilatura e cura degli utensili.',
    ),
  ],
  education: [
    study(
      '2010-09 2013-07',
      'Laurea triennale',
      'Design del prodotto',
      'Scuola di design del Valentino',
      'Torino',
      '110/110',
    ),
    study(
      '2005-09 2010-06',
      'Diploma',
      'Arte del legno',
      'Istituto d’arte del Monviso',
      'Saluzzo',
      '94/100',
    ),
  ],
  certifications: [
    {
      ...certificate(
        '2022-05',
        'Posatrice qualificata di serramenti',
        'Consorzio artigiani del legno',
        '2028-05',
      ),
      credential_id: 'CAL-22-0417',
      verified: true,
    },
    certificate(
      '2024-02',
      'Sicurezza sul lavoro, rischio alto',
      'Scuola edile subalpina',
      '2029-02',
    ),
  ],
  projects: [
    {
      title: 'Libreria in rovere a tutta parete',
      date: '2025-04',
      picture: 'libreria',
      description: 'Cinque metri di ripiani senza una vite in vista, montati in due giorni.',
    },
    {
      title: 'Sedia Vanchiglia',
      date: '2024-10',
      picture: 'sedia',
      description: 'Frassino curvato a vapore: una serie di quaranta pezzi per una trattoria.',
    },
  ],
};

/**
 * Shares a phone number with the visibility 'followers', where the first profile uses 'public',
 * and gives no email. A notice of 0 days is a real value and differs from a missing one, so code
 * reading it has to test for undefined and not for falsiness. The working week is spread into a
 * new array before 'sab' is added, which leaves the shared weekdays constant as it was; the other
 * profiles that use it refer to that array itself, so nobody should change it in place. Two
 * languages can both be 'madrelingua', but each language can occur only once, being an object key.
 */
export const ahmed: DemoProfile = {
  bio: 'Impianti elettrici fatti per durare e tetti che producono energia. Lascio sempre lo schema del quadro a chi verrà dopo di me.',
  phone: '+39 333 000 0105',
  visibility: { contact_info: 'followers' },
  social_links: { website: 'https://solediponente.example/' },
  education_level: 'diploma',
  categories: ['Impianti elettrici', 'Energia'],
  career_goals: {
    desired_role: 'Responsabile di cantieri fotovoltaici',
    professional_goal: 'Far nascere la prima comunità energetica del mio quartiere.',
    interest_sectors: ['Energia', 'Edilizia'],
    engagement_types: ['freelance', 'project'],
    work_modes: ['onsite'],
  },
  available_contract: true,
  available_for_flash: true,
  flash_profile: {
    categories: ['Ricerca guasti', 'Quadri elettrici'],
    hourly_rate: 35,
    notice_days: 0,
    experience_years: 15,
    location: 'Genova',
    max_distance_km: 40,
  },
  preferences: {
    preferred_location: 'Liguria',
    preferred_work_days: [...weekdays, 'sab'],
    preferred_shifts: ['morning', 'afternoon'],
  },
  technical_skills: skills(
    'Impianti',
    ['Impianti elettrici civili', 'esperto', 15],
    ['Fotovoltaico', 'esperto', 9],
    ['Domotica', 'intermedio', 4],
  ),
  languages: languages({ Italiano: 'madrelingua', Arabo: 'madrelingua', Francese: 'avanzato' }),
  work_experiences: [
    job(
      '2020-06',
      'Fondatore e responsabile tecnico',
      'Sole di Ponente',
      'Genova',
      'Oltre 200 impianti su case e capannoni, dal sopralluogo all’allaccio.',
    ),
    job(
      '2010-09 2020-05',
      'Elettricista di bordo',
      'Officine Navali del Molo',
      'Genova',
      'Quadri e cablaggi su traghetti in bacino; caposquadra dal 2016.',
    ),
  ],
  education: [
    study(
      '2005-09 2010-07',
      'Diploma',
      'Perito elettrotecnico',
      'Istituto tecnico della Lanterna',
      'Genova',
      '88/100',
    ),
  ],
  certifications: [
    certificate(
      '2023-03',
      'Lavori elettrici sotto tensione (PES e PAV)',
      'Centro formazione impiantisti',
      '2028-03',
    ),
  ],
  projects: [
    {
      title: 'Dodici tetti a Sestri Ponente',
      date: '2025-06',
      picture: 'tetti',
      description: '86 kW condivisi tra le famiglie di un isolato.',
    },
  ],
};

/**
 * The sparse case: no contacts, no visibility, no availability flags, no flash_profile and no
 * certifications, so whatever reads a profile has to cope with their absence. Being willing to
 * relocate is true here, false in the first profile and left out in the second, three states that
 * shouldn't be merged into two. The dates follow on without overlap: studies end in 2014-10, the
 * first job covers 2014-11 to 2019-12 and the present one starts in 2020-01. Keep such a sequence
 * when editing, because nothing in these lines checks it.
 */
export const chiara: DemoProfile = {
  bio: 'Passo le giornate sui ponteggi, a un palmo da muri dipinti cinque secoli fa. Restauro affreschi e stucchi per chiese, musei e case private.',
  education_level: 'laurea_magistrale',
  categories: ['Restauro'],
  career_goals: {
    desired_role: 'Direttrice di cantieri di restauro',
    interest_sectors: ['Beni culturali'],
    engagement_types: ['project'],
    work_modes: ['onsite'],
    willing_to_relocate: true,
  },
  preferences: {
    preferred_location: 'Toscana e Umbria',
    max_distance_km: 150,
    preferred_work_days: weekdays,
  },
  technical_skills: skills(
    'Restauro',
    ['Pulitura di affreschi', 'esperto', 11],
    ['Ritocco pittorico', 'esperto', 11],
    ['Stucchi e dorature', 'avanzato', 7],
  ),
  languages: languages({ Italiano: 'madrelingua', Inglese: 'avanzato' }),
  work_experiences: [
    job(
      '2020-01',
      'Restauratrice',
      'Studio Lombardi',
      'Firenze',
      'Cicli di affreschi dal Trecento al Settecento, con diagnosi e relazione finale.',
    ),
    job(
      '2014-11 2019-12',
      'Collaboratrice restauratrice',
      'Cooperativa Sinopia',
      'Arezzo',
      'Consolidamento di intonaci e messa in sicurezza dopo il sisma.',
    ),
  ],
  education: [
    study(
      '2009-10 2014-10',
      'Laurea a ciclo unico',
      'Conservazione e restauro dei beni culturali',
      'Scuola di restauro d’Oltrarno',
      'Firenze',
      '110 e lode',
    ),
  ],
  projects: [
    {
      title: 'Il coro di una pieve in Casentino',
      date: '2025-02',
      picture: 'affresco',
      description: 'Quaranta metri quadrati ritrovati sotto tre mani di calce.',
    },
  ],
};

/**
 * Covers the opposite mix: all three availability flags are set and there is a flash_profile, but
 * no preferences and no education. The flash_profile therefore carries its own location and
 * distance instead of leaning on the preferences; in the first profile the two distances even
 * differ, 30 against 80. In these four profiles it is present exactly where available_for_flash is
 * true, a pairing to keep when switching the flag. Pictures are given as bare names without folder
 * or ending, and a website appears here without any visibility setting beside it.
 */
export const luca: DemoProfile = {
  bio: 'Fotografo edifici e paesaggi quando la luce li spiega meglio, di solito molto presto.',
  social_links: { website: 'https://lucagattuso.example/' },
  categories: ['Fotografia'],
  career_goals: {
    desired_role: 'Fotografo per studi di architettura',
    engagement_types: ['freelance'],
    work_modes: ['onsite', 'hybrid', 'remote'],
  },
  available: true,
  available_contract: true,
  available_for_flash: true,
  flash_profile: {
    categories: ['Foto di interni', 'Eventi'],
    hourly_rate: 45,
    notice_days: 1,
    experience_years: 8,
    location: 'Palermo',
    max_distance_km: 100,
  },
  technical_skills: skills(
    'Fotografia',
    ['Fotografia di architettura', 'esperto', 8],
    ['Postproduzione', 'avanzato', 8],
    ['Riprese con drone', 'intermedio', 3],
  ),
  languages: languages({ Italiano: 'madrelingua', Spagnolo: 'intermedio' }),
  work_experiences: [
    job(
      '2017-05',
      'Fotografo',
      'Studio Gattuso',
      'Palermo',
      'Servizi per architetti, alberghi ed editori di viaggio.',
    ),
  ],
  certifications: [
    certificate(
      '2023-06',
      'Pilota di droni, categoria A2',
      'Scuola di volo Conca d’Oro',
      '2028-06',
    ),
  ],
  projects: [
    {
      title: 'Pietra e luce',
      date: '2025-03',
      picture: 'cattedrale',
      description: 'Un anno di albe davanti alla stessa facciata.',
    },
    {
      title: 'Porti minori',
      date: '2024-09',
      picture: 'porto',
      description: 'Ventidue approdi siciliani, diventati un libro.',
    },
  ],
};
