/*
 * Holds four demo profiles from manual and outdoor trades as plain constants, built once when the
 * module loads. Long lists go through the shared builders, so a row here is a line of positional
 * arguments whose order matters: two swapped strings would still compile. Optional parts are left
 * out instead of being filled with blanks, which is why the four differ in shape. Skill names,
 * certificate titles and the constants' own names reappear as plain text in the proofs and
 * stories, with no type to tie them together.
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

/**
 * The fullest profile of this group, with all three availability flags set. The first job has a
 * start alone, so it comes out as current; '2015-06 2021-08' comes out as ended, the month before
 * the next begins. Keep the spelling of 'Banchetti' and 'HACCP' and of the certificate's title: an
 * endorsement names the first, and a row of `links` pairs the other two. The 50 km in
 * `flash_profile` and the 25 km in `preferences` are separate limits, one for short jobs and one
 * for steady work.
 */
export const sara: DemoProfile = {
  bio: 'Cucino quello che trovo al mercato la mattina. Sfoglia al mattarello, banchetti fino a duecento coperti e una brigata che torna volentieri.',
  phone: '+39 333 000 0103',
  visibility: { contact_info: 'followers' },
  education_level: 'diploma',
  categories: ['Ristorazione'],
  career_goals: {
    desired_role: 'Chef di cucina',
    professional_goal: 'Guidare una cucina piccola, con un menu che cambia ogni settimana.',
    value_proposition: 'Costi sotto controllo e quasi niente nel bidone.',
    interest_sectors: ['Ristorazione', 'Catering'],
    engagement_types: ['permanent', 'fixed_term'],
    work_modes: ['onsite'],
    willing_to_relocate: true,
  },
  available: true,
  available_contract: true,
  available_for_flash: true,
  flash_profile: {
    categories: ['Cuoca per eventi', 'Pasta fresca'],
    hourly_rate: 18,
    notice_days: 1,
    experience_years: 10,
    location: 'Bologna',
    max_distance_km: 50,
  },
  preferences: {
    preferred_location: 'Bologna',
    max_distance_km: 25,
    preferred_work_days: ['mar', 'mer', 'gio', 'ven', 'sab', 'dom'],
    preferred_shifts: ['morning', 'evening'],
    preferred_salary_amount: 32000,
    preferred_salary_period: 'annual',
  },
  technical_skills: skills(
    'Cucina',
    ['Pasta fresca', 'esperto', 10],
    ['Banchetti', 'avanzato', 6],
    ['HACCP', 'avanzato', 10],
    ['Pasticceria', 'intermedio', 3],
  ),
  languages: languages({ Italiano: 'madrelingua', Inglese: 'intermedio' }),
  work_experiences: [
    job(
      '2021-09',
      'Sous chef',
      'Osteria dei Tre Portici',
      'Bologna',
      'Brigata di sette persone, acquisti e menu di stagione.',
    ),
    job(
      '2015-06 2021-08',
      'Capo partita ai primi',
      'Ricevimenti Villa Savena',
      'Pianoro',
      'Matrimoni e cene aziendali, fino a 200 coperti.',
    ),
  ],
  education: [
    study(
      '2010-09 2015-06',
      'Diploma',
      'Enogastronomia',
      'Istituto alberghiero del Reno',
      'Casalecchio di Reno',
      '96/100',
    ),
  ],
  certifications: [
    certificate(
      '2025-01',
      'Igiene degli alimenti (HACCP)',
      'Formazione Ristoratori Emiliani',
      '2028-01',
    ),
  ],
  projects: [
    {
      title: 'Tortellini per duecento',
      date: '2024-12',
      picture: 'tortellini',
      description: 'Seimila pezzi chiusi a mano per la cena di quartiere.',
    },
  ],
};

/**
 * Leaves out `education_level`, certifications and `visibility`, which `DemoProfile` permits
 * because its fields are optional. The `study` call passes no grade, so the record still has the
 * field, as ''. The two jobs meet without overlapping, 2007-06 to 2016-03 and then from 2016-04,
 * and only the later one is current. Day names must use the same three-letter Italian forms as
 * `weekdays`.
 */
export const davide: DemoProfile = {
  bio: 'Farina, acqua, sale e tempo. Faccio pizze da quando arrivavo al banco e insegno lievitazione a chi vuole farne un mestiere.',
  categories: ['Ristorazione', 'Formazione'],
  career_goals: {
    desired_role: 'Docente di panificazione',
    engagement_types: ['project'],
    work_modes: ['onsite'],
  },
  available_for_flash: true,
  flash_profile: {
    categories: ['Pizzaiolo per eventi'],
    hourly_rate: 25,
    notice_days: 3,
    experience_years: 18,
    location: 'Napoli',
    max_distance_km: 60,
  },
  preferences: { preferred_location: 'Napoli', preferred_work_days: ['sab', 'dom'] },
  technical_skills: skills(
    'Panificazione',
    ['Lievito madre', 'esperto', 18],
    ['Forno a legna', 'esperto', 18],
    ['Docenza', 'avanzato', 6],
  ),
  languages: languages({ Italiano: 'madrelingua', Inglese: 'base' }),
  work_experiences: [
    job(
      '2016-04',
      'Titolare e pizzaiolo',
      'Forno Vesuvio',
      'Napoli',
      'Da un banco a tre forni, con ventidue persone.',
    ),
    job(
      '2007-06 2016-03',
      'Pizzaiolo',
      'Pizzeria del Vico Lungo',
      'Napoli',
      'Impasti e forno, quattrocento pizze a sera.',
    ),
  ],
  education: [
    study(
      '2004-09 2007-06',
      'Qualifica professionale',
      'Operatore della panificazione',
      'Centro mestieri del Carmine',
      'Napoli',
    ),
  ],
  projects: [
    {
      title: 'Scuola serale di impasti',
      date: '2025-01',
      picture: 'pane',
      description: 'Dodici allievi, nove già al lavoro.',
    },
  ],
};

/**
 * Open to contracts but with no `flash_profile`, so there is no hourly rate here to show.
 * `weekdays` is the same array object that marco's profile holds: changing it in place would alter
 * both. Two languages are 'madrelingua', which works because the name is the key and the level the
 * value; the same language written twice would not be kept twice. `education_level` and the level
 * given to `study` are written separately, so change them together.
 */
export const nadia: DemoProfile = {
  bio: 'Accompagno vigneti e oliveti verso il biologico, un suolo alla volta. Prima di ogni consiglio scavo una buca.',
  education_level: 'dottorato',
  categories: ['Agricoltura'],
  career_goals: {
    desired_role: 'Consulente agronoma',
    interest_sectors: ['Viticoltura', 'Olivicoltura'],
    engagement_types: ['freelance', 'project'],
    work_modes: ['onsite', 'hybrid'],
  },
  available_contract: true,
  preferences: {
    preferred_location: 'Sardegna',
    preferred_work_days: weekdays,
    preferred_time_ranges: [{ from: '07:00', to: '15:00' }],
  },
  technical_skills: skills(
    'Agronomia',
    ['Viticoltura biologica', 'esperto', 12],
    ['Analisi del suolo', 'esperto', 12],
    ['Irrigazione di precisione', 'avanzato', 5],
  ),
  languages: languages({ Italiano: 'madrelingua', Sardo: 'madrelingua', Inglese: 'avanzato' }),
  work_experiences: [
    job(
      '2017-02',
      'Agronoma e socia',
      'Vigne di Sanluri',
      'Sanluri',
      'Ventisei ettari convertiti al biologico, con un terzo di acqua in meno.',
    ),
  ],
  education: [
    study(
      '2013-11 2016-12',
      'Dottorato',
      'Scienze agrarie',
      'Scuola agraria del Logudoro',
      'Sassari',
    ),
  ],
  projects: [
    {
      title: 'Un vigneto senza diserbo',
      date: '2024-09',
      picture: 'vigneto',
      description: 'Cinque anni di inerbimento, misurati filare per filare.',
    },
  ],
};

/**
 * Takes short jobs while `available_for_opportunities` is false: the two flags are independent,
 * and this is the profile that sets them opposite ways. Writing false differs from leaving the
 * field out, which would leave the object without it. Years are counted for each skill, so 12
 * beside two rows of 14 is no slip. The certificate runs from 2024-04 to 2029-04 and, like each
 * one made by `certificate`, starts with `verified` false.
 */
export const tommaso: DemoProfile = {
  bio: 'Porto persone in montagna e insegno a chi lavora in quota a tornare a casa la sera.',
  categories: ['Turismo', 'Sicurezza'],
  career_goals: { engagement_types: ['freelance'], work_modes: ['onsite'] },
  available_for_flash: true,
  available_for_opportunities: false,
  flash_profile: {
    categories: ['Lavori su fune', 'Escursioni guidate'],
    hourly_rate: 40,
    notice_days: 2,
    experience_years: 14,
    location: 'Trento',
    max_distance_km: 120,
  },
  technical_skills: skills(
    'Montagna',
    ['Lavori su fune', 'esperto', 14],
    ['Soccorso in valanga', 'esperto', 12],
    ['Primo soccorso', 'avanzato', 14],
  ),
  languages: languages({ Italiano: 'madrelingua', Tedesco: 'avanzato', Inglese: 'intermedio' }),
  work_experiences: [
    job(
      '2012-06',
      'Guida alpina',
      'Guide della Val Fredda',
      'Trento',
      'Vie classiche, scialpinismo e corsi per imprese edili.',
    ),
  ],
  certifications: [
    certificate(
      '2024-04',
      'Istruttore per lavori in quota',
      'Scuola provinciale della montagna',
      '2029-04',
    ),
  ],
};
