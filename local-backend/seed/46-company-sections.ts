/*
 * Gives three companies a verification history and Ferrero Legno a list of incoming requests. Each
 * daysAgo call moves the clock the next commands run under, so it has to come before the step it
 * dates. Applications and decisions go through the domain commands, and a decision needs a pending
 * application to answer. At the end one company is approved, one has been asked for changes and
 * one still waits. The incoming requests are then written straight into their table.
 */
import { newId } from '../core/tools.ts';
import { addMember } from '../domain/spaces.ts';
import { removeMember } from '../domain/companies/team.ts';
import {
  decideVerification,
  pendingVerifications,
  submitVerification,
} from '../domain/companies/verification.ts';
import { defineSeed } from './world.ts';

/** To Ferrero Legno, the oldest first: who, what, how far the team got with it. */
const requests = [
  [
    'davide',
    'profile_contact',
    'archived',
    'Fate anche pale da forno su misura? Me ne servirebbero sei in faggio.',
  ],
  [
    'tommaso',
    'collaboration',
    'replied',
    'In primavera rifacciamo la sala del rifugio: tavoli e panche in larice. Vi andrebbe di progettarli con noi?',
  ],
  [
    'ahmed',
    'collaboration',
    'contacted',
    'Posso seguire l’illuminazione integrata nei vostri arredi, dallo schema al collaudo.',
  ],
  [
    'luca',
    'collaboration',
    'viewed',
    'Vorrei fotografare la bottega al lavoro per il vostro nuovo catalogo.\nSono a Torino a metà mese.',
  ],
  [
    'elena',
    'profile_contact',
    'new',
    'Cerchiamo arredi adatti a persone anziane per una casa famiglia. Possiamo sentirci?',
  ],
] as const;

/**
 * The position of a value is its meaning: apply() unpacks these lists by order alone. A new
 * company must keep the same nine places.
 */
const legalData = {
  ferrerolegno: [
    'Ferrero Legno S.r.l.',
    'S.r.l.',
    'IT00000000141',
    '31.09.10',
    'Via delle Segherie 14',
    '10152',
    'Torino',
    'TO',
    'Giulia Ferrero',
  ],
  fornovesuvio: [
    'Forno Vesuvio S.n.c.',
    'S.n.c.',
    'IT00000000273',
    '10.71.10',
    'Vico del Lievito 3',
    '80134',
    'Napoli',
    'NA',
    'Davide Esposito',
  ],
  vignedisanluri: [
    'Vigne di Sanluri Società Agricola',
    'Società semplice',
    'IT00000000398',
    '01.21.00',
    'Strada delle Vigne 8',
    '09025',
    'Sanluri',
    'SU',
    'Nadia Sanna',
  ],
} as const;

export default defineSeed(({ as, backend, daysAgo, through }) => {
  const { db, command } = backend;
  const { id: ferrero } = through('ferrerolegno');

  function apply(alias: keyof typeof legalData): void {
    // The first four values are taken here and the remaining five on the next line, so the four
    // parts of the seat can be grouped and spread into the data.
    const [legal_name, legal_form, vat_number, ateco_code, ...rest] = legalData[alias];
    const [legal_address, legal_zip, legal_city, legal_province, legal_representative_name] = rest;
    const seat = { legal_address, legal_zip, legal_city, legal_province };
    const pec = `${alias}@pec.example`;
    const data = {
      legal_name,
      legal_form,
      vat_number,
      ateco_code,
      pec,
      ...seat,
      legal_representative_name,
    };
    command((tools) => submitVerification(tools, through(alias).id, data));
  }

  // Looks the application up among the pending ones by company, so apply() must have run for that
  // alias and no decision may have closed it yet; otherwise find() gives undefined and the
  // destructuring throws. The updated_date just read goes back as the expected one, tying the
  // decision to the application as it stands.
  function decide(alias: string, action: 'approve' | 'needs_changes', rejection_reason?: string) {
    const reviewer = as('admin').accountId;
    const { id: requestId, updated_date } = pendingVerifications(db, reviewer).find(
      (one) => one.company_id === through(alias).id,
    )!;
    const decision = { action, requestId, expected_updated_date: updated_date, rejection_reason };
    command((tools) => decideVerification(tools, reviewer, decision));
    // Clears every notice of this type written so far, whichever company it concerns. The
    // application of fornovesuvio comes after the last decision, so this no longer touches it.
    db.run("DELETE FROM notification WHERE type = 'company_verification'");
  }

  daysAgo(24, '10:15');
  apply('ferrerolegno');
  // Nadia joins and leaves within one command, under one clock time. The member id for the removal
  // is built from her account id.
  command((tools) => {
    const { accountId } = as('nadia');
    addMember(tools, ferrero, accountId, 'viewer');
    removeMember(tools, ferrero, `member-${accountId}`);
  });
  db.run("DELETE FROM notification WHERE type = 'company_team'");
  daysAgo(22, '15:40');
  decide('ferrerolegno', 'approve');
  daysAgo(6, '09:05');
  apply('vignedisanluri');
  daysAgo(4, '11:30');
  decide(
    'vignedisanluri',
    'needs_changes',
    'L’indirizzo della sede non coincide con quello della visura camerale.',
  );
  daysAgo(1, '16:20');
  apply('fornovesuvio');

  // The place sets both day and hour: the first request is 9 days old at 10:25, the second 7 days
  // old at 11:25, the fifth 1 day old at 14:25. A sixth would land at -1 days, in the future.
  // Inserting directly lets a row start in any status.
  for (const [place, [login, type, status, message]] of requests.entries()) {
    daysAgo(9 - place * 2, `1${place}:25`);
    command(({ now }) =>
      db.insert('company_request', {
        id: newId(),
        company_id: ferrero,
        worker_id: through(login).id,
        client_request_id: newId(),
        source: 'company_profile_action',
        type,
        status,
        message,
        created_at: now,
        updated_at: now,
      }),
    );
  }
});
