/*
 * Holds five demo profiles from office, care, web and support work, which between them show
 * several degrees of privacy. One sets no `visibility` at all, one restricts a single section, one
 * restricts all of them and one is closed as a whole by `isPrivate`. The full restriction is
 * computed from `sectionKeys` when the module loads, so a section added to that list is covered
 * without an edit here. That is also why the list is imported as a value and not just as a type.
 * The rest is literal data passed through the shared builders.
 */
import { sectionKeys } from '#features/profile/page/audiences.records.ts';
import {
  certificate,
  type DemoProfile,
  job,
  languages,
  skills,
  study,
  weekdays,
} from './demoProfile.ts';

/**
 * Has no `visibility` entry, so nothing here narrows who sees a section. The salary amount means
 * nothing without its period: 42000 is annual, while irina's 3400 is monthly, or 40800 over twelve
 * months. The grade is free text that carries its own scale, '106/110' here and '96/100' for sara,
 * so the first numbers can't be compared directly. A reference in the proofs highlights 'Selezione
 * del personale' in this exact spelling.
 */
export const marco: DemoProfile = {
  bio: 'Cerco persone per botteghe e piccole imprese, e rispondo a ogni candidatura. Anche quando la risposta è no.',
  education_level: 'laurea_magistrale',
  categories: ['Risorse umane'],
  career_goals: {
    desired_role: 'Responsabile del personale',
    professional_goal: 'Far funzionare l’apprendistato nelle imprese sotto i venti dipendenti.',
    interest_sectors: ['Artigianato', 'Manifattura'],
    engagement_types: ['permanent'],
    work_modes: ['hybrid'],
  },
  preferences: {
    preferred_location: 'Torino',
    max_distance_km: 20,
    preferred_work_days: weekdays,
    preferred_time_ranges: [{ from: '09:00', to: '18:00' }],
    preferred_salary_amount: 42000,
    preferred_salary_period: 'annual',
  },
  technical_skills: skills(
    'Risorse umane',
    ['Selezione del personale', 'esperto', 11],
    ['Contratti collettivi', 'avanzato', 8],
    ['Buste paga', 'intermedio', 5],
  ),
  languages: languages({ Italiano: 'madrelingua', Inglese: 'avanzato' }),
  work_experiences: [
    job(
      '2022-02',
      'Responsabile del personale',
      'Ferrero Legno',
      'Torino',
      'Assunzioni, apprendistato e sicurezza.',
    ),
    job(
      '2014-09 2022-01',
      'Selezionatore',
      'Lavoro Dora',
      'Ivrea',
      'Profili tecnici per la meccanica del Canavese.',
    ),
  ],
  education: [
    study(
      '2012-09 2014-07',
      'Laurea magistrale',
      'Psicologia del lavoro',
      'Ateneo subalpino',
      'Torino',
      '106/110',
    ),
  ],
};

/** Shows her name to everybody and all else to her connections. */
export const elena: DemoProfile = {
  bio: 'Infermiera di terapia intensiva. Fuori dal reparto coordino l’assistenza a domicilio di Casa Adige.',
  visibility: Object.fromEntries(sectionKeys.map((key) => [key, 'followers'])),
  email: 'elena@casa-adige.example',
  education_level: 'master',
  categories: ['Sanità'],
  career_goals: {
    desired_role: 'Coordinatrice infermieristica',
    interest_sectors: ['Sanità', 'Assistenza'],
    engagement_types: ['permanent'],
    work_modes: ['onsite'],
  },
  preferences: {
    preferred_location: 'Verona',
    max_distance_km: 30,
    preferred_shifts: ['morning', 'night'],
  },
  technical_skills: skills(
    'Assistenza',
    ['Terapia intensiva', 'esperto', 13],
    ['Assistenza domiciliare', 'avanzato', 6],
    ['Gestione dei turni', 'avanzato', 5],
  ),
  languages: languages({ Italiano: 'madrelingua', Tedesco: 'intermedio' }),
  work_experiences: [
    job(
      '2012-03',
      'Infermiera di terapia intensiva',
      'Ospedale delle Torricelle',
      'Verona',
      'Dodici posti letto; affianco i colleghi appena arrivati.',
    ),
    job(
      '2020-10',
      'Fondatrice',
      'Casa Adige',
      'Verona',
      'Assistenza a domicilio per sessanta famiglie.',
    ),
  ],
  education: [
    study(
      '2016-10 2017-11',
      'Master',
      'Infermieristica in area critica',
      'Ateneo scaligero',
      'Verona',
    ),
  ],
  certifications: [
    certificate('2025-05', 'Rianimazione avanzata', 'Centro di simulazione veneto', '2027-05'),
  ],
  projects: [
    {
      title: 'Turni che lasciano dormire',
      date: '2024-11',
      picture: 'turno',
      description: 'Una nuova rotazione, disegnata con tutto il reparto.',
    },
  ],
};

/**
 * Restricts one section only: `hourly_rate` goes to followers, so the 50 in `flash_profile` is the
 * value this setting concerns, and the other sections get no setting here. `flash_profile` has no
 * `max_distance_km`, in keeping with a `work_modes` list that holds just 'remote'. The working
 * days are spelled out because there are four of them; `weekdays` would add 'ven'. An endorsement
 * names the skill 'Accessibilità', so rename it in both places.
 */
export const irina: DemoProfile = {
  bio: 'Costruisco siti che si usano anche senza mouse, senza vista e con un telefono di sei anni fa.',
  visibility: { hourly_rate: 'followers' },
  social_links: { website: 'https://irinapopescu.example/' },
  education_level: 'laurea_triennale',
  categories: ['Sviluppo web'],
  career_goals: {
    desired_role: 'Specialista di accessibilità',
    value_proposition: 'Provo ogni pagina con chi dovrà usarla.',
    interest_sectors: ['Pubblica amministrazione', 'Cultura'],
    engagement_types: ['freelance', 'project'],
    work_modes: ['remote'],
  },
  available: true,
  available_contract: true,
  available_for_flash: true,
  flash_profile: {
    categories: ['Verifiche di accessibilità'],
    hourly_rate: 50,
    notice_days: 3,
    experience_years: 9,
    location: 'Roma',
  },
  preferences: {
    preferred_work_days: ['lun', 'mar', 'mer', 'gio'],
    preferred_salary_amount: 3400,
    preferred_salary_period: 'monthly',
  },
  technical_skills: skills(
    'Sviluppo web',
    ['Accessibilità', 'esperto', 8],
    ['TypeScript', 'avanzato', 7],
    ['CSS', 'esperto', 9],
  ),
  languages: languages({ Rumeno: 'madrelingua', Italiano: 'avanzato', Inglese: 'avanzato' }),
  work_experiences: [
    job(
      '2021-01',
      'Sviluppatrice web',
      'Libera professione',
      'Da remoto',
      'Siti di comuni, biblioteche e musei.',
    ),
    job(
      '2016-09 2020-12',
      'Sviluppatrice front-end',
      'Officina Digitale Tevere',
      'Roma',
      'Moduli e prenotazioni per servizi pubblici.',
    ),
  ],
  education: [
    study(
      '2013-10 2016-07',
      'Laurea triennale',
      'Informatica',
      'Ateneo dell’Aniene',
      'Roma',
      '108/110',
    ),
  ],
  projects: [
    {
      title: 'Il catalogo di una biblioteca, a voce',
      date: '2025-05',
      picture: 'codice',
      description: 'Ricerca e prestito rifatti insieme a lettori non vedenti.',
    },
  ],
};

/**
 * Closed through `isPrivate` as a whole, where elena's profile stays open and restricts its
 * sections one by one. The flag's type is the literal `true`, so an open profile omits it; writing
 * false would not compile. Skills, preferences and education are simply absent, and the single
 * job, with a start alone, counts as current.
 */
export const admin: DemoProfile = {
  isPrivate: true,
  bio: 'Rispondo alle segnalazioni e aiuto chi non riesce a entrare.',
  available_for_opportunities: false,
  languages: languages({ Italiano: 'madrelingua', Inglese: 'avanzato' }),
  work_experiences: [
    job(
      '2023-01',
      'Assistenza e sicurezza',
      'Quillorant',
      'Milano',
      'Moderazione e verifica delle aziende.',
    ),
  ],
};
