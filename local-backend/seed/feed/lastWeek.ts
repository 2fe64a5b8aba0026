import type { DemoPost } from './demoPost.ts';

/** The last seven days. */
export const lastWeek: readonly DemoPost[] = [
  {
    by: 'ahmed',
    at: [7, '07:40'],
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
    at: [7, '07:50'],
    text: 'Lezione di oggi ai ragazzi del cantiere: l’imbrago del collega non si controlla perché non ti fidi di lui. Si controlla perché la sera lo vuoi a cena.',
    pictures: ['corda'],
    likes: 15,
    reposts: ['ahmed'],
    talk: `
      ahmed: Questa la scrivo sulla porta del furgone.
      elena: Da questa parte delle barelle, grazie.`,
  },
  {
    by: 'tommaso',
    at: [7, '12:00'],
    text: 'Due giorni di sicurezza in quota con la squadra di @solediponente su un tetto vero, con vento vero. Alla fine nessuno ha più chiamato la corda «quella cosa che dà fastidio».',
    likes: 9,
  },
  {
    by: 'luca',
    at: [6, '08:45'],
    text: 'Ho aspettato tre ore che l’ombra arrivasse al portone. Un signore si è fermato, ha aspettato con me per venti minuti e poi ha detto: «E quindi?».\n\nEcco. Quindi.',
    pictures: ['cattedrale'],
    place: 'Palermo, Sicilia',
    likes: 12,
    talk: `
      chiara: La luce sulle merlature vale le tre ore. Anche quattro.`,
  },
  {
    by: 'fornovesuvio',
    at: [6, '17:10'],
    text: 'Cerchiamo una persona da formare come panettiera o panettiere. Si comincia alle quattro, si finisce alle undici, e alle undici e cinque la giornata è tutta vostra.',
    place: 'Napoli, Campania',
    likes: 9,
    reposts: ['davide'],
    talk: `
      marco: Se insegnate anche ad alzarsi alle quattro mi iscrivo.
        fornovesuvio: Quello è il secondo anno.`,
  },
  {
    by: 'nadia',
    at: [6, '19:30'],
    text: 'Primo anno senza diserbo. I vicini pensano che io abbia abbandonato la vigna. Le coccinelle pensano che io sia un genio.',
    pictures: ['vigneto'],
    place: 'Sanluri, Sardegna',
    likes: 11,
    talk: `
      tommaso: Fidati delle coccinelle.`,
  },
  {
    by: 'irina',
    at: [5, '09:00'],
    text: 'Oggi ho tolto quattrocento righe e il sito va più veloce. Alla revisione ha partecipato anche il gatto, sedendosi sul tasto giusto.',
    pictures: ['codice'],
    likes: 10,
    talk: `
      marco: Il gatto cerca lavoro?
        irina: È un libero professionista. Nel senso che fa quello che vuole.`,
  },
  {
    by: 'giulia',
    at: [5, '21:15'],
    text: 'Scala di via Po: rovere, quattordici gradini. Richiamare per la misura del pianerottolo. Comprare il regalo a Omar.',
    audience: 'private',
  },
  {
    by: 'elena',
    at: [4, '10:40'],
    text: 'Nel mio armadietto ho trovato un biglietto: «La notte di venerdì la faccio io. Tu vai al saggio di tua figlia». Nessuna firma.\n\nSiamo in quattordici e non sapremo mai chi è stato.',
    likes: 16,
    talk: `
      chiara: Io sospetto di tutti e quattordici.
      casa-adige: Com’è andato il saggio?
        elena: Faceva l’albero. Un albero bravissimo.`,
  },
  {
    by: 'chiara',
    at: [4, '15:30'],
    text: 'Visita di una seconda elementare al ponteggio. Il lavoro più lungo è stato spiegare che no, il santo non si sta facendo una foto.',
    likes: 13,
    talk: `
      luca: Però la posa è quella.`,
  },
  {
    by: 'casa-adige',
    at: [4, '18:15'],
    text: 'Il signor Aldo, 91 anni, ieri ha battuto a briscola tre operatrici e un nipote. Cerchiamo sfidanti per il giovedì alle 16. I biscotti li mette chi perde.',
    pictures: ['carte'],
    place: 'Verona, Veneto',
    likes: 13,
    talk: `
      elena: Ci ho giocato io. Bara. Benissimo, ma bara.
        casa-adige: Il signor Aldo fa sapere che si chiama esperienza.`,
  },
  {
    by: 'vignedisanluri',
    at: [3, '09:10'],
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
    by: 'ahmed',
    at: [3, '12:30'],
    text: 'Il «prima» non lo pubblico, per rispetto di chi c’era prima di me. Però, in generale: se aprite il quadro elettrico e i cavi vi salutano, chiamate qualcuno.',
    pictures: ['quadro'],
    place: 'Genova, Liguria',
    likes: 9,
    talk: `
      irina: Vorrei che il mio codice avesse questo aspetto.
        ahmed: Io vorrei che i miei cavi avessero il tasto annulla.`,
  },
  {
    by: 'elena',
    at: [2, '07:05'],
    text: 'Le quattro del mattino in terapia intensiva hanno un rumore tutto loro. Poi il signore del letto 6 apre un occhio dopo nove giorni e chiede se per caso c’è un caffè.\n\nNo. Ma è la domanda più bella della settimana.',
    pictures: ['turno'],
    likes: 16,
    talk: `
      nadia: Ho letto due volte e mi sono commossa tutte e due.
      tommaso: Il caffè glielo porto io quando esce.`,
  },
  {
    by: 'irina',
    at: [2, '18:20'],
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
    by: 'sara',
    at: [1, '07:10'],
    text: 'Oggi minestra. Non c’è altro da aggiungere.\n\n(Il rosmarino, alla fine.)',
    likes: 6,
    talk: `
      davide: Il rosmarino alla fine. Finalmente qualcuno che lo dice.`,
  },
  {
    by: 'irina',
    at: [1, '11:50'],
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
    by: 'giulia',
    at: [1, '17:40'],
    text: 'Il ciliegio di questo tavolo era un albero, davanti alla casa dei nonni della cliente. È caduto due inverni fa. Oggi ho tolto l’ultimo velo con la pialla e sotto c’era ancora il segno della corda dell’altalena.\n\nQuello resta.',
    pictures: ['piallatura'],
    place: 'Torino, Piemonte',
    likes: 14,
    talk: `
      chiara: Non toccarlo nemmeno con la cera colorata. Ti prego.
        giulia: Solo olio, promesso.
      luca: Quando lo consegni posso venire a fotografarlo?`,
  },
  {
    by: 'tommaso',
    at: [1, '20:05'],
    text: 'Domani alle cinque si parte per la cresta con sei principianti, un pediatra e una suora. Ho il presentimento che quella da tenere d’occhio sia la suora.',
    likes: 9,
  },
  {
    by: 'ferrerolegno',
    at: [0, '08:05'],
    text: 'Buongiorno dalla bottega. Stamattina si incolla, quindi fino alle undici rispondiamo al telefono solo se sappiamo fare le due cose insieme. @marco.bellandi dice di sì, ma l’ultima volta è rimasto attaccato alla cornetta.',
    pictures: ['sedia', 'libreria'],
    likes: 7,
    talk: `
      marco: Era colla buona. Ottima pubblicità.`,
  },
  {
    by: 'davide',
    at: [0, '08:12'],
    text: 'Stamattina un allievo mi ha chiesto qual è il segreto dell’impasto. Gli ho risposto: aspettare. Mi ha guardato come se gli avessi proposto di pagare l’affitto in ciliegie.\n\nVentiquattro ore dopo ha assaggiato e non ha più detto niente.',
    pictures: ['pizza'],
    place: 'Napoli, Campania',
    likes: 11,
    reposts: ['sara'],
    talk: `
      sara: Il silenzio dopo il primo morso è l’unica recensione che conta.
      marco: Domanda da profano: e la farina?
        davide: Quella del mulino sotto casa. Ma anche la migliore, se hai fretta, diventa cemento.
        marco: Il mio pane, praticamente.`,
  },
];
