import type { DemoPost } from './demoPost.ts';

/** The first of three weeks. */
export const threeWeeksAgo: readonly DemoPost[] = [
  {
    by: 'solediponente',
    at: [21, '07:55'],
    text: 'Quarto piano, lato mare. Nella foto: due persone che discutono di un centimetro. Avevano ragione tutte e due, per questo il muro è venuto dritto.',
    pictures: ['ponteggio'],
    place: 'Genova, Liguria',
    likes: 10,
    talk: `
      ahmed: Quello in arancione ero io. E il centimetro c’era.`,
  },
  {
    by: 'marco',
    at: [21, '14:20'],
    text: 'Una cosa piccola che abbiamo cambiato nei colloqui: mandiamo le domande il giorno prima.\n\nLe persone arrivano tranquille e raccontano quello che sanno fare, invece di quello che si ricordano sotto pressione. E noi ascoltiamo meglio. Lo consiglio a chiunque assuma.',
    likes: 12,
    reposts: ['irina', 'elena'],
    talk: `
      luca: Mi avreste risparmiato una camicia.
      sara: In cucina facciamo prima: si prepara il pranzo insieme e si capisce tutto.
        marco: Questa la provo, ma cucini tu.`,
  },
  {
    by: 'admin',
    at: [21, '18:30'],
    text: 'Se qualcuno vi chiede denaro per «sbloccare» un’offerta di lavoro, non è un’offerta di lavoro. Segnalatelo dal menu del post: leggiamo tutto, anche di domenica.',
    likes: 12,
  },
  {
    by: 'ahmed',
    at: [20, '07:30'],
    text: 'Domanda seria per chi lavora in cantiere. Rispondete con sincerità, resta tra noi.',
    poll: [
      'Chi sceglie la radio?',
      'Il capocantiere',
      'Chi arriva per primo',
      'Nessuno, per il bene di tutti',
    ],
    votes: 13,
    likes: 6,
    talk: `
      tommaso: In parete si sente solo il vento. Ogni tanto qualcuno canta, purtroppo.
      giulia: Da noi comanda la sega a nastro.`,
  },
  {
    by: 'ferrerolegno',
    at: [20, '10:00'],
    text: 'Doveva essere una libreria. Poi una libreria intorno a una finestra. Poi la figlia dei clienti, sette anni, ha chiesto dove ci si siede per leggere.\n\nAveva ragione lei.',
    pictures: ['libreria'],
    place: 'Torino, Piemonte',
    likes: 16,
    reposts: ['chiara'],
    talk: `
      irina: La persona più competente della riunione.
      nadia: Quanto costa? Non per me. Per me.`,
  },
  {
    by: 'irina',
    at: [20, '17:00'],
    text: 'Oggi ho usato il sito di un Comune a occhi chiusi, con il lettore di schermo. Dopo undici minuti ero ancora nel menu.\n\nSe fate siti per il pubblico, provateci una volta. Non serve un corso: basta chiudere gli occhi. Qui ho scritto da dove cominciare.',
    link: 'https://accessibile.example/a-occhi-chiusi',
    likes: 12,
    reposts: ['marco'],
    talk: `
      elena: Lo mando subito a chi ha fatto il portale delle prenotazioni.
      marco: Provato con il nostro. Ti scrivo in privato, con vergogna.`,
  },
  {
    by: 'chiara',
    at: [19, '08:30'],
    text: 'Il verde che mi serve non si vende più da quarant’anni. Quindi stamattina macino sassi.\n\nQuando mi chiedono che lavoro faccio rispondo così, e poi guardo le facce.',
    pictures: ['colori'],
    place: 'Firenze, Toscana',
    likes: 14,
  },
  {
    by: 'elena',
    at: [19, '20:10'],
    text: 'Tre notti di fila e poi il lago. Lo scrivo qui, così non accetto altri cambi di turno.',
    audience: 'followers',
    talk: `
      tommaso: Se serve, nego di averti vista.`,
  },
  {
    by: 'davide',
    at: [18, '12:15'],
    text: 'Il forno grande si è spento alle 11.50 di sabato. Per chi non è del mestiere: è come perdere l’aereo, solo che l’aereo sei tu.\n\nGrazie a @ahmed.elettrico che l’ha riacceso al telefono con la frase «adesso, con calma, guarda la spina».',
    pictures: ['forno'],
    likes: 12,
    talk: `
      ahmed: Era la spina.
        davide: Era la spina.`,
  },
  {
    by: 'irina',
    at: [18, '14:00'],
    text: 'Messaggio di errore trovato oggi in un programma del 2011: «Questo non dovrebbe succedere». Mi sono sentita capita.',
    likes: 11,
    talk: `
      luca: Titolo perfetto per la mia prossima mostra.`,
  },
  {
    by: 'casa-adige',
    at: [18, '18:05'],
    text: 'Cerchiamo due operatrici o operatori per l’assistenza a domicilio, zona Verona est. I turni sono scritti un mese prima. E quando diciamo un mese prima, intendiamo un mese prima.',
    place: 'Verona, Veneto',
    likes: 8,
    reposts: ['elena'],
  },
  {
    by: 'tommaso',
    at: [17, '07:20'],
    text: 'Nuvole basse, oggi niente parete. I ragazzi ci sono rimasti male. Ho spiegato che saper tornare indietro è una competenza, e che la merenda era comunque nello zaino.',
    likes: 12,
  },
  {
    by: 'marco',
    at: [17, '07:45'],
    text: 'Ho passato la giornata in magazzino con Denis, che sposta bancali da vent’anni. Sa dire quanto pesa una cassa dal rumore che fa quando la appoggi.\n\nNel suo curriculum c’era scritto «uso del muletto». Lo stiamo riscrivendo insieme.',
    pictures: ['magazzino'],
    likes: 15,
    reposts: ['tommaso'],
    talk: `
      giulia: E si ricorda il compleanno di tutti gli autisti.
      irina: Questo è un motore di ricerca, non un magazziniere.`,
  },
  {
    by: 'luca',
    at: [17, '15:20'],
    text: 'Il porto alle sei e mezza. I pescatori rientrano, io esco: ci diciamo buongiorno e buonanotte nello stesso momento.',
    pictures: ['porto'],
    place: 'Palermo, Sicilia',
    likes: 13,
  },
  {
    by: 'nadia',
    at: [16, '09:30'],
    text: 'Sabato porte aperte all’uliveto: scarpe vecchie, cappello, il pranzo lo mettiamo noi. L’ultima volta siamo partiti in sei e tornati in undici, ancora non abbiamo capito come.',
    pictures: ['olive'],
    place: 'Sanluri, Sardegna',
    likes: 9,
    talk: `
      sara: Il pranzo lo metti tu o lo metto io?
        nadia: Speravo che lo chiedessi.`,
  },
  {
    by: 'solediponente',
    at: [16, '11:40'],
    text: 'Il furgone vecchio va in pensione dopo 340.000 chilometri e due sagre. Aiutateci con quello nuovo.',
    poll: ['Di che colore lo prendiamo?', 'Giallo sole', 'Blu mare', 'Bianco, che poi si sporca'],
    votes: 15,
    likes: 7,
    talk: `
      luca: Giallo. In foto rende e in salita fa coraggio.`,
  },
  {
    by: 'giulia',
    at: [15, '13:40'],
    text: 'Omar ha finito il primo anno di apprendistato. Il primo sgabello zoppicava, il secondo no, e questa sedia l’ha comprata sua madre prima ancora che fosse asciutta.\n\nIl disegno alla parete è suo. La sedia pure.',
    pictures: ['sedia'],
    likes: 16,
    reposts: ['ferrerolegno'],
    talk: `
      marco: Da domani è lui che spiega a me come si tiene lo scalpello.
      ahmed: Bravo Omar! E brava chi gliel’ha lasciato sbagliare.
        giulia: Tre volte. Il quarto taglio l’ha fatto a occhi chiusi, quasi.`,
  },
  {
    by: 'ahmed',
    at: [15, '16:30'],
    text: 'Primo giorno di tirocinio di Kevin. Gli ho detto che l’unica domanda stupida è quella che non fai prima di toccare il cavo. Ne ha fatte quarantuno.\n\nBravissimo.',
    likes: 15,
    talk: `
      tommaso: La quarantadue qual era?
        ahmed: «Quando si mangia?». Anche quella giusta.`,
  },
  {
    by: 'sara',
    at: [15, '19:00'],
    text: 'Banchetto da centoventi coperti, centodiciannove sedie. Ho cenato in piedi, come vuole la tradizione della mia famiglia.',
    likes: 10,
    talk: `
      giulia: La centoventesima te la faccio io. Altezza cuoca.`,
  },
];
