/*
 * Supplies sixteen invented Italian news items as plain data, with no function that reads or
 * stores them. Each item is a fixed-order tuple rather than an object, so its meaning rests wholly
 * on position. The list runs by ascending day number, from 0 to 12, with days such as 7 and 11
 * skipped and others shared by two items. Twelve categories appear, four of them twice, and a
 * source such as 'La Bottega' is spelled the same wherever it returns. The category union is
 * imported as a type and erased at run time, so loading this data doesn't load the module that
 * declares it.
 */
import type { NewsCategory } from '#features/posts/adapter/replies.records.ts';

/**
 * The category is checked against the imported union, so a misspelt one fails to compile. The last
 * three places are all strings: swapping source and title would still compile and put the wrong
 * text in each, so keep the order when adding an item. The labels serve the reader and the editor
 * and leave nothing at run time. Days is a count and not a date, which keeps the list free of
 * fixed calendar days: the first two items carry 0, the last one 12. Readonly on the list below
 * forbids adding or replacing items through it, but not writing inside a tuple.
 */
type Article = [NewsCategory, days: number, source: string, title: string, summary: string];

/** Invented, like their sources, whose addresses lead nowhere. */
export const articles: readonly Article[] = [
  [
    'tecnologia',
    0,
    'Cantiere Digitale',
    'I robot di magazzino imparano a dare la precedenza',
    'In tre piattaforme del Nord i carrelli automatici si fermano quando passa una persona. Sembra ovvio, ma ci sono voluti due anni e molti mediatori.',
  ],
  [
    'formazione',
    0,
    'La Bottega',
    'Scuole di mestiere: iscrizioni in crescita per il terzo anno',
    'Falegnameria, panificazione e impianti i corsi più richiesti. In molte province i posti finiscono prima dell’estate.',
  ],
  [
    'welfare',
    1,
    'Persone e Lavoro',
    'Il buono spesa diventa buono nido in duecento piccole imprese',
    'Un accordo tra consorzi locali mette insieme aziende che da sole non potrebbero permettersi un asilo. I primi bambini entrano a settembre.',
  ],
  [
    'normativa',
    1,
    'Il Foglio delle Regole',
    'Tirocini, che cosa chiedere prima di firmare',
    'Durata, indennità, nome del tutor e obiettivi: la guida in otto domande preparata da un gruppo di consulenti del lavoro.',
  ],
  [
    'sicurezza',
    2,
    'Cantiere Aperto',
    'Caldo in cantiere: l’orario che comincia all’alba funziona',
    'Meno malori e gli stessi metri quadri posati: i risultati di una prova durata un’estate in quaranta cantieri.',
  ],
  [
    'hr',
    2,
    'Persone e Lavoro',
    'Domande del colloquio in anticipo: chi l’ha provato non torna indietro',
    'Candidati più tranquilli e selezioni più brevi. Il metodo si diffonde soprattutto nelle aziende sotto i cinquanta dipendenti.',
  ],
  [
    'logistica',
    3,
    'Ultimo Miglio',
    'Consegne nei centri storici, tornano le cargo bike',
    'Tre città misurano tempi e costi: sotto i trenta chili la bicicletta arriva prima del furgone, e trova anche parcheggio.',
  ],
  [
    'economia',
    3,
    'Il Conto',
    'Artigianato, gli ordini crescono dove si ripara',
    'Sartorie, calzolai e officine di elettrodomestici guidano la ripresa del settore. Il prezzo del nuovo spinge a tenere il vecchio.',
  ],
  [
    'startup',
    4,
    'Prima Pietra',
    'Cinque imprese nate da un’idea di chi ci lavorava',
    'Un cuscino per chi guida il muletto, un grembiule che non si allaccia dietro e altre soluzioni arrivate dal reparto, non dall’ufficio studi.',
  ],
  [
    'pa',
    5,
    'Sportello',
    'Un Comune riscrive i suoi moduli: da sei pagine a una',
    'Le parole difficili sono state tolte con l’aiuto di chi sta allo sportello. Gli errori di compilazione sono scesi della metà.',
  ],
  [
    'sindacati',
    6,
    'Il Tavolo',
    'Accordo sui turni scritti con un mese di anticipo',
    'Vale per l’assistenza domiciliare di sei province. Chi cambia un turno all’ultimo momento riceve un’indennità.',
  ],
  [
    'finanza',
    6,
    'Il Conto',
    'Piccoli prestiti per l’attrezzatura, la garanzia la mette il quartiere',
    'Un fondo di vicinato aiuta chi apre bottega a comprare il primo forno o la prima sega. Finora tutti hanno restituito.',
  ],
  [
    'sicurezza',
    8,
    'Cantiere Aperto',
    'Lavori in quota, il controllo dell’imbrago si fa in coppia',
    'Trenta secondi prima di salire: la procedura arriva dalle guide alpine e sta entrando nei corsi per ponteggiatori.',
  ],
  [
    'formazione',
    9,
    'La Bottega',
    'Apprendisti e maestri: le coppie che funzionano raccontate da loro',
    'Dodici storie in cui a imparare, alla fine, sono stati in due.',
  ],
  [
    'tecnologia',
    10,
    'Cantiere Digitale',
    'Siti pubblici provati a occhi chiusi',
    'Un gruppo di sviluppatrici invita gli amministratori a usare il proprio portale con il lettore di schermo. Quasi tutti, dopo, cambiano il menu.',
  ],
  [
    'normativa',
    12,
    'Il Foglio delle Regole',
    'Lavoro autonomo: la data del pagamento va scritta nel contratto',
    'Che cosa prevedono le norme sui ritardi e quali parole usare, con un modello da copiare.',
  ],
];
