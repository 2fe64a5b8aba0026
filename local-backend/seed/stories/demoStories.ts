/** `by` is a login or a company's alias; `scene` one of the pictures in `../pictures/`. */
export interface DemoStory {
  /**
   * Not unique: sara has two entries in `todaysStories`, and giulia three in `highlights`.
   */
  by: string;
  /**
   * A scene may serve several entries: 'libreria' appears for giulia and for a company, and
   * 'tortellini' in a story, a reel and a project. Renaming a picture means changing them all.
   */
  scene: string;
  /** Written over the picture. */
  text: string;
  sticker?: string;
  /** The scene's clip in place of its picture. */
  isClip?: true;
  /**
   * Logins parted by single spaces: 'sara chiara ahmed' stands for three viewers. Left out when
   * nobody is named.
   */
  seenBy?: string;
  /**
   * Same form as `seenBy`. In the lists below, whoever likes a story is also among its viewers;
   * the type doesn't enforce this, so add a new name to both.
   */
  likedBy?: string;
}

/**
 * Unlike a story, a reel needs a title, a category and an age, and it keeps no list of viewers.
 */
export interface DemoReel {
  by: string;
  scene: string;
  title: string;
  /**
   * Plain text, so a misspelt category still compiles.
   */
  category: string;
  /**
   * Relative, so the reels keep their spacing whatever day they are sown.
   */
  daysAgo: number;
  /** With the rate that the author's profile names for Flash jobs. */
  showsRate?: true;
  /**
   * Required here, unlike in a story: a reel without likes would need an empty string.
   */
  likedBy: string;
  /**
   * In the order of the conversation, since an answer relies on the question before it: luca
   * replies second, to irina.
   */
  comments?: readonly (readonly [by: string, text: string])[];
}

/** The oldest first. */
export const todaysStories: readonly DemoStory[] = [
  { by: 'davide', scene: 'pane', text: 'Ore 4:30, prima infornata', sticker: '🥖', seenBy: 'sara' },
  {
    by: 'elena',
    scene: 'turno',
    text: 'Fine del turno di notte',
    seenBy: 'nadia',
    likedBy: 'nadia',
  },
  { by: 'tommaso', scene: 'rifugio', text: 'Oggi l’ufficio è a 2.600 metri', sticker: '🏔️' },
  {
    by: 'giulia',
    scene: 'piallatura',
    text: 'Noce nazionale, ultima passata',
    seenBy: 'sara chiara ahmed',
    likedBy: 'sara chiara',
  },
  { by: 'nadia', scene: 'olive', text: 'Si va al frantoio', sticker: '🫒' },
  { by: 'ferrerolegno', scene: 'furgone', text: 'Si parte: consegna ad Alba', seenBy: 'sara' },
  { by: 'irina', scene: 'codice', text: 'Tutto il sito, solo con la tastiera' },
  { by: 'ahmed', scene: 'tetti', text: 'Sei kilowatt accesi prima di pranzo', sticker: '☀️' },
  { by: 'chiara', scene: 'affresco', text: 'Sotto la calce c’era questo azzurro', seenBy: 'luca' },
  {
    by: 'sara',
    scene: 'mercato',
    text: 'Il menù lo decide il mercato',
    sticker: '🥬',
    seenBy: 'elena',
  },
  { by: 'sara', scene: 'tortellini', text: 'Ne mancano solo quattrocento', isClip: true },
];

/**
 * Stories kept under a heading. Entries with the same author and title belong together, so
 * giulia's three make two groups, 'Su misura' with two pictures and 'Bottega' with one. A title
 * must be repeated exactly, or its entry would stand apart.
 */
export const highlights: readonly (DemoStory & { title: string })[] = [
  {
    by: 'giulia',
    title: 'Su misura',
    scene: 'libreria',
    text: 'Una parete, 640 libri',
    seenBy: 'marco sara',
  },
  { by: 'giulia', title: 'Su misura', scene: 'sedia', text: 'Solo incastri, nessuna vite' },
  { by: 'giulia', title: 'Bottega', scene: 'magazzino', text: 'Qui il legno riposa due anni' },
  { by: 'sara', title: 'Di stagione', scene: 'mercato', text: 'La spesa delle sei' },
  { by: 'chiara', title: 'Cantieri', scene: 'ponteggio', text: 'A dodici metri dal pavimento' },
  { by: 'chiara', title: 'Pigmenti', scene: 'colori', text: 'Terre e ossidi, macinati a mano' },
  { by: 'ahmed', title: 'Impianti', scene: 'quadro', text: 'Un quadro che si legge da solo' },
  { by: 'ferrerolegno', title: 'Consegne', scene: 'libreria', text: 'Montata in una mattina' },
];

/**
 * Runs from the oldest to the newest, 16 days down to 2, so a new reel goes where its `daysAgo`
 * fits. `showsRate` suits only an author whose profile names a rate: for sara that is 18. It is a
 * choice for each reel, as davide's profile has a rate of 25 and his reel leaves the flag out.
 */
export const reels: readonly DemoReel[] = [
  {
    by: 'vignedisanluri',
    scene: 'vigneto',
    title: 'Un giro tra i filari prima della potatura',
    category: 'Agricoltura',
    daysAgo: 16,
    likedBy: 'chiara sara tommaso',
  },
  {
    by: 'luca',
    scene: 'porto',
    title: 'Il porto nell’ora blu',
    category: 'Fotografia',
    daysAgo: 13,
    showsRate: true,
    likedBy: 'irina chiara ahmed elena',
    comments: [
      ['irina', 'Che luce. Con quale obiettivo?'],
      ['luca', 'Un 35 mm e molta pazienza.'],
    ],
  },
  {
    by: 'tommaso',
    scene: 'corda',
    title: 'Tre controlli prima di ogni calata',
    category: 'Sicurezza',
    daysAgo: 11,
    likedBy: 'ahmed marco elena',
    comments: [['ahmed', 'Lo faccio vedere alla squadra prima di salire sui tetti.']],
  },
  {
    by: 'ahmed',
    scene: 'tetti',
    title: 'Dal tetto vuoto all’impianto acceso',
    category: 'Impianti',
    daysAgo: 8,
    showsRate: true,
    likedBy: 'luca davide tommaso',
  },
  {
    by: 'chiara',
    scene: 'affresco',
    title: 'Un affresco del Seicento torna alla luce',
    category: 'Restauro',
    daysAgo: 6,
    likedBy: 'luca elena nadia sara irina',
    comments: [
      ['luca', 'Posso venire a fotografarlo prima che smontiate il ponteggio?'],
      ['chiara', 'Volentieri, ci siamo fino a fine mese.'],
    ],
  },
  {
    by: 'sara',
    scene: 'tortellini',
    title: 'Tortellini chiusi a mano, uno per uno',
    category: 'Ristorazione',
    daysAgo: 4,
    showsRate: true,
    likedBy: 'davide nadia elena chiara',
    comments: [
      ['davide', 'Sfoglia perfetta. Quante uova al chilo?'],
      ['sara', 'Dieci, e mezz’ora di riposo.'],
      ['elena', 'Mi è venuta fame a metà turno.'],
    ],
  },
  {
    by: 'giulia',
    scene: 'piallatura',
    title: 'Dalla tavola grezza al piano finito',
    category: 'Falegnameria',
    daysAgo: 3,
    showsRate: true,
    likedBy: 'sara chiara ahmed irina tommaso luca',
    comments: [
      ['chiara', 'Si sente il profumo del noce fin qui.'],
      ['ahmed', 'Precisione da orologiaio, complimenti.'],
    ],
  },
  {
    by: 'davide',
    scene: 'pizza',
    title: 'Novanta secondi di forno, due giorni di attesa',
    category: 'Ristorazione',
    daysAgo: 2,
    likedBy: 'sara ahmed nadia',
    comments: [['sara', 'Quel cornicione parla da solo.']],
  },
];
