import type { DemoPost } from './demoPost.ts';

/** The first of three weeks. */
export const firstWeek: readonly DemoPost[] = [
  {
    by: 'davide',
    at: [21, '08:12'],
    text: 'Stamattina un allievo mi ha chiesto qual è il segreto dell’impasto. Gli ho risposto: aspettare. Mi ha guardato come se gli avessi proposto di pagare l’affitto in ciliegie.\n\nVentiquattro ore dopo ha assaggiato e non ha più detto niente.',
    picture: 'pizza',
    place: 'Napoli, Campania',
    likes: 11,
    reposts: ['sara'],
    talk: `
      sara: Il silenzio dopo il primo morso è l’unica recensione che conta.
      marco: Domanda da profano: e la farina?
        davide: Quella del mulino sotto casa. Ma anche la migliore, se hai fretta, diventa cemento.
        marco: Il mio pane, praticamente.`,
  },
  {
    by: 'giulia',
    at: [21, '17:40'],
    text: 'Il ciliegio di questo tavolo era un albero, davanti alla casa dei nonni della cliente. È caduto due inverni fa. Oggi ho tolto l’ultimo velo con la pialla e sotto c’era ancora il segno della corda dell’altalena.\n\nQuello resta.',
    picture: 'piallatura',
    place: 'Torino, Piemonte',
    likes: 14,
    talk: `
      chiara: Non toccarlo nemmeno con la cera colorata. Ti prego.
        giulia: Solo olio, promesso.
      luca: Quando lo consegni posso venire a fotografarlo?`,
  },
  {
    by: 'elena',
    at: [20, '07:05'],
    text: 'Le quattro del mattino in terapia intensiva hanno un rumore tutto loro. Poi il signore del letto 6 apre un occhio dopo nove giorni e chiede se per caso c’è un caffè.\n\nNo. Ma è la domanda più bella della settimana.',
    picture: 'turno',
    likes: 16,
    talk: `
      nadia: Ho letto due volte e mi sono commossa tutte e due.
      tommaso: Il caffè glielo porto io quando esce.`,
  },
  {
    by: 'ahmed',
    at: [20, '12:30'],
    text: 'Il «prima» non lo pubblico, per rispetto di chi c’era prima di me. Però, in generale: se aprite il quadro elettrico e i cavi vi salutano, chiamate qualcuno.',
    picture: 'quadro',
    place: 'Genova, Liguria',
    likes: 9,
    talk: `
      irina: Vorrei che il mio codice avesse questo aspetto.
        ahmed: Io vorrei che i miei cavi avessero il tasto annulla.`,
  },
  {
    by: 'casa-adige',
    at: [20, '18:15'],
    text: 'Il signor Aldo, 91 anni, ieri ha battuto a briscola tre operatrici e un nipote. Cerchiamo sfidanti per il giovedì alle 16. I biscotti li mette chi perde.',
    picture: 'carte',
    place: 'Verona, Veneto',
    likes: 13,
    talk: `
      elena: Ci ho giocato io. Bara. Benissimo, ma bara.
        casa-adige: Il signor Aldo fa sapere che si chiama esperienza.`,
  },
  {
    by: 'irina',
    at: [19, '09:00'],
    text: 'Oggi ho tolto quattrocento righe e il sito va più veloce. Alla revisione ha partecipato anche il gatto, sedendosi sul tasto giusto.',
    picture: 'codice',
    likes: 10,
    talk: `
      marco: Il gatto cerca lavoro?
        irina: È un libero professionista. Nel senso che fa quello che vuole.`,
  },
  {
    by: 'marco',
    at: [19, '14:20'],
    text: 'Una cosa piccola che abbiamo cambiato nei colloqui: mandiamo le domande il giorno prima.\n\nLe persone arrivano tranquille e raccontano quello che sanno fare, invece di quello che si ricordano sotto pressione. E noi ascoltiamo meglio. Lo consiglio a chiunque assuma.',
    likes: 12,
    reposts: ['irina', 'elena'],
    talk: `
      luca: Mi avreste risparmiato una camicia.
      sara: In cucina facciamo prima: si prepara il pranzo insieme e si capisce tutto.
        marco: Questa la provo, ma cucini tu.`,
  },
  {
    by: 'luca',
    at: [18, '08:45'],
    text: 'Ho aspettato tre ore che l’ombra arrivasse al portone. Un signore si è fermato, ha aspettato con me per venti minuti e poi ha detto: «E quindi?».\n\nEcco. Quindi.',
    picture: 'cattedrale',
    place: 'Palermo, Sicilia',
    likes: 12,
    talk: `
      chiara: La luce sulle merlature vale le tre ore. Anche quattro.`,
  },
  {
    by: 'nadia',
    at: [18, '19:30'],
    text: 'Primo anno senza diserbo. I vicini pensano che io abbia abbandonato la vigna. Le coccinelle pensano che io sia un genio.',
    picture: 'vigneto',
    place: 'Sanluri, Sardegna',
    likes: 11,
    talk: `
      tommaso: Fidati delle coccinelle.`,
  },
  {
    by: 'tommaso',
    at: [17, '07:50'],
    text: 'Lezione di oggi ai ragazzi del cantiere: l’imbrago del collega non si controlla perché non ti fidi di lui. Si controlla perché la sera lo vuoi a cena.',
    picture: 'corda',
    likes: 15,
    reposts: ['ahmed'],
    talk: `
      ahmed: Questa la scrivo sulla porta del furgone.
      elena: Da questa parte delle barelle, grazie.`,
  },
  {
    by: 'fornovesuvio',
    at: [17, '13:10'],
    text: 'Da lunedì il pane di ieri costa la metà e si chiama «pane di ieri». Abbiamo pensato a lungo a un nome migliore, poi si era fatto ieri.',
    picture: 'pane',
    place: 'Napoli, Campania',
    likes: 9,
  },
  {
    by: 'chiara',
    at: [16, '10:30'],
    text: 'Sotto quattro mani di tempera bianca e il chiodo di un calendario c’era lei.\n\nCiao.',
    picture: 'affresco',
    place: 'Firenze, Toscana',
    likes: 16,
    reposts: ['luca', 'giulia'],
    talk: `
      giulia: Che emozione. E il calendario?
        chiara: Del 1987. Lo teniamo, ormai fa parte della storia.
      nadia: Sembra sollevata anche lei.`,
  },
  {
    by: 'solediponente',
    at: [16, '16:45'],
    text: 'Trentadue pannelli, due case e un gatto che ha deciso di dirigere i lavori. Da oggi la lavatrice di salita del Molo va a sole.',
    picture: 'tetti',
    place: 'Genova, Liguria',
    likes: 8,
  },
  {
    by: 'sara',
    at: [15, '08:20'],
    text: 'Il menu di domani dipende da che cosa c’è stamattina al banco di Teresa. Quello della settimana prossima: idem.\n\nNon è pigrizia, si chiama stagione.',
    picture: 'mercato',
    place: 'Bologna, Emilia-Romagna',
    likes: 10,
    talk: `
      davide: Teresa ha già deciso il menu di mezza città.`,
  },
  {
    by: 'ferrerolegno',
    at: [15, '12:00'],
    text: 'Aggiornamento dalle consegne: il divano è arrivato. La via, purtroppo, è larga quanto il furgone meno due specchietti.\n\nRingraziamo il signor Pino del terzo piano per la regia dal balcone e tutta la scala B per il tifo.',
    picture: 'furgone',
    place: 'Torino, Piemonte',
    likes: 14,
    talk: `
      marco: Ero al volante. Il signor Pino ha un futuro nella logistica.
      giulia: Gli specchietti li ho già riordinati.`,
  },
  {
    by: 'admin',
    at: [15, '18:30'],
    text: 'Se qualcuno vi chiede denaro per «sbloccare» un’offerta di lavoro, non è un’offerta di lavoro. Segnalatelo dal menu del post: leggiamo tutto, anche di domenica.',
    likes: 12,
  },
];
