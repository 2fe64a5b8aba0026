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
