/*
 * Checks what happens when an announcement is given new days after its old ones have begun or
 * passed. The announcement keeps its id and goes on with the new days, while work that has come is
 * left on a separate record with those who did it. The tests follow this through agendas, inboxes,
 * matches, agreements and the company's list of jobs. Most turn on where the clock stands at the
 * edit: before the work begins, an accepted person moves along; afterwards, they may stay behind
 * with the old days.
 */
import { expect, it } from 'vitest';
import { setLifecycleState } from '../../domain/companies/lifecycle.ts';
import type { Person } from '../../domain/posts/people.fixtures.ts';
import { first, openWork } from './work.fixtures.ts';

it('leaves the work that has come to those who did it, and takes everybody for the new day', async () => {
  const work = await openWork();
  const { clock, db, id, company, edit, apply, decide, draft, application, agendaOf, inboxOf } =
    work;
  // Three people stand for three outcomes: Sara accepted and with a drafted agreement, Luca
  // refused, Nadia without an answer.
  const done = await apply('sara');
  await decide(done, 'accettata');
  await decide(await apply('luca'), 'rifiutata');
  const unanswered = await apply('nadia');
  const agreement = await draft(done);

  // The day after the shift, so the edit to the 27th uses the announcement again instead of moving
  // its work.
  clock.fix('2027-01-14T09:00:00Z');
  const { job } = await edit({ date: '2027-01-27' });
  expect(job).toMatchObject({ id, status: 'aperta', date: '2027-01-27' });
  const listed = { action: 'list', search: 'aiuto montatore lingotto' };
  const { jobs } = await (await company()).act('manage_job_request', listed);
  // The live announcement keeps the id under which it was published; the day that is over has a
  // record with another id, and is completed.
  expect(jobs.slice(0, 2)).toMatchObject([
    { id, status: 'aperta', date: '2027-01-27' },
    { status: 'completata', date: first.date },
  ]);
  expect(await agendaOf('sara')).toEqual(['13T07:00–11:00']);
  expect(await agendaOf('company')).toEqual(['13T07:00–11:00', '27T07:00–11:00']);
  const titlesFor = async (login: string) => (await inboxOf(login)).map(({ title }) => title);
  // Sara hears of her agreement and not of changed conditions, for her day has not changed.
  expect(await titlesFor('sara')).toEqual(['Accordo da confermare']);
  expect(await titlesFor('luca')).toEqual(['Candidatura non accolta']);
  expect(await inboxOf('nadia')).toEqual([
    {
      title: 'Condizioni cambiate',
      message: expect.stringContaining('27 gennaio'),
    },
  ]);
  // Nadia's unanswered application stays with the live announcement and now waits for the 27th.
  const waiting = { status: 'in_attesa', job: { id, date: '2027-01-27' } };
  expect(await application('nadia', unanswered)).toMatchObject(waiting);
  const { job_id } = db.get<{ job_id: string }>(
    'SELECT job_id FROM work_agreement WHERE id = ?',
    agreement,
  )!;
  // The agreement has gone over to the record of the completed day, away from the id it was
  // drafted under.
  expect(job_id).toBe(jobs[1].id);
  // Neither the work done nor the refusal stands in the way of the new day. `apply` hands back the
  // status when it is refused, here 409, and otherwise the new id.
  for (const login of ['sara', 'luca']) expect(await apply(login)).not.toBe(409);
});

it('takes nobody who wanted the day that is over for somebody who wants the next', async () => {
  const { clock, id, company, worker, edit, runTasks } = await openWork();
  // Looks a match up by the job's id in the person's own list. As the id outlives the edit, the
  // same lookup finds the match before and after.
  const matchOf = async (who: Person) => {
    const { matches } = await who.act('manage_instant_matches', { action: 'list' });
    return matches.find(({ job }: { job: { id: string } }) => job.id === id);
  };
  // The tasks have to run first, as it is they that suggest the job to Luca.
  runTasks();
  const luca = await worker('luca');
  const { id: match_id } = await matchOf(luca);
  await luca.act('manage_instant_matches', { action: 'interest', match_id });
  expect((await matchOf(await company())).status).toBe('worker_interested');
  clock.fix('2027-01-14T09:00:00Z');
  await edit({ date: '2027-01-27' });
  // His interest was in the 13th, so for the 27th the company sees a mere suggestion again.
  expect((await matchOf(await company())).status).toBe('suggested');
});

/**
 * The explicit undefined matters: edits are laid over the first publication, and for `days` its
 * end on the 15th would otherwise remain, before the new start on the 27th.
 */
const later = { date: '2027-01-27', date_end: undefined };
const longer = { date_end: '2027-01-16' };
const evening = { time_start: '18:00', time_end: '22:00' };
/**
 * Overlaps with the 13th to 15th, but begins a day later. Sara is then left with the days she was
 * accepted for and does not get the 16th, unlike with `longer`, which keeps the first day.
 */
const shifted = { date: '2027-01-14', date_end: '2027-01-16' };
const prolonged = { date_end: '2027-01-20' };
const days = { date: '2027-01-13', date_end: '2027-01-15' };

// On which of these days Sara, who was accepted, comes then, and whether she is told. Nadia waits on.
it.each([
  ['a Flash day ahead', 'flash', first, 10, later, ['27'], true],
  ['days under way', 'flash', days, 14, longer, ['13', '14', '15', '16'], true],
  ['another shift of that day', 'flash', first, 13, evening, ['13'], false],
  ['a later first day', 'flash', days, 14, shifted, ['13', '14', '15'], false],
  ['a later last day, after the end', 'flash', days, 16, prolonged, ['13', '14', '15'], false],
  ['days after those under way', 'flash', days, 14, later, ['13', '14', '15'], false],
  ['a first day ahead', 'career', first, 10, later, ['27'], true],
  ['a first day that has come', 'career', first, 14, later, ['13'], false],
] as const)(
  'moves whoever was accepted only with work that can still move: %s',
  async (_name, scope, published, today, change, shown, isMoved) => {
    const work = await openWork(scope, published);
    const { clock, edit, apply, decide, application, agendaOf, inboxOf } = work;
    await decide(await apply('sara'), 'accettata');
    const waiting = await apply('nadia');
    // Noon in UTC, when a morning shift has been over for an hour. On the 13th this makes the
    // evening another shift rather than a move of the one that was worked.
    clock.fix(`2027-01-${today}T12:00:00Z`);
    // From revision 1 to 2: the edit itself goes through in each of these cases, and what differs
    // is who moves with it.
    expect((await edit(change)).job.revision).toBe(2);
    // Keeps the two digits of the day and leaves the hours aside, so '13T07:00–11:00' becomes
    // '13'.
    expect((await agendaOf('sara')).map((event) => event.slice(0, 2))).toEqual(shown);
    const isTold = async (login: string) =>
      (await inboxOf(login)).some(({ title }) => title === 'Condizioni cambiate');
    // Nadia is told in every case, because her application goes along with the announcement
    // whether or not Sara's does.
    expect([await isTold('sara'), await isTold('nadia')]).toEqual([isMoved, true]);
    expect((await application('nadia', waiting)).status).toBe('in_attesa');
  },
);

it('says of no day that work was done on it when nobody came', async () => {
  const { clock, company, edit, apply, decide, agendaOf } = await openWork();
  await decide(await apply('luca'), 'rifiutata');
  clock.fix('2027-01-14T09:00:00Z');
  await edit(later);
  const listed = { action: 'list', search: 'aiuto montatore lingotto' };
  const { jobs } = await (await company()).act('manage_job_request', listed);
  // Luca was refused, so the past day is kept as cancelled and not as completed. Both arrays must
  // have the same length, which means that no third record may turn up.
  expect(jobs).toMatchObject([{ status: 'aperta' }, { status: 'cancellata', date: first.date }]);
  expect(await agendaOf('company')).toEqual(['27T07:00–11:00']);
});

it('expects nobody on days that were over when the announcement was used again', async () => {
  const { clock, edit, apply, decide, draft, agree, agendaOf } = await openWork('flash', days);
  // An hour before the shift of the 16th, with the days up to the 15th over. The edit keeps the
  // 13th as first day and adds the 16th and 17th.
  clock.fix('2027-01-16T06:00:00Z');
  await edit({ ...days, date_end: '2027-01-17' });
  const id = await apply('luca');
  await decide(id, 'accettata');
  const left = ['16T07:00–11:00', '17T07:00–11:00'];
  expect([await agendaOf('luca'), await agendaOf('company')]).toEqual([left, left]);
  // The agreement covers the same two days that are left, and must replace the announcement's
  // entries in both agendas, not double them.
  await agree('luca', await draft(id, { date: '2027-01-16', date_end: '2027-01-17' }));
  expect([await agendaOf('luca'), await agendaOf('company')]).toEqual([left, left]);
});

it('expects nobody on such a day either once the hours have moved', async () => {
  const { clock, edit, apply, decide, agendaOf } = await openWork('flash', days);
  // The later end is repeated in the second edit too, since that one also starts from the first
  // publication and would otherwise fall back to the 15th.
  const again = { ...days, date_end: '2027-01-17' };
  clock.fix('2027-01-15T14:00:00Z');
  await edit(again);
  await decide(await apply('luca'), 'accettata');
  // Luca was accepted for the 16th and 17th alone. Moving the hours must shift those two days
  // without bringing back the 13th to 15th, which are still within the dates he was accepted
  // under.
  clock.fix('2027-01-16T06:00:00Z');
  await edit({ ...again, date: '2027-01-16', time_start: '14:00', time_end: '18:00' });
  const left = ['16T13:00–17:00', '17T13:00–17:00'];
  expect([await agendaOf('luca'), await agendaOf('company')]).toEqual([left, left]);
});

it('leaves a morning that was worked when its day moves to the evening, and then to the next', async () => {
  const { clock, edit, apply, decide, agendaOf } = await openWork('flash', days);
  await decide(await apply('sara'), 'accettata');
  // The morning of the 13th ended at 11:00 UTC. The first edit gives that day an evening shift and
  // the second takes the day away altogether; Sara keeps the morning she worked, and follows the
  // evenings of the 14th and 15th.
  clock.fix('2027-01-13T12:00:00Z');
  await edit({ ...days, ...evening });
  await edit({ ...days, ...evening, date: '2027-01-14' });
  expect(await agendaOf('sara')).toEqual(['13T07:00–11:00', '14T17:00–21:00', '15T17:00–21:00']);
});

it('goes on with a lasting search that has found nobody by its first day', async () => {
  const { clock, db, edit, apply, decide } = await openWork('career');
  await decide(await apply('luca'), 'rifiutata');
  const count = () => db.all('SELECT 1 FROM job_request').length;
  const before = count();
  clock.fix('2027-01-14T12:00:00Z');
  await edit(later);
  // No record is split off, as the same search goes on. Luca's refusal therefore still counts and
  // he gets 409, whereas a Flash job used again would take him.
  expect([count(), await apply('luca')]).toEqual([before, 409]);
});

it('takes whoever has worked on the days of an agreement for those that came after', async () => {
  const { clock, edit, apply, decide, draft, agree, application, agendaOf } = await openWork();
  const [a13th, a27th] = ['13T07:00–11:00', '27T07:00–11:00'];
  // Keeps the applications for the 13th in the order of the logins, to look them up once both have
  // applied anew.
  const done: string[] = [];
  for (const login of ['sara', 'luca']) {
    const id = await apply(login);
    await decide(id, 'accettata');
    await agree(login, await draft(id));
    done.push(id);
  }
  await edit(later);
  // Still the 10th: the announcement has moved, but the agreed day lies ahead, so Sara's
  // application goes on counting and a second one is refused.
  expect(await apply('sara')).toBe(409);
  clock.fix('2027-01-14T09:00:00Z');
  for (const login of ['sara', 'luca']) {
    await decide(await apply(login), 'accettata');
    // After the 13th both can be accepted for the 27th, and keep the agreed day beside it.
    expect(await agendaOf(login)).toEqual([a13th, a27th]);
  }
  const { job } = await application('sara', done[0]!);
  expect(job).toMatchObject({ status: 'completata', date: first.date });
  // Both old applications end up on one completed record, although Luca applied again after Sara.
  expect((await application('luca', done[1]!)).job.id).toBe(job.id);
  // Two entries for the 13th, one per agreement, but a single one for the 27th, which both share
  // through the announcement.
  expect(await agendaOf('company')).toEqual([a13th, a13th, a27th]);
});

it.each(['flash', 'career'] as const)(
  'publishes no %s job again while the company pauses, and still takes corrections',
  async (scope) => {
    const { clock, command, company, id, edit, apply, decide } = await openWork(scope);
    const { party } = await company();
    await decide(await apply('sara'), 'accettata');
    command((tools) => setLifecycleState(tools, party.id, 'paused'));
    // The shift is still ahead here, so a new end time is a correction and goes through despite
    // the pause.
    expect(await edit({ time_end: '13:00' })).toMatchObject({ ok: true });
    clock.fix('2027-01-14T09:00:00Z');
    // With the day over, the same kind of edit would publish the work anew, and that is refused
    // with 403.
    expect(await edit(later)).toBe(403);
    const { is_paused } = await (await company()).act('manage_job_request', {
      action: 'get',
      job_id: id,
    });
    expect(is_paused).toBe(true);
  },
);
