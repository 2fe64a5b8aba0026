/**
 * `>` begins a line of the first party and `<` one of the second; `@days time` sets the clock.
 * `[picture]` attaches one, `[post]` shares the author's newest, and `^` answers the line before.
 */
export interface DemoChat {
  /**
   * The order carries meaning: the first name speaks the `>` lines and is the one `filed` applies
   * to, whoever writes first. In the pair giulia and marco the script opens with `<`, so marco
   * starts the talk. Swapping the names would swap every speaker.
   */
  between: [first: string, second: string];
  script: string;
  /** How many of the last lines the other side has not read. */
  unread?: number;
  /** What the first party did with the conversation afterwards. */
  filed?: 'pin' | 'mute' | 'archive';
  /**
   * Either true or left out. It is separate from `filed`, so the type lets a chat have both.
   */
  isDisconnected?: true;
}

/**
 * One pair per day, and the index sets the date: the first of the 15 lands 21 days ago, the last 7
 * days ago. Keep the order, since some remarks pick up the day before, as `Contenta.` does. More
 * than 22 pairs would make the day count negative.
 */
const siteDays = [
  ['Oggi prendo le misure del refettorio.', 'Porta il laser, le pareti sono tutte fuori squadro.'],
  ['Ho smontato i primi tre stalli del coro.', 'Numerali sul retro, così li ritroviamo.'],
  ['Sotto la vernice c’è un noce bellissimo.', 'Lo dicevo io. Vai piano con il solvente.'],
  ['Tarli solo nello zoccolo, per fortuna.', 'Bene, allora basta un trattamento.'],
  ['A che punto sei con la volta?', 'Finita la pulitura, domani comincio a stuccare.'],
  ['Mi serve il ponteggio per un paio d’ore.', 'Dopo pranzo è tutto tuo.'],
  ['Le cornici nuove sono pronte in laboratorio.', 'Aspetta a portarle, qui è ancora umido.'],
  ['Che tono teniamo per la cera?', 'Il più chiaro dei tre campioni.'],
  ['È passata la soprintendente.', 'E che faccia ha fatto?'],
  ['Contenta. Vuole le foto di ogni fase.', 'Le chiedo a Luca, le ha tutte lui.'],
  ['Ho incollato l’ultima mensola.', 'Allora lunedì rimontiamo.'],
  ['Stalli rimontati, non balla niente.', 'Non ne dubitavo.'],
  ['Restano solo i ritocchi.', 'Anche a me. Ce la facciamo per la festa.'],
  ['Ultima mano di cera data.', 'Si sente il profumo fin sul sagrato.'],
  ['Consegnato! Ho lasciato le chiavi al parroco.', 'Che bel cantiere è stato.'],
];
/**
 * Paired by index with `answers`, both taken at `day % 3`: day 4 gives index 1, so the late
 * arrival gets `Tranquilla, apro io.`
 */
const mornings = ['Buongiorno! Arrivo per le otto.', 'Sono in ritardo di dieci minuti.', 'Caffè?'];
/**
 * Must stay as long as `mornings`. A fourth entry in both is reached only if both `% 3` change
 * too; a missing one would print `undefined` in the script.
 */
const answers = ['Io sono già qui.', 'Tranquilla, apro io.', 'Sempre.'];

/** Long enough for older pages. */
const restoration = siteDays
  .map(
    ([said, answered], day) => `@${21 - day} 07:40
      > ${mornings[day % 3]}
      < ${answers[day % 3]}
      @${21 - day} 17:15
      > ${said}
      < ${answered}`,
  )
  .join('\n');

export const demoChats: readonly DemoChat[] = [
  { between: ['giulia', 'chiara'], script: restoration, filed: 'pin' },
  {
    between: ['giulia', 'marco'],
    script: `@3 09:12
      < Buongiorno Giulia, hai un momento per parlare del tirocinio?
      > Certo. Quante candidature sono arrivate?
      < Due, e mi sembrano davvero buone.
      > ^ Vediamole tutte e due in laboratorio, con una prova al banco.
      @1 16:40
      > [sedia] Intanto il prototipo della sedia è finito.
      < Bellissima! La mettiamo in vetrina?
      > Dopo l’ultima mano d’olio 🙂
      < Ho fissato i colloqui: giovedì alle 10 e alle 11:30.
      < Ti va bene?`,
    unread: 2,
  },
  {
    between: ['sara', 'giulia'],
    script: `@5 14:05
      > Ciao Giulia! Mi servirebbero dodici taglieri per un banchetto.
      < Volentieri. Ulivo o faggio?
      > Ulivo, se ne hai. Ci servo questi:
      > [tortellini]
      @2 18:20
      < Ne ho giusto una tavola stagionata. Te li preparo per venerdì.`,
  },
  {
    between: ['giulia', 'irina'],
    script: `@4 11:00
      < Il nuovo sito è in prova. Ne ho scritto qui:
      < [post]
      > Lo guardo stasera, grazie!`,
    filed: 'mute',
  },
  {
    between: ['giulia', 'ahmed'],
    script: `@16 08:30
      > Ahmed, la piallatrice fa saltare il differenziale.
      < Passo domattina con lo strumento.
      @15 12:10
      > Risolto, era il cavo. Grazie mille!`,
    filed: 'archive',
  },
  {
    between: ['giulia', 'luca'],
    script: `@19 19:00
      < Ti mando le foto del laboratorio entro la settimana.
      > Perfetto, la fattura intestala a Ferrero Legno.`,
    isDisconnected: true,
  },
  {
    between: ['marco', 'sara'],
    script: `@6 10:30
      > Sara, cucineresti per la cena di fine anno? Saremo in venti.
      < Con piacere. Ti mando due menù entro lunedì.`,
  },
  {
    between: ['sara', 'ferrerolegno'],
    script: `@2 09:45
      > Buongiorno, fate anche banconi per cucine professionali?
      < Buongiorno Sara, sì: ci mandi le misure e le prepariamo un disegno.
      > Tre metri e venti per settanta. Grazie!`,
    unread: 1,
  },
  {
    between: ['elena', 'admin'],
    script: `@4 18:20
      > Ciao Paola, ho cambiato telefono e non ritrovo le bozze dei post.
      < Ciao Elena. Le bozze restano sul telefono su cui le hai scritte: lì ci sono ancora.
      > Trovate, grazie! Avevo già dato il vecchio a mio figlio.`,
  },
];
