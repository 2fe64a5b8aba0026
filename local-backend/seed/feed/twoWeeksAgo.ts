import type { DemoPost } from './demoPost.ts';

/** The week in the middle. */
export const twoWeeksAgo: readonly DemoPost[] = [
  {
    by: 'sara',
    at: [14, '08:00'],
    text: 'Mia zia Loredana ha definito i miei tortellini «quasi dritti». Dopo trent’anni di tentativi lo considero un diploma.',
    pictures: ['tortellini'],
    place: 'Bologna, Emilia-Romagna',
    likes: 15,
    talk: `
      davide: Complimenti dottoressa.
      chiara: A casa mia «quasi dritto» si dice dei quadri appesi da mio padre.`,
  },
  {
    by: 'elena',
    at: [14, '13:00'],
    text: 'Per chi assiste un familiare a casa: ho scritto in una pagina le cinque cose che in reparto ripetiamo a ogni dimissione. Niente paroloni, si stampa e si attacca al frigorifero.',
    link: 'https://casa-adige.example/a-casa-dopo-l-ospedale',
    likes: 14,
    reposts: ['casa-adige', 'nadia'],
    talk: `
      sara: Stampata per mia madre. La numero tre era da incorniciare.
      admin: Grazie Elena, cose così sono il motivo per cui esistiamo.`,
  },
  {
    by: 'giulia',
    at: [14, '18:40'],
    text: '«Quello in scatola costa un terzo.»\nSì, signora. Questo però si smonta con una chiave sola, e dopo il trasloco si rimonta pure.',
    likes: 11,
  },
  {
    by: 'tommaso',
    at: [13, '11:15'],
    text: 'Sono salito a controllare i tubi del rifugio prima della riapertura. Hanno retto. Io un po’ meno, ma c’era la minestra.',
    pictures: ['rifugio'],
    place: 'Trento, Trentino-Alto Adige',
    likes: 13,
    talk: `
      nadia: Quale minestra? È importante.
        tommaso: Orzo. Quella che ti rimette al mondo.`,
  },
  {
    by: 'marco',
    at: [13, '18:10'],
    text: 'Per gli apprendisti di settembre prepariamo una cassetta di attrezzi ciascuno, con il nome inciso. Che cosa non deve mancare? Chi ha cominciato a bottega mi aiuti.',
    likes: 8,
    talk: `
      giulia: Una matita buona. Tutti pensano allo scalpello, e poi si litiga per la matita.
      ahmed: I cerotti.
      sara: Un cucchiaio. Fidati.`,
  },
  {
    by: 'ferrerolegno',
    at: [12, '12:00'],
    text: 'Aggiornamento dalle consegne: il divano è arrivato. La via, purtroppo, è larga quanto il furgone meno due specchietti.\n\nRingraziamo il signor Pino del terzo piano per la regia dal balcone e tutta la scala B per il tifo.',
    pictures: ['furgone'],
    place: 'Torino, Piemonte',
    likes: 14,
    talk: `
      marco: Ero al volante. Il signor Pino ha un futuro nella logistica.
      giulia: Gli specchietti li ho già riordinati.`,
  },
  {
    by: 'davide',
    at: [12, '12:20'],
    text: 'Corso serale di lievitazione: sei posti, sei iscritti, quaranta in lista d’attesa. Ne facciamo un altro, stavolta con @saraconti e i suoi ripieni. Portate un grembiule e niente orologio.',
    place: 'Napoli, Campania',
    likes: 10,
    talk: `
      sara: Io porto anche la zia. Preparatevi.`,
  },
  {
    by: 'marco',
    at: [12, '17:30'],
    text: 'Abbiamo assunto Rosalba, 58 anni, per le finiture. Al colloquio mi ha chiesto perché la sedia su cui era seduta scricchiolava. L’ha sistemata mentre parlavamo.',
    likes: 16,
    reposts: ['ferrerolegno', 'sara'],
    talk: `
      giulia: E poi ha sistemato anche la tua.
      davide: Così si fa. E quanti cassetti non si aprivano più?
        marco: Nessuno, da martedì.`,
  },
  {
    by: 'nadia',
    at: [11, '07:15'],
    text: 'Stanotte ha piovuto piano, per ore. Non so spiegare a chi lavora al chiuso che bella notizia sia.',
    likes: 12,
  },
  {
    by: 'sara',
    at: [11, '08:20'],
    text: 'Il menu di domani dipende da che cosa c’è stamattina al banco di Teresa. Quello della settimana prossima: idem.\n\nNon è pigrizia, si chiama stagione.',
    pictures: ['mercato'],
    place: 'Bologna, Emilia-Romagna',
    likes: 10,
    talk: `
      davide: Teresa ha già deciso il menu di mezza città.`,
  },
  {
    by: 'solediponente',
    at: [10, '12:10'],
    text: 'La signora Franca ha telefonato preoccupata: la bolletta era così bassa che pensava a un errore.\n\nNessun errore, signora. È il sole.',
    likes: 13,
    talk: `
      nadia: Vorrei una segreteria telefonica che risponda così.`,
  },
  {
    by: 'solediponente',
    at: [10, '16:45'],
    text: 'Trentadue pannelli, due case e un gatto che ha deciso di dirigere i lavori. Da oggi la lavatrice di salita del Molo va a sole.',
    pictures: ['tetti'],
    place: 'Genova, Liguria',
    likes: 8,
  },
  {
    by: 'chiara',
    at: [10, '19:20'],
    text: 'La proprietaria, davanti alla parete finita: «Ma non si vede che l’ha restaurata».\n\nGrazie. Non c’è complimento più bello.',
    likes: 13,
  },
  {
    by: 'casa-adige',
    at: [9, '08:35'],
    text: 'Ieri la signora Ines ha rifatto da sola le scale di casa: dodici gradini, dopo sette mesi. In cima c’erano sua figlia, la fisioterapista e un tiramisù.',
    likes: 16,
    reposts: ['elena'],
    talk: `
      tommaso: La salita più bella della settimana, e io di salite me ne intendo.
      nadia: Evviva la signora Ines!`,
  },
  {
    by: 'chiara',
    at: [9, '10:30'],
    text: 'Sotto quattro mani di tempera bianca e il chiodo di un calendario c’era lei.\n\nCiao.',
    pictures: ['affresco'],
    place: 'Firenze, Toscana',
    likes: 16,
    reposts: ['luca', 'giulia'],
    talk: `
      giulia: Che emozione. E il calendario?
        chiara: Del 1987. Lo teniamo, ormai fa parte della storia.
      nadia: Sembra sollevata anche lei.`,
  },
  {
    by: 'luca',
    at: [9, '13:15'],
    text: 'Consiglio non richiesto a chi lavora in proprio: nel contratto scrivete anche la data in cui vi pagano, non solo quella in cui consegnate. A me sono serviti nove anni.',
    likes: 14,
    reposts: ['irina'],
    talk: `
      irina: E il nome di chi fa il bonifico.
      ahmed: Io ci metto anche il caffè.`,
  },
  {
    by: 'fornovesuvio',
    at: [8, '13:10'],
    text: 'Da lunedì il pane di ieri costa la metà e si chiama «pane di ieri». Abbiamo pensato a lungo a un nome migliore, poi si era fatto ieri.',
    pictures: ['pane'],
    place: 'Napoli, Campania',
    likes: 9,
  },
  {
    by: 'sara',
    at: [8, '18:00'],
    text: 'Cerco un aiuto in cucina a Bologna per questo fine settimana: contratto regolare, cena compresa. Si canta, ma è facoltativo.',
    place: 'Bologna, Emilia-Romagna',
    likes: 7,
    talk: `
      davide: Ti mando Ciro. Taglia veloce e stona pochissimo.`,
  },
];
