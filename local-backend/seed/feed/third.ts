import type { DemoPost } from './demoPost.ts';

/** The last seven days. */
export const thirdWeek: readonly DemoPost[] = [
  {
    by: 'solediponente',
    at: [7, '07:55'],
    text: 'Quarto piano, lato mare. Nella foto: due persone che discutono di un centimetro. Avevano ragione tutte e due, per questo il muro è venuto dritto.',
    picture: 'ponteggio',
    place: 'Genova, Liguria',
    likes: 10,
    talk: `
      ahmed: Quello in arancione ero io. E il centimetro c’era.`,
  },
  {
    by: 'elena',
    at: [7, '13:00'],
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
    at: [7, '18:40'],
    text: '«Quello in scatola costa un terzo.»\nSì, signora. Questo però si smonta con una chiave sola, e dopo il trasloco si rimonta pure.',
    likes: 11,
  },
  {
    by: 'vignedisanluri',
    at: [6, '08:10'],
    text: 'Domenica si visita la cantina. Resta da decidere la parte seria.',
    poll: [
      'Come finisce la visita?',
      'Pane e olio nuovo',
      'Un bicchiere di rosso',
      'Pisolino sotto l’ulivo',
    ],
    votes: 14,
    place: 'Sanluri, Sardegna',
    likes: 8,
    talk: `
      chiara: Si può votare tre volte?
        vignedisanluri: Si può venire tre volte.`,
  },
  {
    by: 'davide',
    at: [6, '12:20'],
    text: 'Corso serale di lievitazione: sei posti, sei iscritti, quaranta in lista d’attesa. Ne facciamo un altro, stavolta con @saraconti e i suoi ripieni. Portate un grembiule e niente orologio.',
    place: 'Napoli, Campania',
    likes: 10,
    talk: `
      sara: Io porto anche la zia. Preparatevi.`,
  },
  {
    by: 'marco',
    at: [6, '17:30'],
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
    at: [5, '07:15'],
    text: 'Stanotte ha piovuto piano, per ore. Non so spiegare a chi lavora al chiuso che bella notizia sia.',
    likes: 12,
  },
  {
    by: 'irina',
    at: [5, '11:50'],
    text: 'Indagine scientifica. Il progetto è finito, il cliente ha detto sì, salvate il file.',
    poll: [
      'Come si chiama il file?',
      'finale',
      'finale_2',
      'finale_DEFINITIVO',
      'finale_definitivo_usa_questo',
    ],
    votes: 16,
    likes: 9,
    talk: `
      luca: finale_definitivo_usa_questo_luca. È nel mio sangue.
      giulia: Io lo scrivo a matita sul legno. Mai perso un file.`,
  },
  {
    by: 'chiara',
    at: [5, '19:20'],
    text: 'La proprietaria, davanti alla parete finita: «Ma non si vede che l’ha restaurata».\n\nGrazie. Non c’è complimento più bello.',
    likes: 13,
  },
  {
    by: 'casa-adige',
    at: [4, '08:35'],
    text: 'Ieri la signora Ines ha rifatto da sola le scale di casa: dodici gradini, dopo sette mesi. In cima c’erano sua figlia, la fisioterapista e un tiramisù.',
    likes: 16,
    reposts: ['elena'],
    talk: `
      tommaso: La salita più bella della settimana, e io di salite me ne intendo.
      nadia: Evviva la signora Ines!`,
  },
  {
    by: 'luca',
    at: [4, '13:15'],
    text: 'Consiglio non richiesto a chi lavora in proprio: nel contratto scrivete anche la data in cui vi pagano, non solo quella in cui consegnate. A me sono serviti nove anni.',
    likes: 14,
    reposts: ['irina'],
    talk: `
      irina: E il nome di chi fa il bonifico.
      ahmed: Io ci metto anche il caffè.`,
  },
  {
    by: 'sara',
    at: [4, '18:00'],
    text: 'Cerco un aiuto in cucina a Bologna per questo fine settimana: contratto regolare, cena compresa. Si canta, ma è facoltativo.',
    place: 'Bologna, Emilia-Romagna',
    likes: 7,
    talk: `
      davide: Ti mando Ciro. Taglia veloce e stona pochissimo.`,
  },
  {
    by: 'ahmed',
    at: [3, '07:40'],
    text: 'Il cliente aveva fatto tutto da solo guardando dei video. Mi ha chiamato «per l’ultimo filo». Ho trovato una casa dove per accendere la luce del bagno bisogna aprire il frigorifero.\n\nDevo ammettere che funziona.',
    likes: 16,
    reposts: ['solediponente'],
    talk: `
      irina: Abbiamo lavorato allo stesso progetto, si vede.
      elena: E chi va in bagno di notte ingrassa?
        ahmed: Ho messo un interruttore. Hanno chiesto di tenere anche il frigo.`,
  },
  {
    by: 'tommaso',
    at: [3, '12:00'],
    text: 'Due giorni di sicurezza in quota con la squadra di @solediponente su un tetto vero, con vento vero. Alla fine nessuno ha più chiamato la corda «quella cosa che dà fastidio».',
    likes: 9,
  },
  {
    by: 'fornovesuvio',
    at: [3, '17:10'],
    text: 'Cerchiamo una persona da formare come panettiera o panettiere. Si comincia alle quattro, si finisce alle undici, e alle undici e cinque la giornata è tutta vostra.',
    place: 'Napoli, Campania',
    likes: 9,
    reposts: ['davide'],
    talk: `
      marco: Se insegnate anche ad alzarsi alle quattro mi iscrivo.
        fornovesuvio: Quello è il secondo anno.`,
  },
  {
    by: 'giulia',
    at: [3, '21:15'],
    text: 'Scala di via Po: rovere, quattordici gradini. Richiamare per la misura del pianerottolo. Comprare il regalo a Omar.',
    audience: 'private',
  },
  {
    by: 'elena',
    at: [2, '10:40'],
    text: 'Nel mio armadietto ho trovato un biglietto: «La notte di venerdì la faccio io. Tu vai al saggio di tua figlia». Nessuna firma.\n\nSiamo in quattordici e non sapremo mai chi è stato.',
    likes: 16,
    talk: `
      chiara: Io sospetto di tutti e quattordici.
      casa-adige: Com’è andato il saggio?
        elena: Faceva l’albero. Un albero bravissimo.`,
  },
  {
    by: 'chiara',
    at: [2, '15:30'],
    text: 'Visita di una seconda elementare al ponteggio. Il lavoro più lungo è stato spiegare che no, il santo non si sta facendo una foto.',
    likes: 13,
    talk: `
      luca: Però la posa è quella.`,
  },
  {
    by: 'marco',
    at: [2, '18:10'],
    text: 'Per gli apprendisti di settembre prepariamo una cassetta di attrezzi ciascuno, con il nome inciso. Che cosa non deve mancare? Chi ha cominciato a bottega mi aiuti.',
    likes: 8,
    talk: `
      giulia: Una matita buona. Tutti pensano allo scalpello, e poi si litiga per la matita.
      ahmed: I cerotti.
      sara: Un cucchiaio. Fidati.`,
  },
  {
    by: 'solediponente',
    at: [1, '12:10'],
    text: 'La signora Franca ha telefonato preoccupata: la bolletta era così bassa che pensava a un errore.\n\nNessun errore, signora. È il sole.',
    likes: 13,
    talk: `
      nadia: Vorrei una segreteria telefonica che risponda così.`,
  },
  {
    by: 'irina',
    at: [1, '18:20'],
    text: 'Vi ricordate il sito provato a occhi chiusi? Il Comune mi ha scritto. Il menu ora ha sei voci invece di trentuno, e l’assessora ha voluto fare la prova anche lei.\n\nÈ uscita di casa con due calzini diversi, contentissima.',
    link: 'https://accessibile.example/sei-voci',
    likes: 15,
    reposts: ['marco', 'elena'],
    talk: `
      marco: Questa è la notizia della settimana.
      elena: Adesso il portale delle prenotazioni. Ti prego.
        irina: Lunedì ho appuntamento. Porto la benda.`,
  },
  {
    by: 'tommaso',
    at: [1, '20:05'],
    text: 'Domani alle cinque si parte per la cresta con sei principianti, un pediatra e una suora. Ho il presentimento che quella da tenere d’occhio sia la suora.',
    likes: 9,
  },
  {
    by: 'sara',
    at: [0, '07:10'],
    text: 'Oggi minestra. Non c’è altro da aggiungere.\n\n(Il rosmarino, alla fine.)',
    likes: 6,
    talk: `
      davide: Il rosmarino alla fine. Finalmente qualcuno che lo dice.`,
  },
  {
    by: 'ferrerolegno',
    at: [0, '08:05'],
    text: 'Buongiorno dalla bottega. Stamattina si incolla, quindi fino alle undici rispondiamo al telefono solo se sappiamo fare le due cose insieme. @marco.bellandi dice di sì, ma l’ultima volta è rimasto attaccato alla cornetta.',
    likes: 7,
    talk: `
      marco: Era colla buona. Ottima pubblicità.`,
  },
];
