/*
 * Tests what becomes of a company, its members, its public traces and its notices when it is
 * paused, handed over, closed and recovered. Each test calls open(), which gives a backend with
 * shortcuts bound to one seeded company, and then acts as different logins. Owner commands carry
 * the revision last seen, so it has to be read again after a change. Notices are found by their
 * Italian titles, which must match the wording the backend uses.
 */
import { expect, it } from 'vitest';
import type { AgendaEvent } from '#features/agenda/adapter/agenda.records.ts';
import { day } from '../../core/clock.ts';
import { ownerOfAlias } from '../../domain/aliases.ts';
import { findCompany } from '../../domain/companies/profiles.ts';
import { removeMember } from '../../domain/companies/team.ts';
import { decideVerification } from '../../domain/companies/verification.ts';
import { contextsOf } from '../../domain/contexts.ts';
import { eraseData } from '../../domain/erasure.ts';
import { openSearch } from '../../domain/findable.ts';
import { openJobsOf } from '../../domain/jobs/search.ts';
import { isReadable } from '../../domain/posts/access.ts';
import { addMember, createCompany } from '../../domain/spaces.ts';
import { demoAccountId } from '../../seed/people.ts';
import { openTestBackend } from '../../testing.ts';

const reference = 'Visura camerale numero 12345 del mese scorso';

async function open() {
  const backend = await openTestBackend();
  const { clientFor, db } = backend;
  const company_id = ownerOfAlias(db, 'ferrerolegno')!.context_id;
  const sara = ownerOfAlias(db, 'saraconti')!.context_id;
  // A refused call comes back as its status number instead of throwing. Tests compare it with 403,
  // 404 or 409 directly, and a step whose result is not checked shows its failure only in what
  // follows.
  async function call(login: string, payload: object, name = 'manage_company_lifecycle') {
    const { data, status } = await (await clientFor(login)).rpc(name, { payload });
    return status === 200 ? data : status;
  }
  const send = (login: string, action: string, rest: object) =>
    call(login, { action, operation_id: crypto.randomUUID(), ...rest });
  // Reads the revision at the moment of the call. A result kept across a change is out of date,
  // which the pause test relies on.
  const asSeen = () => ({ company_id, expected_revision: findCompany(db, company_id)!.revision });
  const requestOf = async (login: string) => ({
    request_id: (await call(login, { action: 'list' })).requests[0].id,
  });
  return {
    ...backend,
    company_id,
    call,
    send,
    asSeen,
    requestOf,
    close: (login = 'giulia') =>
      send(login, 'close', { ...asSeen(), confirmation: 'CLOSE_COMPANY' }),
    // The whole way back for a closed company: the login asks, an admin approves, the same login
    // accepts. The request id is read once and serves both later steps.
    async recover(login: string) {
      await send(login, 'request_recovery', { company_id, evidence_reference: reference });
      const asked = await requestOf(login);
      const review = { decision: 'approve', review_reference: reference };
      await send('admin', 'review_recovery', { ...asked, ...review });
      await send(login, 'accept_recovery', { ...asked, confirmation: 'ACCEPT_COMPANY_OWNERSHIP' });
    },
    /** What people wrote into the company's agenda. */
    async written(login: string): Promise<string[]> {
      const company = { context_type: 'company', context_id: company_id };
      const [range_start, range_end] = [-40, 40].map((days) =>
        new Date(Date.now() + days * day).toISOString(),
      );
      const read = { ...company, range_start, range_end };
      const { events } = await call(login, read, 'get_context_agenda');
      return events.flatMap((event: AgendaEvent) => (event.source === 'manual' ? event.title : []));
    },
    roleOf: (login: string) =>
      contextsOf(db, demoAccountId(login)).find(({ id }) => id === company_id)?.role,
    mayErase: async (login: string) => {
      const prepare = { action: 'prepare', operation_id: crypto.randomUUID() };
      return !(await call(login, prepare, 'manage_account_erasure')).blocked;
    },
    // The join with worker keeps only notices addressed to a worker's profile; those in a
    // company's inbox are not found here. A person told twice appears twice, so the length counts
    // notices.
    toldOf: (title: string) =>
      db
        .all<{ name: string }>(
          `SELECT full_name AS name FROM notification JOIN worker ON worker.id = recipient_context_id
           WHERE title = ? ORDER BY name`,
          title,
        )
        .map(({ name }) => name),
    // Three separate ways a company shows: open jobs, readable posts and the search card. Posts
    // and card are asked for sara, while openJobsOf takes no viewer.
    seenBySara: () => ({
      jobs: openJobsOf({ db, now: new Date().toISOString() }, company_id).length > 0,
      posts: !!db.get(
        `SELECT 1 FROM post WHERE author_id = ?2 AND ${isReadable}`,
        sara,
        company_id,
      ),
      card: openSearch(db, sara)({ type: 'company' }).some(({ id }) => id === company_id),
    }),
  };
}

// Marco's refused attempt leaves the revision as it was, so giulia can still pause with `stale`.
// Her pause moves it on, and resuming with the same value gives 409. Marco keeps his role while
// the company is paused, unlike after a closure.
it('hides a paused company, and shows it again as it was', async () => {
  const { send, asSeen, seenBySara, roleOf } = await open();
  const stale = asSeen();
  expect(await send('marco', 'pause', stale)).toBe(403);
  await send('giulia', 'pause', stale);
  expect(seenBySara()).toEqual({ jobs: false, posts: false, card: false });
  expect(roleOf('marco')).toBe('recruiter');
  expect(await send('giulia', 'resume', stale)).toBe(409);
  await send('giulia', 'resume', asSeen());
  expect(seenBySara()).toEqual({ jobs: true, posts: true, card: true });
});

it('hands a company over only when the chosen member accepts', async () => {
  const { send, asSeen, requestOf, roleOf, mayErase, command, company_id, toldOf, db } =
    await open();
  const offerTo = (login: string) =>
    send('giulia', 'offer_transfer', { ...asSeen(), target_account_id: demoAccountId(login) });
  expect(await offerTo('sara')).toBe(409);

  await offerTo('irina');
  await send('giulia', 'cancel_transfer', await requestOf('irina'));
  expect(toldOf('Proposta ritirata')).toEqual(['Irina Popescu']);
  await offerTo('irina');
  const lapsed = await requestOf('irina');
  // Irina's offer is still open, and a second one is refused even with a fresh revision. Removing
  // her ends it: her answer gives 409, and marco can be offered the company next.
  expect(await offerTo('marco')).toBe(409);
  command((tools) => removeMember(tools, company_id, `member-${demoAccountId('irina')}`));
  expect(await send('irina', 'respond_transfer', { ...lapsed, accept: true })).toBe(409);

  await offerTo('marco');
  const yes = { ...(await requestOf('marco')), accept: true };
  // The owner who made the offer cannot answer it; for her the request is not found. Until marco
  // accepts, giulia still owns the company and cannot erase her account.
  expect(await send('giulia', 'respond_transfer', yes)).toBe(404);
  expect(await mayErase('giulia')).toBe(false);
  // A calendar link between the old owner and the company, inserted by hand to show that the
  // transfer removes it although giulia stays on as admin.
  const calendar = { context_id: company_id, account_id: demoAccountId('giulia') };
  db.insert('agenda_calendar_link', { ...calendar, epoch: crypto.randomUUID() });
  await send('marco', 'respond_transfer', yes);
  expect(db.all('SELECT 1 FROM agenda_calendar_link')).toEqual([]);
  expect([roleOf('marco'), roleOf('giulia')]).toEqual(['owner', 'admin']);
  expect(await mayErase('giulia')).toBe(true);
  const asking = `SELECT 1 FROM notification WHERE title LIKE 'Ti è stata proposta%'`;
  // Three offers went through, two to irina and one to marco; the refused ones to sara and marco
  // sent no notice. None of the three is left unarchived, whether withdrawn, lapsed or accepted.
  expect(db.all(asking)).toHaveLength(3);
  expect(db.all(`${asking} AND archived_at IS NULL`)).toEqual([]);
});

it('tells an owner when the one who was offered the company has left it', async () => {
  const { send, asSeen, toldOf, command, call, company_id: companyId } = await open();
  // Makes an offer, lets the target go and returns how many notices of a lapsed transfer exist so
  // far. The number runs through the test: 1 after irina leaves by herself, 2 after marco's
  // erasure, still 2 when giulia removes sara.
  const lapsed = async (login: string, leave: (accountId: string) => unknown) => {
    const target_account_id = demoAccountId(login);
    expect(await send('giulia', 'offer_transfer', { ...asSeen(), target_account_id })).toEqual({
      ok: true,
    });
    await leave(target_account_id);
    return toldOf('Trasferimento decaduto').length;
  };
  const remove = (by: string) => (accountId: string) =>
    call(
      by,
      { companyId, action: 'remove', memberId: `member-${accountId}` },
      'manage_company_members',
    );
  expect(await lapsed('irina', remove('irina'))).toBe(1);
  const erase = (accountId: string) => command((tools) => eraseData(tools, accountId));
  expect(await lapsed('marco', erase)).toBe(2);
  command((tools) => addMember(tools, companyId, demoAccountId('sara'), 'viewer'));
  // She knows whom she takes off her team.
  expect(await lapsed('sara', remove('giulia'))).toBe(2);
});

it('tells whoever has no worker’s profile through a company of theirs, and nobody else there', async () => {
  const { send, call, command, requestOf } = await open();
  const founder = demoAccountId('nuovo');
  const place = { city: 'Asti' };
  // Marco is an admin of both companies. The second one is there to receive notices once the first
  // is closed.
  const [company_id, other] = command((tools) =>
    ['nova', 'altra'].map((alias) => {
      const id = createCompany(tools, founder, { name: alias, alias, ...place });
      addMember(tools, id, demoAccountId('marco'), 'admin');
      return id;
    }),
  ) as [string, string];
  // The newest notice this login finds in the company's inbox, archived ones left out, or
  // undefined when there is none. Two members can see different notices in the same inbox.
  async function newest(login: string, id = company_id): Promise<string | undefined> {
    const asCompany = { context_type: 'company', context_id: id };
    const list = { ...asCompany, action: 'list', limit: 10, include_archived: false };
    return (await call(login, list, 'manage_notification_inbox')).notifications[0]?.title;
  }
  const offer = async (by: string, target: string) => {
    const inspected = await call(by, { action: 'inspect', company_id });
    const expected_revision: number = inspected.company.revision;
    const target_account_id = demoAccountId(target);
    await send(by, 'offer_transfer', { company_id, expected_revision, target_account_id });
  };
  const answer = async (login: string, accept: boolean) =>
    send(login, 'respond_transfer', { ...(await requestOf(login)), accept });

  await offer('nuovo', 'marco');
  await answer('marco', false);
  expect(await newest('nuovo')).toBe('Trasferimento rifiutato');
  await offer('nuovo', 'marco');
  await answer('marco', true);
  expect(await newest('nuovo')).toBe('Trasferimento accettato');
  // Now marco owns nova and offers it back. The founder finds the proposal in nova's inbox, while
  // marco finds nothing there.
  await offer('marco', 'nuovo');
  expect(await newest('nuovo')).toBe('Ti è stata proposta la proprietà di nova');
  expect(await newest('marco')).toBeUndefined();
  await answer('nuovo', true);
  expect(await newest('nuovo')).toBe('Trasferimento accettato');

  // Once it has closed, only the other one is left to tell them in.
  const inspected = await call('nuovo', { action: 'inspect', company_id });
  const closing = { company_id, expected_revision: inspected.company.revision };
  await send('nuovo', 'close', { ...closing, confirmation: 'CLOSE_COMPANY' });
  await send('marco', 'request_recovery', { company_id, evidence_reference: reference });
  const asked = await requestOf('marco');
  const review = { decision: 'approve', review_reference: reference };
  await send('admin', 'review_recovery', { ...asked, ...review });
  await send('marco', 'accept_recovery', { ...asked, confirmation: 'ACCEPT_COMPANY_OWNERSHIP' });
  expect(await newest('nuovo', other)).toBe('nova ha un nuovo proprietario');
  expect(await newest('marco', other)).toBeUndefined();
});

it('closes a company for all, and gives it back paused and empty after a review', async () => {
  const {
    call,
    send,
    close,
    asSeen,
    requestOf,
    roleOf,
    mayErase,
    seenBySara,
    written,
    company_id,
  } = await open();
  async function statements() {
    const target = { context_type: 'company', context_id: company_id };
    const page = await call('sara', target, 'get_public_company_profile');
    const { needs, projects } = page.publicData;
    const lists = [page.collective_agreements, needs, projects];
    return [page.reality.available, ...lists.map((list) => list.length > 0)];
  }
  expect(await statements()).toEqual([true, true, true, true]);
  const agenda = await written('giulia');
  // If the agenda were empty at the start, the later comparison would also hold for one whose
  // entries had been lost.
  expect(agenda).not.toEqual([]);
  // The key carries an @ and capitals; it still finds the company, and the queue shows it as
  // typed. While the company is open, the request gives 404.
  const recovery = { company_id: '@FerreroLegno', evidence_reference: reference };
  expect(await send('marco', 'request_recovery', recovery)).toBe(404);
  await close();
  expect([roleOf('giulia'), roleOf('marco')]).toEqual([undefined, undefined]);
  expect(seenBySara()).toEqual({ jobs: false, posts: false, card: false });
  expect((await call('giulia', { action: 'list' })).companies).toMatchObject([{ state: 'closed' }]);
  expect(await mayErase('giulia')).toBe(true);

  await send('marco', 'request_recovery', recovery);
  const asked = await requestOf('marco');
  const acceptance = { ...asked, confirmation: 'ACCEPT_COMPANY_OWNERSHIP' };
  const approval = { ...asked, decision: 'approve', review_reference: reference };
  // Acceptance before approval gives 409, and the asker may neither review nor see the queue.
  // After the approval the request is still marco's: giulia, the former owner, gets 404 for it.
  expect(await send('marco', 'accept_recovery', acceptance)).toBe(409);
  expect(await send('marco', 'review_recovery', approval)).toBe(403);
  expect(await call('marco', { action: 'recovery_queue' })).toBe(403);
  expect((await call('admin', { action: 'recovery_queue' })).requests).toMatchObject([
    { company_name: 'Ferrero Legno', requested_company_key: '@FerreroLegno' },
  ]);
  await send('admin', 'review_recovery', approval);
  expect(await send('giulia', 'accept_recovery', acceptance)).toBe(404);
  await send('marco', 'accept_recovery', acceptance);
  expect([roleOf('marco'), roleOf('giulia')]).toEqual(['owner', undefined]);
  expect(await written('marco')).toEqual(agenda);
  // A recovered company has to be resumed before it shows again. Unlike after a plain pause, its
  // jobs stay gone, while posts and card return.
  await send('marco', 'resume', asSeen());
  expect(seenBySara()).toEqual({ jobs: false, posts: true, card: true });
  // The new owner has declared nothing yet, and looks for nobody.
  expect(await statements()).toEqual([false, false, false, false]);
});

it('keeps the agenda of a closed company until whoever closed it last erases their account', async () => {
  const { command, close, recover, written } = await open();
  const erase = (login: string) => command((tools) => eraseData(tools, demoAccountId(login)));
  const agenda = await written('giulia');
  await close();
  await recover('giulia');
  expect(await written('giulia')).toEqual(agenda);

  // Giulia closes, marco recovers and closes in his turn, so he is the last to have closed it.
  // Erasing giulia then leaves the agenda whole, although she had closed the company twice before.
  await close();
  await recover('marco');
  await close('marco');
  erase('giulia');
  await recover('marco');
  expect(await written('marco')).toEqual(agenda);

  // Here the one erased is also the last who closed, and the entries go with the account: irina
  // recovers the company with an empty agenda.
  await close('marco');
  erase('marco');
  await recover('irina');
  expect(await written('irina')).toEqual([]);
});

it('ends a verification with the company, and tells all others of its new owner', async () => {
  const { db, command, call, send, close, requestOf, company_id, toldOf } = await open();
  const papers = { vat_number: '01234567897', legal_name: 'Ferrero Legno S.r.l.' };
  db.insert('company_verification', {
    ...{ id: 'open', company_id, request_type: 'initial', status: 'submitted', legal: papers },
    ...{ created_at: '2026-01-01T00:00:00Z', updated_at: '2026-01-01T00:00:00Z' },
  });
  command((tools) =>
    decideVerification(tools, demoAccountId('admin'), {
      ...{ action: 'needs_changes', requestId: 'open', rejection_reason: 'Manca la PEC' },
      expected_updated_date: '2026-01-01T00:00:00Z',
    }),
  );
  // The query has no condition on archived_at, so false after the closure means that the notice is
  // gone and not just archived.
  const asksForPapers = () =>
    db.get("SELECT 1 FROM notification WHERE title = 'Verifica da aggiornare'") !== undefined;
  expect(asksForPapers()).toBe(true);
  await close();
  expect(asksForPapers()).toBe(false);
  expect(toldOf('Azienda chiusa')).toEqual(['Irina Popescu', 'Marco Bellandi']);
  const recovery = { company_id, evidence_reference: reference };
  for (const login of ['marco', 'sara']) {
    await send(login, 'request_recovery', recovery);
    const review = { decision: 'approve', review_reference: reference };
    await send('admin', 'review_recovery', { ...(await requestOf(login)), ...review });
  }
  const acceptance = { ...(await requestOf('marco')), confirmation: 'ACCEPT_COMPANY_OWNERSHIP' };
  await send('marco', 'accept_recovery', acceptance);
  const read = { action: 'latest', companyId: company_id };
  expect(await call('marco', read, 'manage_company_verification')).toMatchObject({ requests: [] });
  // Told are giulia, who closed the company, and sara, who had an approved request of her own.
  // Marco, who took it over, gets no such notice, nor does irina.
  expect(toldOf('Ferrero Legno ha un nuovo proprietario')).toEqual([
    'Giulia Ferrero',
    'Sara Conti',
  ]);
});
