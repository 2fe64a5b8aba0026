/** Asked in a story and under a comment, where it sounds as if the block held only there. */
export const blockQuestion = {
  title: 'Vuoi bloccare questo autore?',
  text: 'Vale in tutta l’app: il vostro collegamento finisce, e le candidature in attesa tra voi non si possono più accettare.',
  confirm: 'Blocca autore',
  tone: 'red',
} as const;
