/*
 * Holds company profiles as plain data, ranging from one with working conditions and a project to
 * one with three profile columns. Each constant stands alone and is checked against `DemoCompany`
 * when compiled. That check is strict for `reality`, but `profile`, `projects` and `needs` accept
 * any column name, so a misspelled column there gets past the compiler. The audiences differ on
 * purpose of coverage: followers, public and none at all. An omitted section or column is simply
 * absent from the object, not set to false or empty.
 */
import type { DemoCompany } from './demoCompany.ts';

/** Shares its sections only with its connections. */
export const solediponente: DemoCompany = {
  audience: 'followers',
  profile: {
    description:
      'Progettiamo e installiamo impianti fotovoltaici da Ventimiglia a Sestri Levante, pratiche comprese.',
    culture_description:
      'Sul tetto si sale sempre in due e sempre legati. Con il vento forte si resta in magazzino, e la giornata è pagata lo stesso.',
    industry: 'green_energy',
    employee_count: '1-10',
    website: 'https://solediponente.example/',
    email: 'ufficio@solediponente.example',
    phone: '+39 010 000 0377',
    accepts_collaboration_proposals: true,
  },
  reality: {
    visibility: 'connections',
    work_modes: ['onsite'],
    contract_types: ['permanent', 'fixed_term', 'freelance'],
    schedule_models: ['full_time'],
    hiring_stages: ['Colloquio in sede', 'Una giornata in cantiere'],
    response_target_days: 10,
    interview_formats: ['in_person'],
    compensation_transparency: 'always_range',
    overtime_policy: 'time_off',
    growth_support: ['certifications', 'training_budget'],
    benefits: ['Furgone aziendale'],
    work_values: ['impact', 'autonomy'],
    candidate_commitments: { human_review: true },
  },
  projects: [
    {
      title: 'Comunità energetica di Pegli',
      description: 'Undici condomini, un solo impianto da 180 kW.',
      category: 'Energia',
      capabilities_needed: ['Impianti trifase', 'Lavori in quota'],
    },
  ],
};

/**
 * Public, with an open position but neither `reality` nor `projects`, so it covers a company that
 * fills only some sections. The need names no `status` or `work_mode`. Spontaneous applications
 * are accepted, while the column for collaboration proposals is left out.
 */
export const fornovesuvio: DemoCompany = {
  audience: 'public',
  profile: {
    description:
      'Tre forni a Napoli, un lievito madre del 1962. Pane la notte, pizza a pranzo, corsi il lunedì.',
    culture_description:
      'Il turno di notte gira ogni due settimane, per tutti, titolare compreso. Le ricette sono scritte e appese al muro: qui nessuno ha segreti.',
    industry: 'commercio_vendite',
    employee_count: '11-50',
    email: 'ciao@fornovesuvio.example',
    accepts_spontaneous_applications: true,
  },
  needs: [
    {
      title: 'Aiuto fornaio per il Vomero',
      description: 'Anche alla prima esperienza: a impastare ti insegniamo noi.',
      categories: ['Panificazione'],
      capabilities: ['Lievitazione'],
      opportunity_scope: 'career',
    },
  ],
};

/**
 * A public audience with nothing beyond the profile: there are no projects, needs or `reality` for
 * it to open up. It takes collaboration proposals and leaves out the column for spontaneous
 * applications, the reverse of `fornovesuvio`.
 */
export const vignedisanluri: DemoCompany = {
  audience: 'public',
  profile: {
    description: 'Diciotto ettari di vigna e ulivi nel Medio Campidano, in biologico dal 2016.',
    culture_description:
      'Seguiamo le stagioni: d’estate si comincia all’alba e a mezzogiorno si è a tavola.',
    industry: 'altro',
    employee_count: '1-10',
    website: 'https://vignedisanluri.example/',
    accepts_collaboration_proposals: true,
  },
};

/** Has shared nothing yet. */
export const casaAdige: DemoCompany = {
  profile: {
    description: 'Infermieri e operatori a casa di chi ne ha bisogno, a Verona e in Valpolicella.',
    industry: 'sanita_medicina',
    employee_count: '51-200',
  },
};

/**
 * The one profile here that sets `lifecycle_state`, giving a paused company whose audience is
 * still public. It is also the only one here without `industry` and `employee_count`, so it shows
 * how a profile looks when those are not given.
 */
export const rifugio: DemoCompany = {
  audience: 'public',
  profile: {
    description: 'Ventiquattro posti letto a 2.310 metri, aperti da giugno a settembre.',
    culture_description:
      'Una stagione insieme, lontano da tutto: si cucina, si pulisce e si ride a turno.',
    lifecycle_state: 'paused',
  },
};
