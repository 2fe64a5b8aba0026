/** For a category without a list of its own. */
export const genericSkillSuggestions = ['Comunicazione', 'Organizzazione', 'Lavoro di squadra'];

/**
 * Any string is accepted as a key, so the type does not tell whether an entry exists. Readers need
 * a fallback, and a stored key goes through `entryOf`, which ignores inherited names.
 */
type Lists = Readonly<Record<string, readonly string[]>>;

/**
 * Keys are sector ids; a sector without an entry, such as `robotica`, uses the generic list. The
 * order also matters across sectors, since skills with equal points are suggested in the order in
 * which they first appear here. A name must be spelled exactly as its key in `skillSynonyms`, or
 * only the name itself would reveal it.
 */
export const categorySkillSuggestions: Lists = {
  tecnologia_informatica: ['Problem solving', 'Git', 'Sviluppo software'],
  arte_media_creativita: ['Creatività', 'Adobe Creative Cloud', 'Storytelling'],
  influencer: ['Content creation', 'Comunicazione', 'Analisi insight'],
  ux_ui: ['Figma', 'User research', 'Prototipazione'],
  ristorazione: ['Comunicazione', 'Inglese', 'Servizio al tavolo'],
  edilizia: ['Sicurezza sul lavoro', 'Manualità', 'Lettura disegni'],
  pulizie: ['Precisione', 'Igiene', 'Organizzazione'],
  trasporti_logistica: ['Organizzazione', 'Gestione magazzino', 'Precisione'],
  eventi: ['Comunicazione', 'Problem solving', 'Accoglienza'],
  hospitality: ['Inglese', 'Accoglienza', 'Gestione prenotazioni'],
  commercio_vendite: ['Comunicazione', 'Vendita assistita', 'Gestione cassa'],
  marketing_comunicazione: ['Copywriting', 'Social media', 'Analisi dati'],
  economia_finanza: ['Excel', 'Contabilità', 'Precisione'],
};

/** The terms that reveal a skill in a text; any other skill is revealed by its name. */
export const skillSynonyms: Lists = {
  Comunicazione: ['comunicazione', 'comunicative', 'comunicativi'],
  Inglese: ['inglese', 'english'],
  Excel: ['excel'],
  Git: ['git'],
  'Gestione cassa': ['gestione cassa', 'cassa', 'cassiere'],
  'Lavoro di squadra': ['lavoro di squadra', 'teamwork', 'lavorare in team'],
  'Servizio al tavolo': [
    'servizio al tavolo',
    'servizio ai tavoli',
    'cameriere',
    'cameriera',
    'camerieri',
  ],
  'Preparazione alimenti': ['preparazione alimenti', 'cuoco', 'cuoca', 'chef'],
  Caffetteria: ['caffetteria', 'barista'],
  Accoglienza: ['accoglienza', 'receptionist'],
  'Gestione prenotazioni': ['prenotazioni', 'booking'],
  'Problem solving': ['problem solving', 'risoluzione problemi'],
  'Analisi dati': ['analisi dati', 'data analysis'],
  Figma: ['figma'],
  'Social media': ['social media', 'social network'],
};

/**
 * Unlike the terms of skills, these are compared as they stand with a normalised text, so they
 * must be written in that form already, in lower case. The order of the keys decides which
 * suggestions remain: at most four are returned, so a text that matches all six loses the last
 * two.
 */
export const certificateSuggestions: Lists = {
  HACCP: ['haccp'],
  CQC: ['cqc', 'carta di qualificazione del conducente'],
  'Abilitazione carrelli elevatori': [
    'patentino muletto',
    'patentino per il muletto',
    'abilitazione carrelli elevatori',
  ],
  'Formazione sulla sicurezza': [
    'attestato sicurezza',
    'formazione sulla sicurezza',
    'corso sicurezza',
  ],
  'Primo soccorso': ['attestato primo soccorso', 'corso primo soccorso'],
  Antincendio: ['attestato antincendio', 'corso antincendio'],
};
