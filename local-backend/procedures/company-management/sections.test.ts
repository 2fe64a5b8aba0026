/*
 * Runs the company's section procedures (projects, needs, inbound requests, agreements, members,
 * verification and the reality card) against a backend filled with people. The helper as binds a
 * login and a section to one company and returns a function that takes an action, so a test reads
 * as a series of steps by named people. Many steps send back the revision or date that was read
 * before, and the tests reuse old readings on purpose to get a 409. Commands are often built, and
 * replies checked, with the client's own record functions, so both sides are tested together.
 */
import { describe, expect, it } from 'vitest';
import {
  buildCcnlCommand,
  type CcnlInput,
} from '#features/company-management/agreements/ccnl.records.ts';
import { duplicateCollectionItem } from '#features/company-management/collections/itemForms.records.ts';
import { validateInboundInventory } from '#features/company-management/inbound/inbound.records.ts';
import { emptyRealityStatement } from '#features/company-management/reality/reality.records.ts';
import { companyLegalDraft } from '#features/company-management/verification/legalData.records.ts';
import { contextsOf } from '../../domain/contexts.ts';
import { block, connect } from '../../domain/network.ts';
import { openPeople } from '../../domain/posts/people.fixtures.ts';

async function open(owner = 'giulia', alias = 'ferrerolegno') {
  const world = await openPeople();
  const companyId = (await world.person(owner, alias)).party.id;
  /** A procedure of the company, called by somebody who may or may not be of its team. */
  async function as(login: string, name: string) {
    const { call } = await world.person(login);
    // These two procedures take the company as a context type and id, while the others take a
    // plain companyId.
    const isByContext = name === 'reality' || name === 'collective_agreements';
    const company = isByContext
      ? { context_type: 'company', context_id: companyId }
      : { companyId };
    return (action: string, rest: object = {}) =>
      call(`manage_company_${name}`, { ...company, action, ...rest });
  }
  return { ...world, companyId, as };
}

// The columns are the section, an action that reads, an action that writes, what the write sends,
// and whether a recruiter may do it.
it.each([
  ['projects', 'list', 'create', { project: { title: 'Banco' } }, true],
  ['needs', 'list', 'create', { need: { title: 'Ebanista' } }, true],
  ['inbound_requests', 'list', 'viewed', { requestId: 'x', expected_updated_date: 'x' }, true],
  ['reality', 'get', 'pause', { expected_revision: 1 }, false],
  ['collective_agreements', 'list', 'remove', { link_id: 'x', expected_revision: 1 }, false],
  ['members', 'list', 'search_users', { query: 'sa' }, false],
  ['verification', 'latest', 'cancel', { requestId: 'x' }, false],
])('%s: the team reads, roles decide who writes', async (name, read, write, sent, byRecruiter) => {
  const { as } = await open();
  const [viewer, recruiter, removed] = [
    await as('irina', name),
    await as('marco', name),
    await as('nadia', name),
  ];
  expect(await viewer(read)).toMatchObject({ ok: true });
  expect(await viewer(write, sent)).toBe(403);
  // Ids such as 'x' match no record, so a recruiter with the right may still be refused for
  // another reason. Only the difference between 403 and anything else tells about the role.
  expect((await recruiter(write, sent)) !== 403).toBe(byRecruiter);
  // Somebody whose membership has ended may not even read.
  expect(await removed(read)).toBe(403);
});

describe('projects and needs', () => {
  it.each(['project', 'need'] as const)('copies every stored %s', async (item) => {
    const kind = `${item}s` as const;
    const manage = await (await open()).as('marco', kind);
    const items = (await manage('list'))[kind];
    // The list was read once before the loop, so copies are not copied again: three stored items
    // must become six. A refused create does not throw here and would show only as a count that is
    // too low.
    for (const one of items) await manage('create', { [item]: duplicateCollectionItem(kind, one) });
    expect((await manage('list'))[kind]).toHaveLength(items.length * 2);
  });

  it('refuses bad fields, the items of others and the 101st', async () => {
    const { as, db, companyId } = await open();
    const manage = await as('giulia', 'projects');
    // Each case is spread over a good title, so the first one replaces it with a blank. The last
    // one shows that a project may not name its own company, which comes from the call.
    for (const bad of [
      { title: ' ' },
      { budget_min: '-3' },
      { budget_min: 9, budget_max: 2 },
      { company_id: 'x' },
    ]) {
      expect(await manage('create', { project: { title: 'Banco', ...bad } })).toBe(400);
    }
    const foreign = db.get('SELECT id FROM company_project WHERE company_id <> ?', companyId)!;
    // A project of another company is answered as not found, even though the caller may delete
    // those of her own.
    expect(await manage('delete', { projectId: foreign.id })).toBe(404);
    // Fills the company up to exactly 100 projects, whatever it started with: 4 listed projects
    // leave room for 96. The rows go straight into the database, and only the one after them tests
    // the limit.
    const room = 100 - (await manage('list')).projects.length;
    for (let n = 0; n < room; n += 1) {
      db.insert('company_project', {
        id: `p${n}`,
        company_id: companyId,
        title: 'P',
        created_at: '',
        updated_at: '',
      });
    }
    expect(await manage('create', { project: { title: 'Di troppo' } })).toBe(400);
  });
});

it('keeps one principal agreement, also after a removal', async () => {
  const { as, db } = await open();
  const manage = await as('giulia', 'collective_agreements');
  // Removed links are listed too, so that the command for an agreement added again is built with
  // its old link in view.
  const links = async () => (await manage('list', { include_removed: true })).agreements;
  // The command is built from the links as they are now, unless the test hands in an older reading
  // to play a client that has fallen behind.
  const send = async (input: CcnlInput, read?: never[]) =>
    manage(input.action, buildCcnlCommand(input, read ?? (await links())));
  const stale = await links();
  const [first] = stale;
  // Two agreements that may be principal and differ from the one in the first link, so each add
  // below is a real change.
  const [other, third] = db.all<{ id: string }>(
    'SELECT id FROM ccnl_agreement WHERE is_primary_selectable AND id <> ?',
    first.collective_agreement_id,
  );
  const principal = (id: string) =>
    ({ action: 'add', collective_agreement_id: id, is_primary: true }) as const;
  const { agreement } = await send(principal(other!.id));
  // The links were read before the other agreement became principal, so this command rests on an
  // outdated list.
  expect(await send(principal(third!.id), stale)).toBe(409);
  await send({ action: 'remove', link_id: agreement.id });
  await send(principal(third!.id));
  // The removed agreement comes back under its old link id instead of a new one, and is principal
  // again although the third was made so in between.
  expect((await send(principal(other!.id))).agreement).toMatchObject({
    id: agreement.id,
    is_primary: true,
  });
});

it('publishes a Ririzud Izad only when it says enough and was read last', async () => {
  const manage = await (await open('elena', 'casa-adige')).as('elena', 'reality');
  // Read once and sent with each attempt, so the last check can find it out of date.
  const expected_revision = (await manage('get')).card.record_version;
  const publish = (card: object) =>
    manage('publish', {
      expected_revision,
      attestation_confirmed: true,
      card: { ...emptyRealityStatement, ...card },
    });
  const enough = { work_modes: ['onsite'], contract_types: ['freelance'] };
  expect(await publish({})).toBe(400);
  expect(await publish({ ...enough, response_target_days: 121 })).toBe(400);
  // The two refusals before left the revision alone, so the same number still publishes.
  expect((await publish(enough)).card.publication_status).toBe('published');
  // The same card is refused now because publishing it moved the revision.
  expect(await publish(enough)).toBe(409);
});

it('pages requests past a cursor that was archived meanwhile', async () => {
  const { as, companyId } = await open();
  const manage = await as('marco', 'inbound_requests');
  const first = validateInboundInventory(await manage('list', { limit: 2 }), companyId);
  // The second of two requests ends the first page, so its id is the cursor for the next one.
  const { id, updated_date } = first.requests[1]!;
  const asRead = { requestId: id, expected_updated_date: updated_date };
  await manage('archive', asRead);
  // The archive changed the request, so a step that rests on the earlier reading is refused.
  expect(await manage('replied', asRead)).toBe(409);
  // The cursor now points to an archived request, yet the list goes on from its place. The two
  // requests that follow fill the page exactly, so has_more must be false.
  const { requests, page } = await manage('list', { limit: 2, before: id });
  expect(requests).toMatchObject([{ status: 'contacted' }, { status: 'replied' }]);
  expect(page.has_more).toBe(false);
});

it('finds somebody with a private profile for its team only by the whole alias, or as a connection', async () => {
  const { as, db, command, person } = await open();
  const [manage, sara] = [await as('giulia', 'members'), (await person('sara')).party];
  const ferrero = (await person('giulia', 'ferrerolegno')).party;
  const findsBy = async (...queries: string[]) => {
    const replies = queries.map((query) => manage('search_users', { query }));
    return (await Promise.all(replies)).map(({ users }) => users.length);
  };
  // Part of a name, an alias short of its last letter, and the whole alias with an @ and other
  // capitals.
  const queries = ['sara', 'saracont', '@SaraConti'];
  expect(await findsBy(...queries)).toEqual([1, 1, 1]);
  db.update('worker', sara.id, { is_public: 0 });
  expect(await findsBy(...queries)).toEqual([0, 0, 1]);
  // The connection is with the company and not with the person who searches for it.
  command((tools) => connect(tools, ferrero, sara));
  expect(await findsBy(...queries)).toEqual([1, 1, 1]);
});

it('takes the company from a removed member, and leaves the owner alone', async () => {
  const { as, command, db, companyId, person } = await open();
  const manage = await as('giulia', 'members');
  const { account, party } = await person('sara');
  const sara = account.id;
  // Reads the role from the contexts that her account may act in, so it is undefined as soon as
  // the company is taken from her.
  const roleOfSara = () => contextsOf(db, sara).find(({ id }) => id === companyId)?.role;
  // A current member is not offered again, even by the whole alias.
  expect((await manage('search_users', { query: '@marco' })).users).toEqual([]);
  expect((await manage('search_users', { query: 'conti' })).users).toMatchObject([
    { userId: sara },
  ]);
  await manage('add', { userId: sara, role: 'admin' });
  const told = db.get<{ message: string }>(
    "SELECT message FROM notification WHERE type = 'company_team'",
  );
  expect(told?.message).toContain(
    'Ferrero Legno ti ha aggiunto al suo team. Ruolo: Amministratore.',
  );
  const bySara = await as('sara', 'members');
  // The owner can be named by an owner id or by a member id made from the account, and neither
  // form may be removed.
  for (const memberId of [`owner-${companyId}`, `member-${(await person('giulia')).account.id}`]) {
    expect(await bySara('remove', { memberId })).toBe(400);
  }
  const memberId = `member-${sara}`;
  // After she has left, the reply to her own request already hides the team from her.
  expect(await bySara('remove', { memberId })).toMatchObject({ can_manage: false, members: [] });
  expect(roleOfSara()).toBeUndefined();
  await manage('reactivate', { memberId });
  // Nobody sent a role with the reactivation, so the one she had before is restored.
  expect(roleOfSara()).toBe('admin');
  await manage('update_role', { memberId, role: 'viewer' });
  const marco = `member-${(await person('marco')).account.id}`;
  // As a viewer she may take out herself but nobody else.
  expect(await bySara('remove', { memberId: marco })).toBe(403);
  // Nobody asked her whether she wants to be of the team, so she may leave it in any role.
  expect(await bySara('remove', { memberId })).toMatchObject({ can_manage: false, members: [] });
  await manage('reactivate', { memberId });
  // For whom she may act she has to know, also across a block.
  command((tools) => block(tools, party, { type: 'company', id: companyId }));
  await manage('remove', { memberId });
  // Of her own step she knows.
  const titles = "SELECT title FROM notification WHERE type = 'company_team' ORDER BY rowid";
  // Seven changes leave five messages: added, reactivated, new role, reactivated and removed. The
  // two times she left by herself add none, and the last message arrives in spite of the block.
  expect(db.all<{ title: string }>(titles).map(({ title }) => title)).toEqual([
    ...['Sei nel team', 'Sei nel team', 'Ruolo cambiato', 'Sei nel team', 'Non sei più nel team'],
  ]);
});

it('takes a verification from its request to a suspended badge', async () => {
  const { as, person, companyId } = await open('ahmed', 'solediponente');
  const manage = await as('ahmed', 'verification');
  const admin = await person('admin');
  const review = (sent: object) => admin.call('manage_company_verification', sent);
  const { requests } = await review({ action: 'list_pending' });
  expect(requests).toMatchObject([{ status: 'submitted' }, { status: 'needs_changes' }]);
  // Turns a stored request back into the draft that the form would send, so it can be submitted
  // again with single fields changed.
  const verification = companyLegalDraft(requests[0]);
  expect(await manage('submit', { verification: { ...verification, pec: 'a@b' } })).toBe(400);
  const asRead = async () => {
    const { latest } = await manage('latest');
    return { requestId: latest.id, expected_updated_date: latest.updated_date };
  };
  await manage('submit', { verification });
  const stale = await asRead();
  // Submitting again while the request still waits replaces it, so there is one request and not
  // two.
  expect((await manage('submit', { verification })).requests).toHaveLength(1);
  // The papers were sent again after this reading, so a reviewer cannot approve a state they have
  // not read.
  expect(await review({ action: 'approve', ...stale })).toBe(409);
  // The reading is fresh, so it is the role alone that stops the owner from approving.
  expect(await manage('approve', await asRead())).toBe(403);
  expect((await (await as('luca', 'verification'))('latest')).latest).not.toHaveProperty('pec');

  await review({ action: 'in_review', ...(await asRead()) });
  // Once a reviewer has taken the request up, its papers may not change under them.
  expect(await manage('submit', { verification })).toBe(409);
  expect(await review({ action: 'reject', ...(await asRead()), rejection_reason: ' ' })).toBe(400);
  await review({ action: 'approve', ...(await asRead()) });
  const suspend = { action: 'suspend_badge', companyId, expected_badge_status: 'active' };
  expect((await review(suspend)).companies).toHaveLength(2);
  // The badge is no longer active as the command expects, so a repeated suspension is refused.
  expect(await review(suspend)).toBe(409);
  expect((await manage('submit', { verification })).latest.request_type).toBe('update');
  await review({ action: 'approve', ...(await asRead()) });
  // Approving the update confirms the papers but does not lift the suspension.
  expect((await manage('latest')).badge_status).toBe('suspended');
});
