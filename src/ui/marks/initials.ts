const namelessNames = new Set(['utente', 'utente non disponibile', 'lavoratore', 'azienda']);

/** The first letters of the first words; none for a name that only says what somebody is. */
export function initials(name: string | null | undefined, limit = 2): string {
  const full = (name ?? '').trim();
  if (namelessNames.has(full.toLowerCase())) return '';
  const words = full.split(/\s+/u).slice(0, limit);
  return words.map((word) => (Array.from(word)[0] ?? '').toUpperCase()).join('');
}
