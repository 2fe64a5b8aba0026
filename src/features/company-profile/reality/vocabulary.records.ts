/**
 * Holds the Italian words for the codes of a reality card, and the lookup that reads them. The
 * tables are keyed by the card's own member names, so a caller can pick values and labels with one
 * name. The lookup accepts only a string that is the table's own key; a code such as "toString" is
 * thus not mistaken for an inherited member. Otherwise it returns the fallback, or the code as
 * text if none is given: "remote" in work_modes gives "Da remoto", while "moon" gives "moon" and
 * undefined gives "undefined".
 */
export type Labels = Readonly<Record<string, string>>;

/** How visitors read the codes of a card: it speaks of the company in the third person. */
export const realityCardVocabulary = {
  work_modes: {
    onsite: 'In presenza',
    hybrid: 'Ibrido',
    remote: 'Da remoto',
    flexible: 'Flessibile',
  },
  contract_types: {
    permanent: 'Tempo indeterminato',
    fixed_term: 'Tempo determinato',
    freelance: 'Freelance',
    project: 'A progetto',
    apprenticeship: 'Apprendistato',
    internship: 'Tirocinio',
    temporary: 'Somministrazione',
    seasonal: 'Stagionale',
    other: 'Altre formule',
  },
  schedule_models: {
    full_time: 'Full time',
    part_time: 'Part time',
    flexible_hours: 'Orari flessibili',
    fixed_hours: 'Orari fissi',
    fixed_shifts: 'Turni fissi',
    rotating_shifts: 'Turni variabili',
    night_shifts: 'Turni notturni',
    weekend_work: 'Weekend',
    role_dependent: 'Dipende dal ruolo',
  },
  interview_formats: {
    remote: 'Da remoto',
    in_person: 'In presenza',
    hybrid: 'Misto',
    phone: 'Telefonico',
    async: 'Registrato o scritto',
  },
  growth_support: {
    training_budget: 'Budget formazione',
    mentoring: 'Affiancamento',
    certifications: 'Certificazioni',
    career_paths: 'Percorsi di crescita',
    conferences: 'Eventi e conferenze',
    internal_mobility: 'Cambio ruolo interno',
    study_time: 'Tempo per formazione',
    role_dependent: 'Dipende dal ruolo',
  },
  work_values: {
    autonomy: 'Autonomia',
    learning: 'Apprendimento',
    stability: 'Stabilità',
    impact: 'Impatto',
    collaboration: 'Collaborazione',
    craftsmanship: 'Qualità del lavoro',
    inclusion: 'Inclusione',
    work_life_balance: 'Equilibrio vita-lavoro',
    innovation: 'Innovazione',
    service: 'Servizio',
  },
  candidate_commitments: {
    human_review: 'Una persona legge ogni candidatura',
    no_fully_automated_rejection: 'Nessun rifiuto deciso soltanto da un algoritmo',
    feedback_when_possible: "Quando possibile, viene spiegato l'esito",
    response_time_commitment: "L'azienda indica entro quanti giorni risponde",
    accommodation_process: 'Chi ha esigenze particolari può chiedere aiuto',
    data_minimization: 'Vengono richiesti soltanto i dati necessari',
  },
  overtime_policy: {
    not_expected: 'Di norma non sono richiesti',
    paid: 'Sono pagati',
    time_off: 'Si recuperano con riposo',
    role_dependent: 'Dipende dal ruolo',
    not_declared: 'Non ancora dichiarato',
  },
} satisfies Record<string, Labels>;

/** A code without a label stands for itself, unless something else is named. */
export const labelOf = (labels: Labels, code: unknown, otherwise = String(code)) =>
  typeof code === 'string' && Object.hasOwn(labels, code) ? labels[code]! : otherwise;
