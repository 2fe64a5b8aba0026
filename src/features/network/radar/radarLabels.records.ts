/**
 * Holds the Italian wording for the Radar's codes, and turns loosely typed reply members into text
 * that can be shown. The tables are looked up directly by code, so a code added to the matching
 * rule needs an entry here too.
 */
export const pathLabels = { career: 'Carriera', flash: 'Lavori Flash' } as const;
export const shortPathLabels = { career: 'Carriera', flash: 'Flash' } as const;
export const focusTypeLabels = { need: 'Ricerca', project: 'Progetto', job: 'Annuncio' } as const;
export const participationLabels = { active: 'attivo', paused: 'in pausa', off: 'disattivato' };
export const radarVisibilityLabels = {
  visible: 'visibile',
  limited: 'limitata',
  anonymous: 'anonima',
};

export const radarComparisonLabels = {
  unknown: 'Non valutabile',
  same: 'Stessa dichiarazione',
  different: 'Dichiarazione diversa',
  declared: 'Competenza dichiarata',
  declared_at_least: 'Livello dichiarato almeno pari',
  declared_below: 'Livello dichiarato inferiore',
};

export const evidenceStatusLabels = {
  unknown: 'Evidenza non valutabile',
  supported: 'Documento collegato dal Worker',
  verified: 'Evidenza verificata',
};

export const evidenceSourceLabels = {
  work_experience: 'Esperienza',
  portfolio: 'Portfolio',
  certification: 'Certificazione',
  education: 'Formazione',
  practical_test: 'Prova pratica',
};

/**
 * Just the two booleans count as an answer. Null, a missing member or the string 'true' all read
 * as not specified.
 */
export function requirementImportanceLabel(mandatory: unknown): string {
  if (mandatory === true) return 'Requisito obbligatorio';
  return mandatory === false ? 'Requisito preferenziale' : 'Obbligatorietà non specificata';
}

/** For members that the backend may fill with anything. */
export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

/**
 * ['Bari', 3] becomes 'Bari · 3' and null becomes 'Non disponibile'. The number 0 stays visible,
 * because `textOf` has made it '0' before the fallback is tried.
 */
export const listOrUnavailable = (value: unknown): string =>
  Array.isArray(value) ? value.map(textOf).join(' · ') : textOf(value) || 'Non disponibile';
