/*
 * Runs the radar procedures against a seeded world: talent search, signals, the saved talents of a
 * company and instant matches. openRadar gives each test a worker and a company member with
 * helpers for searching. Many replies pass through the client's own readers, so one that the
 * client would reject fails the test, while a refusal arrives as a bare status number. Steps
 * within a test build on one another, above all through revisions that count up, so their order
 * cannot be changed freely.
 */
import { expect, it } from 'vitest';
import { everyKey, radarMatchingKeys } from '#features/network/consent/radarConsent.records.ts';
import { validateMatchPage } from '#features/network/matches/match.records.ts';
import { pipelineCalls } from '#features/network/pipeline/pipelineCommands.records.ts';
import { checkRadarFocusPage, checkRadarPage } from '#features/network/radar/radar.records.ts';
import { radarFocusIdentity } from '#features/network/radar/radarWorker.records.ts';
import { signalCalls } from '#features/network/signals/signalCommands.records.ts';
import { day } from '../../core/clock.ts';
import { setLifecycleState } from '../../domain/companies/lifecycle.ts';
import { profileDetails } from '../../domain/workers/profiles.ts';
import { openPeople, type Person } from '../../domain/posts/people.fixtures.ts';

const career = { opportunity_scope: 'career' } as const;
/**
 * Makes a new key at every call. A test that wants a repeat must send the same object again, not
 * build another.
 */
const once = () => ({ client_request_id: crypto.randomUUID() });
/**
 * What the client's readers need to know about the asker in order to check a reply against its
 * request.
 */
const askedBy = (who: Person) => ({
  ...who.acting,
  ...career,
  expected_account_id: who.account.id,
});

/** The reply as the client reads it, or the status of a refusal. */
const through =
  (name: string, row: { read(data: unknown, command: never): unknown }) =>
  async (who: Person, command: object) => {
    const reply = await who.act(name, { ...career, ...command });
    const sent = { ...askedBy(who), ...command } as never;
    // The read members are laid over the raw reply, so tests can reach both, such as signal_id
    // beside items.
    return typeof reply === 'number' ? reply : { ...reply, ...(row.read(reply, sent) as object) };
  };
const signals = through('manage_opportunity_signals', signalCalls.manageSignals);
const select = through('manage_company_talent_pipeline', pipelineCalls.manageCompanyTalentPipeline);
const consent = (who: Person, change: object) =>
  who.act('manage_radar_preferences', { action: 'update', ...change });

async function openRadar() {
  const world = await openPeople();
  const sara = await world.person('sara');
  const marco = await world.person('marco', 'ferrerolegno');
  // The reader gets the same question as the procedure, with focus null unless the test names one.
  async function search(question: object = {}) {
    const sent = { focus: null, ...question };
    const reply = await marco.act('get_company_radar_data', { ...career, ...sent });
    return checkRadarPage(reply, { ...askedBy(marco), ...sent });
  }
  // Turns the start of a title into the identity that serves both as the focus of a search and as
  // the source of a signal.
  async function focusOn(title: string) {
    const reply = await marco.act('get_company_radar_data', { ...career, action: 'focuses' });
    const { focuses } = checkRadarFocusPage(reply, askedBy(marco));
    return radarFocusIdentity(focuses.find((one) => one.title.startsWith(title)))!;
  }
  const toSara = { talent_context_id: sara.party.id };
  return { ...world, sara, marco, search, focusOn, toSara };
}

it('shows and searches only what is shared, page by page', async () => {
  const { sara, search, focusOn } = await openRadar();
  const first = await search({ limit: 2, focus: await focusOn('Fotografo') });
  const rest = await search({ cursor: first.next_cursor });
  // Sorted because this is about who appears over the two pages together, not in which order.
  expect([...first.workers, ...rest.workers].map(({ full_name }) => full_name).sort()).toEqual([
    'Ahmed El Idrissi',
    'Chiara Lombardi',
    'Luca Gattuso',
    'Nadia Sanna',
    'Sara Conti',
  ]);
  expect((await search({ search: 'haccp bologna' })).workers).toHaveLength(1);
  expect((await search({ search: 'cuoco emilia' })).workers).toHaveLength(1);
  // Everything but the name is withheld from matching. The skill search must then miss her, while
  // a search by surname still finds her with empty details, and a comparison says 'unknown' rather
  // than counting the gaps against her.
  const onlyName = { ...everyKey(radarMatchingKeys, false), identity: true };
  await consent(sara, { matching_permissions: onlyName });
  expect((await search({ search: 'haccp' })).workers).toEqual([]);
  const [shown] = (await search({ search: 'conti', focus: await focusOn('Fotografo') })).workers;
  expect(shown).toMatchObject({ location: null, categories: [], technical_skills: [] });
  expect(shown!.comparison!.criteria.every(({ status }) => status === 'unknown')).toBe(true);
});

it('says of a paused company that it takes no part, whatever it has agreed to', async () => {
  const { command, marco, search } = await openRadar();
  const setState = (state: 'paused' | 'active') =>
    command((tools) => setLifecycleState(tools, marco.party.id, state));
  // Pausing and participation are separate facts. While paused, 'active' consent reads as
  // 'paused', but 'off' still reads as 'off', and no workers are shown in either case.
  setState('paused');
  const paused = { is_paused: true, workers: [] };
  expect(await search()).toMatchObject({ ...paused, participation: 'paused' });
  await consent(marco, { participation: 'off' });
  expect(await search()).toMatchObject({ ...paused, participation: 'off' });
  await consent(marco, { participation: 'active' });
  setState('active');
  expect(await search()).toMatchObject({ is_paused: false, participation: 'active' });
});

it('finds a talent under the categories under which the directory does', async () => {
  const { db, sara, marco, search } = await openRadar();
  // Gives a pair, radar first and directory second, so one expectation shows whether the two
  // agree.
  const isFound = async (category: string) => {
    const radar = await search({ category });
    const directory = await marco.act('search_public_identities', { ...career, category });
    return [radar, directory].map(({ workers }) => JSON.stringify(workers).includes('Sara Conti'));
  };
  db.update('worker_profile', sara.party.id, { categories: ['Camerieri'] });
  expect(await isFound('ristorazione')).toEqual([true, true]);
  expect(await isFound('altro')).toEqual([false, false]);
  // Whoever saves a search may name a category in words of their own.
  expect((await search({ category: 'Cameriere' })).workers).toHaveLength(1);
  // It only begins like "bar".
  db.update('worker_profile', sara.party.id, { categories: ['Barbiera'] });
  expect(await isFound('ristorazione')).toEqual([false, false]);
  expect(await isFound('altro')).toEqual([true, true]);
});

it('answers a repeated signal as it is now, and follows its opportunity', async () => {
  const { db, sara, marco, person, focusOn, toSara } = await openRadar();
  const source = await focusOn('Falegname');
  const send = { action: 'send', ...toSara, signal_type: 'hiring_intent', source, ...once() };
  // Belonging to the company is not enough to send for it.
  expect(await signals(await person('irina', 'ferrerolegno'), send)).toBe(403);
  const { signal_id } = await signals(marco, send);
  // Changes the opportunity after the signal was sent. The revision read before is now refused
  // with 409, and only '9', as text, is accepted.
  db.run('UPDATE job_request SET revision = 9 WHERE id = ?', source.id);
  const accept = { action: 'accepted', signal_id, expected_revision: 1 };
  expect(await signals(sara, { ...accept, expected_source_revision: source.revision })).toBe(409);
  const current = { ...accept, expected_source_revision: '9' };
  // With the revisions right, the refusals differ by party: the company may see the signal but not
  // accept it, which gives 403, while an uninvolved worker cannot find it, which gives 404.
  expect(await signals(marco, current)).toBe(403);
  expect(await signals(await person('luca'), current)).toBe(404);
  await signals(sara, current);
  // The very same request as the first send. The reply is marked as a duplicate yet shows the
  // later acceptance, since only the signal's id was remembered.
  expect(await signals(marco, send)).toMatchObject({
    duplicate: true,
    items: [{ status: 'accepted', source: { changed: true } }],
  });
});

it('tells whoever waits how a signal ends, and keeps an answer unread until its company puts it away', async () => {
  const { db, sara, marco, toSara } = await openRadar();
  // Leaves out archived notices, so an empty list means that nothing is left open, not that
  // nothing was ever sent.
  const titlesOf = ({ party }: Person) =>
    db
      .all<{ title: string }>(
        'SELECT title FROM notification WHERE recipient_context_id = ? AND archived_at IS NULL',
        party.id,
      )
      .map(({ title }) => title);
  async function sent() {
    const send = { action: 'send', ...toSara, signal_type: 'soft_interest', ...once() };
    const { signal_id } = await signals(marco, send);
    // Counts along with the signal: the first step sends 1, the second 2, just as each step raises
    // the stored revision by one.
    let expected_revision = 0;
    return (who: Person, action: string) =>
      signals(who, { action, signal_id, expected_revision: (expected_revision += 1) });
  }
  db.run('DELETE FROM notification');
  const answered = await sent();
  await answered(sara, 'accepted');
  // The worker's putting the signal away must not touch the company's notice of the answer.
  await answered(sara, 'archive');
  expect([titlesOf(sara), titlesOf(marco)]).toEqual([[], ['Risposta a un segnale Radar']]);
  db.run('DELETE FROM notification');

  // Archived by the company after an answer: its own notice goes, and the worker, who no longer
  // owes anything, hears nothing.
  const putAway = await sent();
  await putAway(sara, 'accepted');
  await putAway(marco, 'archive');
  expect([titlesOf(sara), titlesOf(marco)]).toEqual([[], []]);

  // Viewed but not answered, so the worker was still expected to reply and is told that the signal
  // is closed.
  const takenBack = await sent();
  await takenBack(sara, 'viewed');
  await takenBack(marco, 'archive');
  expect([titlesOf(sara), titlesOf(marco)]).toEqual([['Segnale Radar chiuso'], []]);
});

it('keeps an anonymous company unnamed, and sends only what the worker accepts', async () => {
  const { db, sara, person, toSara } = await openRadar();
  const company = await person('elena', 'casa-adige');
  const send = (more: object) =>
    signals(company, {
      action: 'send',
      ...toSara,
      signal_type: 'soft_interest',
      ...once(),
      ...more,
    });
  // An anonymous company may send only the default 'soft_interest' here; the next line tries a
  // worker who does not accept it.
  expect(await send({ signal_type: 'hiring_intent' })).toBe(403);
  expect(await send({ talent_context_id: (await person('luca')).party.id })).toBe(404);
  await send({});
  // Made visible only after sending. The signal must stay anonymous, because the mode was stored
  // with it.
  await consent(company, { identity_mode: 'visible' });
  const seen = [await signals(sara, { action: 'list' }), db.all('SELECT * FROM notification')];
  expect(JSON.stringify(seen)).toContain('Azienda anonima');
  // Looks for the context id as well as the name, in the worker's list and in every stored notice.
  expect(JSON.stringify(seen)).not.toMatch(new RegExp(`Adige|${company.party.id}`));
  // The withdrawal also hides a signal that had already arrived.
  await consent(sara, { allow_anonymous_signals: false });
  expect((await signals(sara, { action: 'list' })).items).toEqual([]);
});

it('keeps private notes private, and hides a talent who withdraws', async () => {
  const { db, sara, marco, person, toSara } = await openRadar();
  const giulia = await person('giulia', 'ferrerolegno');
  // Revision 0 stands for a talent not saved yet; saving makes it 1, which the note below expects.
  await select(marco, {
    action: 'save',
    ...toSara,
    expected_revision: 0,
    source: 'radar',
    ...once(),
  });
  const note = {
    ...{ action: 'note', ...toSara, expected_revision: 1, ...once() },
    ...{ note: 'Da richiamare', visibility: 'private', note_type: 'general' },
  };
  await select(marco, note);
  // The same request key gives a duplicate with one note, not a second note. A colleague in the
  // same company sees none, because it is private.
  expect(await select(marco, note)).toMatchObject({ duplicate: true, notes: [{ mine: true }] });
  expect((await select(giulia, { action: 'list', ...toSara })).notes).toEqual([]);
  const reject = { action: 'stage', ...toSara, stage: 'rejected' };
  // The note raised the revision to 2, so 1 is outdated and gives 409. With 2 the request passes
  // that check and is refused with 422 instead.
  expect(await select(giulia, { ...reject, expected_revision: 1 })).toBe(409);
  expect(await select(giulia, { ...reject, expected_revision: 2 })).toBe(422);
  expect((await select(marco, { action: 'list', limit: 2 })).hasMore).toBe(true);

  async function countSaved(): Promise<number> {
    const command = { action: 'generate', mutation_id: crypto.randomUUID() };
    return (await marco.act('manage_user_digest', command)).digest.metrics.radar_saved;
  }
  db.run('DELETE FROM network_follow');
  // Compared as a difference, so talents saved in the seeded world do not matter.
  const before = await countSaved();
  await consent(sara, { participation: 'off' });
  expect(JSON.stringify(await select(marco, { action: 'list' }))).not.toContain('Sara');
  expect(await countSaved()).toBe(before - 1);
  // Even a request that succeeded before, key and all, gives 404 once the talent has withdrawn.
  expect(await select(marco, note)).toBe(404);
});

it('renews suggestions that have expired, keeps the interest in them, and names only skills that are still declared', async () => {
  const { db, marco, person, clock, runTasks } = await openRadar();
  const read = async (who: Person) =>
    validateMatchPage(await who.act('manage_instant_matches', { action: 'list' }), who.acting)
      .matches;
  const luca = await person('luca');
  const { id } = (await read(luca)).find(({ job }) => job.title.startsWith('Fotografo'))!;
  const interest = (who: Person) =>
    who.act('manage_instant_matches', { action: 'interest', match_id: id });
  expect(await interest(await person('sara'))).toBe(404);
  await interest(luca);
  // Both sides are now interested, but the application already under way takes precedence and
  // gives 'matched'.
  expect((await interest(marco)).match.status).toBe('matched');
  // A refused application is no longer under way, so the two interests show again. It still
  // exists, though, which keeps can_propose false.
  db.run("UPDATE job_application SET status = 'rifiutata'");
  expect((await interest(marco)).match).toMatchObject({
    status: 'both_interested',
    can_propose: false,
  });
  // Far enough for the suggestions to expire. They stay out of the list until the tasks run, and
  // then return under the same id with the interest kept.
  clock.advance(8 * day);
  const later = await person('luca');
  expect(await read(later)).toEqual([]);
  runTasks();
  expect(await read(later)).toContainEqual(expect.objectContaining({ id, own_interest: true }));

  const reasonFor = async () => {
    const { match } = await later.act('manage_instant_matches', { action: 'get', match_id: id });
    return match.ai_reasoning as string;
  };
  const { technical_skills } = profileDetails(db, later.party.id)!;
  const named = technical_skills.filter(({ name }) => /fotograf/i.test(name!));
  // The reasoning follows the profile as it is now: the skill is named while declared and gone
  // once the patch removes it.
  expect(await reasonFor()).toContain(named[0]!.name);
  const patch = { technical_skills: technical_skills.filter((skill) => !named.includes(skill)) };
  await later.act('update_worker_profile_core', { patch });
  expect(await reasonFor()).not.toContain(named[0]!.name);
  // Even with no skills or categories left, a match in which both sides showed interest stays
  // listed; pausing participation is what hides it.
  db.update('worker_profile', later.party.id, { technical_skills: [], categories: [] });
  const shown = { id, status: 'both_interested' };
  expect(await read(later)).toContainEqual(expect.objectContaining(shown));
  await consent(later, { participation: 'paused' });
  expect(await read(later)).toEqual([]);
});
