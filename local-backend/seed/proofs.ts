/* What the demo people have said of each other, and the tests that they took. */

export const references = [
  {
    about: 'giulia',
    by: 'chiara',
    days: 18,
    isPublic: true,
    written: {
      relationship_type: 'collaborator',
      relationship_label: 'Abbiamo lavorato nello stesso cantiere',
      role_at_time: 'Falegname',
      organization_name: 'Restauro di una pieve in Casentino',
      reference_text:
        'Giulia ha ricostruito le parti mancanti di un coro del Settecento senza toccare un centimetro di legno originale. Misura due volte, spiega ogni scelta e consegna nel giorno promesso.',
      highlighted_skills: ['Incastri tradizionali', 'Finiture a olio e cera'],
    },
  },
  {
    about: 'giulia',
    by: 'irina',
    days: 4,
    written: {
      relationship_type: 'client',
      relationship_label: 'Cliente',
      reference_text:
        'Le ho chiesto una scrivania per una stanza storta e piena di cavi. È arrivata con tre disegni e un preventivo chiaro, e il prezzo alla fine è rimasto quello.',
      highlighted_skills: ['Disegno CAD', 'Preventivi e capitolati'],
    },
  },
  {
    about: 'sara',
    by: 'davide',
    days: 15,
    isPublic: true,
    written: {
      relationship_type: 'client',
      relationship_label: 'Le affido i ricevimenti',
      role_at_time: 'Responsabile dei banchetti',
      organization_name: 'Forno Vesuvio',
      reference_text:
        'Con Sara in cucina un matrimonio da duecento coperti sembra un martedì qualunque. Prepara la linea, insegna ai più giovani e non alza mai la voce.',
      highlighted_skills: ['Banchetti', 'Pasta fresca'],
    },
  },
  {
    about: 'marco',
    by: 'irina',
    days: 21,
    isPublic: true,
    written: {
      relationship_type: 'colleague',
      relationship_label: 'Seguiamo insieme Ferrero Legno',
      role_at_time: 'Responsabile del personale',
      organization_name: 'Ferrero Legno',
      reference_text:
        'Marco risponde a tutti, anche a chi non viene scelto, e sempre entro la settimana. In due anni non l’ho mai sentito dire «le faremo sapere».',
      highlighted_skills: ['Selezione del personale'],
    },
  },
  {
    about: 'ahmed',
    by: 'giulia',
    days: 3,
    message:
      'Ciao Giulia, mi scriveresti due righe sull’impianto del laboratorio? Mi aiuterebbero con un bando.',
  },
];

/**
 * Each entry vouches for one skill, while a reference can highlight several. The text sits
 * directly in `comment`, not in a nested `written` object, and is there in each entry; a reference
 * may hold only the `message` that asks for one. `skill` is matched by eye, not by type:
 * 'Banchetti' and 'Accessibilità' repeat rows of the profiles of sara and irina letter for letter.
 * One entry has no `isPublic`, so the flag is missing there, not false.
 */
export const endorsements = [
  {
    about: 'giulia',
    by: 'ahmed',
    skill: 'Fresatura CNC',
    comment: 'Ha fresato per noi quaranta staffe tutte uguali, al decimo di millimetro.',
    days: 12,
    isPublic: true,
  },
  {
    about: 'giulia',
    by: 'marco',
    skill: 'Preventivi e capitolati',
    comment: 'I suoi capitolati si leggono senza dover telefonare.',
    days: 3,
  },
  {
    about: 'sara',
    by: 'nadia',
    skill: 'Banchetti',
    comment: 'Ha cucinato per la nostra festa della vendemmia: centoventi persone, tutto caldo.',
    days: 10,
    isPublic: true,
  },
  {
    about: 'irina',
    by: 'giulia',
    skill: 'Accessibilità',
    comment: 'Ora il nostro catalogo si sfoglia anche con la sola tastiera.',
    days: 9,
    isPublic: true,
  },
];

/**
 * A company sets each task in `by`, and `to` names the worker. `steps` tells how far the test has
 * gone, and its order matters: the answer to the invitation comes first, then the submitted text,
 * then the review of that text, then the consent to use the result. An empty list leaves a test
 * that was sent and not yet answered. Each step has its own fields, told apart by `action`. The
 * second task proposes paid use at 120, while the first names no such policy and its worker
 * refuses commercial use. `links` quotes the title 'Il colore del rovere', so keep both alike.
 */
export const tests = [
  {
    by: 'ferrerolegno',
    to: 'luca',
    days: 11,
    task: {
      skill_name: 'Postproduzione',
      title: 'Il colore del rovere',
      objective: 'Rendere fedele il colore del legno in foto scattate con luce mista.',
      instructions:
        'Hai dieci scatti di una libreria, fra finestra e faretti caldi. Descrivi in ordine i passaggi con cui li rendi coerenti.',
      expected_duration_minutes: 30,
    },
    steps: [
      { action: 'respond', accepted: true, commercial_use_consent: false },
      {
        action: 'submit',
        submission_text:
          'Parto dal cartoncino grigio e creo un profilo per ciascuna luce. Separo con una maschera la zona della finestra, allineo le due temperature e controllo il risultato con un campione di rovere accanto al monitor.',
      },
      {
        action: 'review',
        human_review_confirmed: true,
        review_outcome: 'demonstrated',
        review_note: 'Metodo chiaro e ripetibile. Ottima l’idea del campione.',
      },
      { action: 'consent_matching', visibility: 'public', use_for_matching: true },
    ],
  },
  {
    by: 'solediponente',
    to: 'giulia',
    days: 2,
    task: {
      skill_name: 'Disegno CAD',
      title: 'Una pensilina per sei pannelli',
      objective: 'Impostare una struttura in larice che regga sei pannelli fotovoltaici.',
      instructions: 'Indica sezioni, giunti e ordine di montaggio per una luce di cinque metri.',
      expected_duration_minutes: 45,
      commercial_use_policy: 'paid_use_proposed',
      commercial_use_compensation: 120,
    },
    steps: [],
  },
];

/**
 * Ties a worker's skill to the item that backs it, by title alone. The row doesn't say what kind
 * of item that is: 'Il colore del rovere' is a test above, 'Igiene degli alimenti (HACCP)' a
 * certificate in sara's profile. Two items of one worker should therefore not share a title.
 * Worker and skill together are no key, since giulia has two sources for 'Incastri tradizionali'.
 * The written type keeps the rows as tuples; without it they would be inferred as `string[]`, and
 * a row with a missing source would compile.
 */
export const links: [worker: string, skill: string, source: string, note?: string][] = [
  [
    'giulia',
    'Incastri tradizionali',
    'Libreria in rovere a tutta parete',
    'Montata senza una sola vite.',
  ],
  ['giulia', 'Incastri tradizionali', 'Falegname di banco'],
  ['sara', 'HACCP', 'Igiene degli alimenti (HACCP)'],
  ['luca', 'Postproduzione', 'Il colore del rovere'],
  ['luca', 'Riprese con drone', 'Pilota di droni, categoria A2'],
];
