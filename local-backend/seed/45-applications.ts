/*
 * Plays the demo applications from first message to payment. `play` sends the application or
 * offer, has the other side decide, runs the chat and hands over to `agree`, which creates the
 * agreement and takes its steps. Each command names the revision it expects, so the order of the
 * calls matters. The seed reopens each job for its application and afterwards restores the status
 * of those that had ended.
 */
import type { AgreementAction } from '#features/jobs/agreements/agreement.records.ts';
import { paymentMethodsFor } from '#features/jobs/agreements/labels.records.ts';
import type { JobRequest } from '#features/jobs/announcement/job.records.ts';
import { newId } from '../core/tools.ts';
import { changeJob, type JobRow, publicJobRecord } from '../domain/jobs/announcements.ts';
import { type Actor, defineSeed, type World } from './world.ts';

/**
 * Without `answer` the application stays undecided, and `chat` and `agreement` are not played.
 */
interface DemoApplication {
  /**
   * The title of the job, which has to match the stored one exactly.
   */
  job: string;
  /** A login, or the alias of a company. */
  who: string;
  daysAgo: number;
  message: string;
  /**
   * Turns the direction round: the employer writes to the worker, and the worker decides.
   */
  isOffer?: true;
  answer?: 'accettata' | 'rifiutata';
  /** The job's author writes first, then they take turns. */
  chat?: readonly string[];
  /** The steps after its creation, one a day from `daysAgo` on; after the first, from `endedDaysAgo` on. */
  agreement?: {
    daysAgo: number;
    /**
     * Where it is absent, the second step comes two days after the creation, right after the
     * first.
     */
    endedDaysAgo?: number;
    steps: readonly AgreementAction[];
    hours?: number;
  };
}

const joiner = 'Falegname per arredi su misura';
// Marco tells Giulia in their chat how many have applied for it.
const internship = 'Tirocinio in progettazione di arredi';
const stocktaking = 'Inventario del magazzino legnami';
const stand = 'Aiuto montatore per lo stand in fiera';
/**
 * The full course of an agreement, in the order in which the steps have to be taken. Shorter
 * slices leave it halfway: two steps wait for the employer to confirm completion, three for the
 * payment to be reported, four for the worker to confirm it.
 */
const paid = [
  'confirm_terms',
  'request_completion',
  'confirm_completion',
  'report_payment',
  'confirm_payment',
] as const;

/**
 * Several workers on the same job, accepted alike, so that their agreements differ only in how far
 * they have come.
 */
const counted = (
  who: string,
  daysAgo: number,
  steps: readonly AgreementAction[],
): DemoApplication => ({
  ...{ job: stocktaking, who, daysAgo: 34, answer: 'accettata' },
  message: 'Quel giorno non ho impegni e ho già fatto inventari.',
  agreement: { daysAgo, steps },
});

/**
 * The position of an entry also sets its minute, from 10 in steps of two, so up to 25 entries stay
 * within the hour.
 */
const demoApplications: readonly DemoApplication[] = [
  {
    ...{ job: joiner, who: 'tommaso', daysAgo: 1 },
    message: 'Ho costruito gli arredi di due rifugi. Verrei volentieri per una prova al banco.',
  },
  {
    ...{ job: joiner, who: 'ahmed', daysAgo: 1, answer: 'rifiutata' },
    message: 'Vengo dagli impianti, ma il legno è la mia passione da sempre.',
  },
  {
    ...{ job: internship, who: 'nadia', daysAgo: 5 },
    message: 'Ho disegnato la sala degustazione della cantina e vorrei imparare il mestiere.',
  },
  {
    ...{ job: 'Fotografo per il nuovo catalogo', who: 'luca', daysAgo: 4, answer: 'accettata' },
    message: 'Conosco già il laboratorio e la sua luce: ripartirei dalle foto del mese scorso.',
    chat: [
      'Ciao Luca, le foto del laboratorio ci sono piaciute molto. Il catalogo è tuo.',
      'Che bella notizia! Quanti pezzi sono?',
      'Una quarantina, più il prototipo della sedia. Ti mando la scheda d’incarico.',
    ],
    agreement: { daysAgo: 2, steps: [] },
  },
  {
    ...{ job: stand, who: 'davide', daysAgo: 1, answer: 'accettata' },
    message: 'Monto ogni anno il banco del forno alle fiere. Ho il furgone.',
  },
  {
    ...{ job: 'Addetto allo showroom', who: 'elena', daysAgo: 46 },
    message: 'Mi piace stare con le persone e ho esperienza di accoglienza.',
  },
  {
    ...{ job: 'Elettricista capo squadra', who: 'tommaso', daysAgo: 36 },
    message: 'Ho guidato squadre di quattro persone in cantieri di montagna.',
  },
  {
    ...{ job: 'Sviluppatore web per negozio e prenotazioni', who: 'irina', daysAgo: 6 },
    message: 'Ho appena finito il sito di una falegnameria, con catalogo e preventivi.',
    answer: 'accettata',
    agreement: { daysAgo: 4, steps: ['confirm_terms'] },
  },
  {
    ...{ job: 'Camerieri per un ricevimento serale', who: 'sara', daysAgo: 2, answer: 'accettata' },
    message: 'Quella sera sono a Napoli. In sala me la cavo, e se serve friggo anche.',
    chat: [
      'Sara, con te in sala sto tranquillo. Ci vediamo in terrazza alle sei?',
      'Ci sarò alle cinque e mezza, così provo i vassoi. La camicia bianca ce l’ho.',
      'Perfetta. Ti mando la scheda con orario e compenso.',
    ],
    agreement: { daysAgo: 1, steps: ['confirm_terms'], hours: 6 },
  },
  {
    ...{ job: 'Colloqui per scegliere due apprendisti', who: 'marco', daysAgo: 4 },
    message: 'Scelgo apprendisti da undici anni. Le domande le porto io, il caffè lo mettete voi?',
    answer: 'accettata',
    chat: [
      'Marco, il caffè lo mettiamo noi. Quanti candidati vedi in un giorno?',
      'Cinque, con calma. Preparo le stesse domande per tutti, così si possono confrontare.',
      'Bene, allora due giornate bastano. Ti mando la scheda.',
    ],
    agreement: { daysAgo: 2, steps: ['confirm_terms'] },
  },
  {
    ...{ job: 'Accoglienza per le giornate in cantina', who: 'sara', daysAgo: 1, isOffer: true },
    message: 'Sara, ci piacerebbe averti con noi per raccontare gli abbinamenti agli ospiti.',
  },
  {
    ...{ job: 'Locandina per una mostra fotografica', who: 'ferrerolegno', daysAgo: 3 },
    message: 'Possiamo occuparci della locandina, incisa su legno, e delle cornici.',
  },
  {
    ...{ job: 'Restauratore per gli stucchi di una cappella', who: 'giulia', daysAgo: 23 },
    message: 'Oltre agli stucchi posso occuparmi degli stalli del coro e delle cornici.',
    answer: 'accettata',
    agreement: { daysAgo: 20, endedDaysAgo: 7, steps: paid.slice(0, 4) },
  },
  counted('ahmed', 30, paid),
  counted('tommaso', 30, paid.slice(0, 3)),
  counted('nadia', 30, paid.slice(0, 2)),
  counted('elena', 30, ['confirm_terms', 'request_completion', 'dispute']),
  {
    ...{ job: internship, who: 'irina', daysAgo: 7 },
    message: 'Modello in 3D da anni e vorrei vedere un mio disegno diventare un mobile.',
  },
];

/**
 * Creates the agreement as the employer and then takes the steps, switching sides as each step
 * requires.
 */
async function agree(
  world: World,
  [employer, worker]: readonly [Actor, Actor],
  job: JobRequest,
  application_id: string,
  {
    daysAgo,
    endedDaysAgo = daysAgo - 2,
    steps,
    hours = 0,
  }: NonNullable<DemoApplication['agreement']>,
) {
  const write = (side: Actor, payload: object) =>
    side.act<{ agreement: { id: string } }>('manage_work_agreements', {
      mutation_id: newId(),
      ...payload,
    });
  const { date, time_start, time_end, location, compensation_min: unit_amount } = job;
  world.daysAgo(daysAgo, '17:30');
  // The application is at revision 2 by now: it was sent, then decided on with revision 1
  // expected.
  const { agreement } = await write(employer, {
    ...{ action: 'create', application_id, expected_revision: 2 },
    terms: { date, time_start, time_end, location, unit_amount, total_hours: hours },
  });
  for (const [index, action] of steps.entries()) {
    // With `daysAgo` 30 and no end given, the five steps of `paid` fall on days 29, 28, 27, 26 and
    // 25. With 20 and an end of 7, the four steps fall on 19, 7, 6 and 5.
    world.daysAgo(index === 0 ? daysAgo - 1 : endedDaysAgo - index + 1, '18:10');
    // The remaining steps, confirming the terms, asking for completion and confirming the payment,
    // are the worker's.
    const isEmployers = ['confirm_completion', 'report_payment', 'dispute'].includes(action);
    // The new agreement has revision 1 and each step is expected to raise it by one, so the step
    // with index 2 names revision 3.
    await write(isEmployers ? employer : worker, {
      ...{ action, agreement_id: agreement.id, expected_revision: index + 1 },
      ...(action === 'report_payment' && {
        payment_method: paymentMethodsFor(job.conditions?.arrangement as string)[0],
        payment_reference: `Saldo ${date}`,
      }),
    });
  }
}

async function play(world: World, demo: DemoApplication, row: JobRow, minute: number) {
  const { db, clock } = world.backend;
  const job = publicJobRecord({ db, now: clock.now() }, row);
  // Employer first, worker second, whoever wrote first. `agree` and the chat rely on this order,
  // while `sender` and `receiver` change places for an offer.
  const sides = [world.through(job._author!.alias!), world.through(demo.who)] as const;
  const [sender, receiver] = demo.isOffer ? sides : [sides[1], sides[0]];
  world.daysAgo(demo.daysAgo, `19:${minute}`);
  const { application } = await sender.act<{ application: { id: string } }>(
    'manage_job_applications',
    {
      ...(demo.isOffer ? { action: 'offer', worker_profile_id: receiver.id } : { action: 'apply' }),
      job_request_id: job.id,
      opportunity_scope: job.opportunity_scope,
      expected_revision: job.revision,
      submission_id: newId(),
      message: demo.message,
    },
  );
  if (!demo.answer) return;
  const application_id = application.id;
  // The decision falls on the morning after the application, which was sent in the evening.
  world.daysAgo(demo.daysAgo - 1, `08:${minute}`);
  await receiver.act('manage_job_applications', {
    ...{ action: 'decide', application_id, status: demo.answer },
    ...{ mutation_id: newId(), expected_revision: 1 },
  });
  // The chat begins at 09:10, after the decision at eight, with four minutes between lines. Even
  // indexes are the employer's, odd ones the worker's.
  for (const [index, content] of (demo.chat ?? []).entries()) {
    world.daysAgo(demo.daysAgo - 1, `09:${10 + index * 4}`);
    const [author, reader] = index % 2 ? [sides[1], sides[0]] : sides;
    const { conversation_id } = await author.act<{ conversation_id: string }>(
      'start_application_conversation',
      { application_id },
    );
    const { message } = await author.act<{ message: { id: string } }>('manage_chat_messages', {
      ...{ action: 'send', conversation_id, content, client_id: newId() },
    });
    const receipt = { conversation_id, message_id: message.id, mode: 'read' };
    // Each line is read at once, which lets the seed clear these notices at its end.
    await reader.act('advance_chat_receipt', receipt);
  }
  if (demo.agreement) await agree(world, sides, job, application_id, demo.agreement);
}

export default defineSeed(async (world) => {
  const { backend } = world;
  const { db } = backend;
  for (const [index, demo] of demoApplications.entries()) {
    const job = db.get<JobRow>('SELECT * FROM job_request WHERE title = ?', demo.job);
    // A job that was not published is skipped together with its application.
    if (!job) continue;
    // Jobs that have ended since were still open on that day.
    db.update('job_request', job.id, { status: 'aperta' });
    await play(world, demo, job, 10 + index * 2);
    // `job` was read before the reopening, so it still holds the status to go back to. A job that
    // was open anyway needs nothing more.
    if (job.status === 'aperta') continue;
    // Eight days after the application: for one sent 46 days ago the job ends 38 days ago. A job
    // with several applications is reopened and ended again for each.
    world.daysAgo(demo.daysAgo - 8);
    backend.command((tools) => changeJob(tools, job, { status: job.status }));
  }
  // Only this week's notices are still of use in the demo inboxes.
  world.daysAgo(6);
  // Chat notices go once they are read, whatever their age; those on applications and agreements
  // go only when older than the clock just set, read or not.
  db.run(
    `DELETE FROM notification WHERE (type = 'new_message' AND is_read)
       OR (type IN ('application_status', 'agreement_update') AND created_at < ?)`,
    backend.clock.now(),
  );
});
