/*
 * Holds the whole content of the help page as plain data: the topics to filter by, and the
 * questions with their answers, extra search words and links. The types tie the two lists
 * together, since the ids in helpTopics are the source of the categories a question may have. The
 * page draws its chips from the first list, and searchHelpQuestions filters the second by category
 * and by the words in its texts. Addresses built by the path helpers are worked out once, when the
 * module loads. Nothing here changes at run time, so both lists can be shared freely between
 * renders.
 */
import { calendarSettingsPath, settingsPath, spotifySettingsPath } from '#core/routing/paths.ts';

/**
 * The chips appear in this order. 'all' is no category of its own: the search treats it as no
 * filter, and the page starts with it and returns to it. "as const" is needed for the types below,
 * because without it each id would be a plain string and a mistyped category would compile. A new
 * topic gets its chip from an entry here alone, but shows the empty state until some question
 * carries its id.
 */
export const helpTopics = [
  { id: 'all', label: 'Tutti gli argomenti' },
  { id: 'profile', label: 'Profilo e account' },
  { id: 'work', label: 'Lavoro e opportunità' },
  { id: 'privacy', label: 'Privacy e dati' },
  { id: 'connections', label: 'Collegamenti e notifiche' },
  { id: 'support', label: 'Uso dell’app' },
] as const;

/**
 * The union of the ids above, so it grows and shrinks with the list. Removing a topic makes the
 * compiler point at the questions that still use it. At run time the search is more lenient and
 * takes an id it does not know, such as 'other', for 'all'.
 */
export type HelpTopic = (typeof helpTopics)[number]['id'];

/**
 * One entry of the help page. The question, the answer and the extra words are searched together,
 * so the words of a query may be spread over them: "non mi arrivano le notifiche" is cut to
 * "arrivano notifiche", of which the first stands in the extra words and the second in the
 * question. The id and the category are not searched as text.
 */
export interface HelpQuestion {
  /**
   * Must be unique, which the type cannot check: the page uses it as the React key of the list.
   * The tests name entries by it as well, so renaming one means changing them too.
   */
  id: string;
  /**
   * Exactly one topic for each question. 'all' is excluded because an entry filed under it would
   * show up without a filter but under none of the other chips.
   */
  category: Exclude<HelpTopic, 'all'>;
  /**
   * The title of the fold that hides the answer. Whole questions can be typed into the search,
   * which drops small words such as "come" and "il", so what counts for finding an entry is its
   * nouns and verbs.
   */
  question: string;
  /**
   * Plain text, drawn as a single paragraph, so markup would appear as written. It is searched
   * too, and a changed sentence can therefore change results: 'context' turns up for "cambiare
   * nome" only because its answer tells people to tap their name.
   */
  answer: string;
  /** What else people call it. Searched, not shown. */
  words?: string;
  /**
   * Drawn below the answer in this order. Where there is nowhere to lead, the list is empty but
   * must still be given, since the page maps over it without a check. Each address may occur once
   * in an entry, because it serves as the key.
   */
  links: readonly { label: string; to: string }[];
}

/**
 * The order here is the order on the page, as the search only filters and never sorts; the tests
 * fix it for the topic 'work'. The extra words carry forms that the visible text lacks: 'erasure'
 * asks "Come elimino il mio account?", and its words add "cancellarmi", "profilo" and "app", so
 * that "voglio cancellare il mio profilo" finds it as well. Entries whose own text is enough, such
 * as 'interest' and 'progress', leave them out. The answers quote labels of other screens, so they
 * have to be reworded when those labels change.
 */
export const helpQuestions: readonly HelpQuestion[] = [
  {
    id: 'profile',
    category: 'profile',
    question: 'Come completo il mio profilo?',
    answer:
      'Apri Impostazioni e scegli “Profilo, visibilità e Radar”. Con “Gestisci il profilo” arrivi agli strumenti per modificare dati, esperienze e competenze.',
    words: 'modificare aggiornare cambiare bio descrizione mestiere titolo di studio lingue',
    links: [{ label: 'Apri Profilo, visibilità e Radar', to: settingsPath('profile') }],
  },
  {
    id: 'context',
    category: 'profile',
    question: 'È normale che le azioni cambino tra lavoratore e azienda?',
    answer:
      'Sì, ogni profilo offre solo le azioni che gli spettano. Per cambiare profilo tocca il tuo nome, in alto nella Home. In un’azienda contano anche il ruolo e i permessi ricevuti: leggere una guida non ne concede.',
    words: 'passare da lavoratore ad azienda cambiare account',
    links: [],
  },
  {
    id: 'account',
    category: 'profile',
    question: 'Come esco dal mio account?',
    answer:
      'Apri il menu e, in “Impostazioni & Supporto”, scegli “Logout”. In alternativa apri “Account e sicurezza” nelle Impostazioni e usa “Disconnetti questo account”.',
    words: 'uscire disconnettermi logout sloggarmi',
    links: [{ label: 'Apri Account e sicurezza', to: settingsPath('account') }],
  },
  {
    id: 'password',
    category: 'profile',
    question: 'Come cambio la password?',
    answer:
      'Esci dall’account e, nella schermata di accesso, tocca “Password dimenticata?”. Ricevi un codice via email e scegli la password nuova.',
    words:
      'cambiare modificare reimpostare recuperare smarrita ho dimenticato reset codice accesso credenziali sicurezza',
    links: [],
  },
  {
    id: 'email',
    category: 'profile',
    question: 'Posso cambiare l’email del mio account?',
    answer:
      'No, l’email con cui accedi non si può cambiare dall’app. La trovi in Impostazioni, in “Account e sicurezza”. I recapiti mostrati sul profilo si modificano invece dal profilo.',
    words: 'cambiare modificare indirizzo mail posta telefono numero contatti',
    links: [{ label: 'Apri Account e sicurezza', to: settingsPath('account') }],
  },
  {
    id: 'erasure',
    category: 'profile',
    question: 'Come elimino il mio account?',
    answer:
      'In Impostazioni apri “I tuoi dati” e tocca “Verifica prima di eliminare”. Se nulla lo impedisce, scrivi ELIMINA e conferma. L’eliminazione è definitiva.',
    words:
      'eliminare eliminarmi cancellare cancellarmi cancello chiudere chiudo annullare disattivare rimuovere disiscrivermi profilo iscrizione app',
    links: [{ label: 'Apri Elimina account', to: settingsPath('data', 'erasure') }],
  },
  {
    id: 'identity',
    category: 'profile',
    question: 'Come cambio nome, alias o foto del profilo?',
    answer:
      'Nel tuo profilo lavoratore scegli “Modifica” per nome e alias. Per le immagini tocca la copertina: compaiono “Logo”, per la foto, e “Cover”.',
    words: 'cambiare modificare username nickname utente immagine avatar copertina cognome',
    links: [],
  },
  {
    id: 'company',
    category: 'profile',
    question: 'Come creo il profilo di un’azienda?',
    answer:
      'Il profilo di un’azienda nasce con la registrazione, quando scegli come usare l’app. In un’azienda già iscritta ti aggiunge chi la gestisce, dal suo team.',
    words:
      'creare aprire aggiungere pagina aziendale ditta impresa partita iva collaboratori membri',
    links: [],
  },
  {
    id: 'opportunities',
    category: 'work',
    question: 'Dove trovo le opportunità di lavoro?',
    answer:
      'Nel menu del profilo lavoratore scegli “Trova lavoro”: si apre Esplora. Cerca un ruolo o un luogo e usa i filtri per restringere i risultati.',
    words: 'cercare offerte annunci posto impiego assunzione',
    links: [{ label: 'Apri Esplora', to: '/Esplora' }],
  },
  {
    id: 'apply',
    category: 'work',
    question: 'Come mi candido a un annuncio?',
    answer:
      'Apri l’annuncio e premi “Invia candidatura”. La ritrovi con la risposta in “Le mie candidature”, nel menu del profilo lavoratore.',
    words: 'candidarmi candidarsi candidature inviate rispondere proporsi domanda di lavoro',
    links: [{ label: 'Apri le candidature', to: '/Candidature' }],
  },
  {
    id: 'publish',
    category: 'work',
    question: 'Come pubblico un annuncio di lavoro?',
    answer:
      'Tocca “+” (Crea contenuto) e scegli “Pubblica lavoro”. Gli annunci pubblicati si modificano e si chiudono da “Annunci”.',
    words: 'pubblicare offerta richiesta assumere cercare personale dipendenti inserire',
    links: [{ label: 'Pubblica un lavoro', to: '/NuovaRichiesta' }],
  },
  {
    id: 'cv',
    category: 'work',
    question: 'Come creo il mio curriculum?',
    answer:
      'Nel tuo profilo lavoratore tocca “CV”. Scegli modello e sezioni, poi salva o condividi il PDF.',
    words: 'cv creare scaricare stampare esportare europeo europass',
    links: [],
  },
  {
    id: 'payment',
    category: 'work',
    question: 'L’app paga il lavoro o firma il contratto?',
    answer:
      'No, un accordo registra i termini scelti dalle due parti. Pagamento e firma del contratto avvengono fuori dall’app.',
    words: 'firmare pagamento pagato pagare soldi stipendio compenso iban fattura accordi',
    links: [{ label: 'Apri gli accordi', to: '/Accordi' }],
  },
  {
    id: 'interest',
    category: 'work',
    question: 'Mostrare interesse equivale a candidarsi?',
    answer:
      'No, l’interesse per un suggerimento di Smart Matches non invia una candidatura. Per candidarti apri l’annuncio e completa la richiesta da lì.',
    links: [{ label: 'Apri Smart Matches', to: '/SmartMatches' }],
  },
  {
    id: 'progress',
    category: 'work',
    question: 'Come leggo progressi e traguardi?',
    answer:
      'Apri “Progressi” dal menu del profilo lavoratore. Trovi ciò che hai già completato e i traguardi ancora aperti.',
    links: [],
  },
  {
    id: 'visibility',
    category: 'privacy',
    question: 'Come scelgo chi vede il mio profilo?',
    answer:
      'In Impostazioni apri “Profilo, visibilità e Radar” e cerca “Chi può vedere cosa”. Community, web, foto e sezioni del profilo sono scelte distinte.',
    words: 'nascondere privato pubblico riservato cercabile Google',
    links: [{ label: 'Apri Chi può vedere cosa', to: settingsPath('profile', 'visibility') }],
  },
  {
    id: 'block',
    category: 'privacy',
    question: 'Come blocco o sblocco una persona?',
    answer:
      'Apri “Network” e tocca “Blocca profilo” accanto al nome: chi non conosci è in “Ricevute”, se ti ha mandato una richiesta. “Blocca autore” è anche nel menu di una Story e di un commento a un Reel. Chi hai bloccato è in “Bloccati”, dove trovi “Sblocca”.',
    words:
      'bloccare sbloccare bloccato utente azienda profilo molestie indesiderato contatto impedire',
    links: [{ label: 'Apri Network', to: '/Network' }],
  },
  {
    id: 'visitors',
    category: 'privacy',
    question: 'Posso sapere chi ha visitato il mio profilo?',
    answer:
      'No, vedi quante visite ricevi ma non di chi sono. Le trovi in “Analytics lavoratore”, nel menu del profilo lavoratore.',
    words: 'visto guardato visualizzazioni visitatori statistiche',
    links: [],
  },
  {
    id: 'rights',
    category: 'privacy',
    question: 'Dove sono le richieste sui miei dati?',
    answer:
      'In Impostazioni apri “I tuoi dati”. Lì invii le richieste privacy e ne segui lo stato. L’eliminazione dell’account è un’operazione distinta.',
    words: 'GDPR scaricare esportare copia dei dati personali',
    links: [{ label: 'Apri I tuoi dati', to: settingsPath('data', 'rights') }],
  },
  {
    id: 'spotify',
    category: 'connections',
    question: 'Collegare Spotify mostra a tutti che cosa ascolto?',
    answer:
      'No, il collegamento e il consenso a mostrare l’ascolto sono separati. Trovi entrambi in Impostazioni, nel gruppo “Collegamenti”.',
    links: [{ label: 'Apri Spotify nelle Impostazioni', to: spotifySettingsPath }],
  },
  {
    id: 'calendar',
    category: 'connections',
    question: 'Dove gestisco il collegamento con Google Calendar?',
    answer:
      'Apri l’Agenda e vai ai collegamenti Calendar. Da lì gestisci collegamento, importazione ed esportazione.',
    words: 'sincronizzare appuntamenti impegni',
    links: [{ label: 'Apri i collegamenti dell’Agenda', to: calendarSettingsPath }],
  },
  {
    id: 'connect',
    category: 'connections',
    question: 'Come mi collego a una persona?',
    answer:
      'Apri il suo profilo e tocca “Collegati”. Quando accetta, la trovi tra i collegamenti in “Network”.',
    words: 'collegarmi aggiungere amici amicizia contatti richiesta seguire rete',
    links: [{ label: 'Cerca persone e aziende', to: '/Cerca' }],
  },
  {
    id: 'message',
    category: 'connections',
    question: 'Come scrivo un messaggio a qualcuno?',
    answer:
      'Apri “Messaggi”, tocca la lente e cerca la persona tra i tuoi collegamenti. Per scrivere a chi non conosci, chiedi prima di collegarti.',
    words: 'chat scrivere contattare inviare conversazione messaggi privati',
    links: [{ label: 'Apri Messaggi', to: '/Messaggi' }],
  },
  {
    id: 'notifications',
    category: 'connections',
    question: 'Le preferenze dell’app attivano le notifiche del dispositivo?',
    answer:
      'No, in “Notifiche e dispositivo” scegli quali avvisi vuoi ricevere. Il permesso di mostrarli si concede nelle impostazioni del dispositivo.',
    words:
      'attivare disattivare silenziare spegnere arrivano arriva ricevo ricevere avvisi push email troppe',
    links: [{ label: 'Apri Notifiche e dispositivo', to: settingsPath('notifications') }],
  },
  {
    id: 'theme',
    category: 'support',
    question: 'Come passo dal tema chiaro a quello scuro?',
    answer:
      'Apri il menu e tocca “Modalità” in basso. “Automatico (dispositivo)” segue il tema del dispositivo. Gli stessi comandi sono in Impostazioni, nel gruppo “Preferenze app”.',
    words: 'modalità scura notte colori dark sfondo nero',
    links: [{ label: 'Apri Preferenze app', to: settingsPath('preferences') }],
  },
  {
    id: 'post',
    category: 'support',
    question: 'Come pubblico, modifico o elimino un post?',
    answer:
      'Tocca “+” (Crea contenuto) e scegli “Post”. Per cambiarlo o toglierlo apri il suo menu e scegli “Modifica” o “Elimina”.',
    words: 'pubblicare modificare eliminare cancellare rimuovere scrivere foto',
    links: [{ label: 'Crea un post', to: '/CreaPost' }],
  },
  {
    id: 'story',
    category: 'support',
    question: 'Come pubblico una Story o un Reel?',
    answer:
      'Tocca “+” (Crea contenuto) e scegli “Story” o “Flash Reel”. Una Story si elimina dal suo menu, mentre la guardi.',
    words: 'storia storie video pubblicare creare eliminare cancellare',
    links: [],
  },
  {
    id: 'problem',
    category: 'support',
    question: 'Che cosa faccio se una funzione non risponde?',
    answer:
      'Controlla la connessione e usa “Riprova”, se compare. Se non basta, chiudi e riapri l’app. In “Assistenza e informazioni” trovi la versione installata.',
    words: 'errore bug non funziona lenta bloccata assistenza contattare supporto',
    links: [{ label: 'Apri Assistenza e informazioni', to: settingsPath('support') }],
  },
  {
    id: 'report',
    category: 'support',
    question: 'Posso inviare una segnalazione da questa pagina?',
    answer:
      'No, da questa pagina non parte alcun messaggio. Per segnalare un contenuto apri il suo menu e scegli “Segnala”.',
    words: 'segnalare abuso offesa spam truffa falso contenuto',
    links: [],
  },
  {
    id: 'premium',
    category: 'support',
    question: 'Dove trovo aiuto sui piani Premium?',
    answer:
      'Apri “Premium” dal menu, in “Impostazioni & Supporto”. La pagina descrive i piani previsti e che cosa comprendono.',
    words: 'quanto abbonamento costo costa prezzo gratis pagare disdire',
    links: [],
  },
];
