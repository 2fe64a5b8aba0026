/** What a person reads who opens an administration screen without the right to. */
export const refusals = {
  area: {
    title: 'Accesso non consentito',
    text: 'Questa area è riservata agli amministratori.',
  },
  reset: { title: 'Questa area è riservata agli amministratori.' },
  archive: {
    title: 'Accesso amministratore richiesto',
    text: 'Per visualizzare il riepilogo è necessario un account amministratore.',
  },
  posts: { title: 'Accesso non consentito.' },
  reviews: {
    title: 'Accesso non consentito',
    text: 'Questa pagina è riservata agli amministratori autorizzati.',
  },
} as const;

/** Under an empty queue, which may not be empty for others. */
export const ownAffairsText =
  'Quello che riguarda te o le tue aziende lo vede e lo decide un altro amministratore.';
