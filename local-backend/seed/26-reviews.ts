/*
 * Writes the demo reviews and brings each to its state of moderation. Each entry sets the clock to
 * its day, then one command adds the review and, unless it is pending, decides on it at once.
 * Author and recipient are resolved by `through`, so people and companies can stand on either
 * side.
 */
import { addReview, changeReview } from '../domain/reviews.ts';
import { defineSeed } from './world.ts';

/** Published unless it says otherwise: `reserved` is approved, but its author keeps it private. */
type Review = [
  days: number,
  author: string,
  recipient: string,
  rating: number,
  text: string,
  state?: 'reserved' | 'pending' | 'rejected',
];

/**
 * Each entry pairs a company with a person, in one direction or the other, and no author reviews
 * the same recipient twice. People are named in a longer form here, such as `giulia.ferrero`,
 * where other seeds hand `through` the short `giulia`. The list is not sorted by days.
 */
const reviews: Review[] = [
  [
    58,
    'casa-adige',
    'giulia.ferrero',
    5,
    'Ha rifatto il banco della colazione in rovere. Tempi rispettati al giorno e una finitura che gli ospiti notano.',
  ],
  [
    41,
    'fornovesuvio',
    'giulia.ferrero',
    5,
    'Scaffali su misura per il pane, montati di domenica per non farci chiudere. Precisa e disponibile.',
  ],
  [
    17,
    'vignedisanluri',
    'giulia.ferrero',
    4,
    'Ottimo lavoro sul tavolo della sala degustazione. Consegna slittata di una settimana, ma ci ha avvisati subito.',
  ],
  [
    49,
    'ferrerolegno',
    'marco.bellandi',
    5,
    'Puntuale, ordinato e chiaro nel preventivo. Lo richiameremo.',
  ],
  [
    23,
    'casa-adige',
    'marco.bellandi',
    4,
    'Ha capito subito che cosa ci serviva e ha lavorato in piena autonomia.',
  ],
  [
    36,
    'fornovesuvio',
    'saraconti',
    5,
    'Ascolta, propone e consegna quando ha detto. Una collaborazione davvero serena.',
  ],
  [
    30,
    'ferrerolegno',
    'ahmed.elettrico',
    5,
    'Nuovo quadro elettrico del laboratorio in due giorni, con tutte le certificazioni in ordine.',
  ],
  [
    27,
    'casa-adige',
    'irina.popescu',
    5,
    'Affidabile anche nei giorni di pieno. Con gli ospiti ha un garbo raro.',
  ],
  [
    12,
    'solediponente',
    'luca.gattuso',
    4,
    'Impara in fretta e lavora in sicurezza. Buon compagno di squadra.',
  ],
  [
    47,
    'marco.bellandi',
    'ferrerolegno',
    5,
    'Richieste chiare e pagamento puntuale. In laboratorio si lavora bene.',
  ],
  [
    29,
    'ahmed.elettrico',
    'ferrerolegno',
    4,
    'Cantiere ordinato e referente sempre presente. Solo il parcheggio è scomodo.',
  ],
  [34, 'saraconti', 'fornovesuvio', 5, 'Persone generose, che rispettano il lavoro degli altri.'],
  [
    39,
    'giulia.ferrero',
    'fornovesuvio',
    5,
    'Accordo rispettato in ogni punto, e la focaccia a metà mattina.',
  ],
  [
    55,
    'giulia.ferrero',
    'casa-adige',
    4,
    'Committente attenta. Qualche modifica in corso d’opera, sempre riconosciuta.',
    'reserved',
  ],
  [25, 'irina.popescu', 'casa-adige', 5, 'Turni comunicati in anticipo e colleghi che si aiutano.'],
  [
    10,
    'luca.gattuso',
    'solediponente',
    5,
    'Mi hanno affiancato dal primo giorno. Attrezzatura nuova e orari rispettati.',
  ],
  [
    15,
    'tommaso.sartori',
    'vignedisanluri',
    4,
    'Giornate lunghe ma ben organizzate, con paga regolare.',
  ],
  [
    3,
    'marco.bellandi',
    'casa-adige',
    4,
    'Lavoro interessante. Il saldo è arrivato con qualche giorno di ritardo.',
    'pending',
  ],
  [
    2,
    'vignedisanluri',
    'tommaso.sartori',
    5,
    'Competente e instancabile. Lo aspettiamo per la prossima stagione.',
    'pending',
  ],
  [8, 'luca.gattuso', 'fornovesuvio', 2, 'La pizza di sabato sera era fredda.', 'rejected'],
];

export default defineSeed(({ backend, daysAgo, through }) => {
  for (const [days, author, recipient, rating, review_text, state] of reviews) {
    // The days jump back and forth, from 58 to 41 to 17 and up to 49, so the order in which
    // reviews are stored is not their order in time. Whoever wants the newest first has to sort by
    // date.
    daysAgo(days, '18:30');
    backend.command((tools) => {
      const sides = { author: through(author), recipient: through(recipient) };
      const id = addReview(tools, { ...sides, rating, review_text });
      // A pending review stays as `addReview` left it. The return ends only this command, and the
      // loop goes on with the next entry.
      if (state === 'pending') return;
      // Without a state a review becomes approved and selected for publication. With `reserved` it
      // is approved too, but `!state` is false and it is not selected; with `rejected` neither
      // holds. The moderation carries the time of the command that adds the review, so an entry of
      // 58 days ago was also decided 58 days ago.
      changeReview(tools, id, {
        status: state === 'rejected' ? 'rejected' : 'approved',
        reason: state === 'rejected' ? 'unrelated' : 'professional_experience',
        moderated_at: tools.now,
        publication_selected: !state,
      });
    });
  }
});
