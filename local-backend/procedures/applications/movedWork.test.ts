/*
 * Checks what an edited announcement does to those who have applied, been accepted or signed, as
 * seen in agendas, applications and notifications. Each test opens its own backend with
 * `openWork`, moves the clock by hand and edits through the same procedures as a client. The edits
 * start from the first publication and not from the previous edit, so a change that is to last has
 * to be repeated. Agenda entries are compared as strings in UTC, one hour behind the Italian
 * winter time in which shifts are written.
 */
import { expect, it } from 'vitest';
import type { AgendaSnapshot } from '#features/agenda/adapter/agenda.records.ts';
import { day } from '../../core/clock.ts';
import { openWork } from './work.fixtures.ts';

/**
 * 08:00 to 12:00 in Italy in January, hence 07:00 to 11:00 in UTC.
 */
const [a13th, a20th, a27th] = ['13T07:00–11:00', '20T07:00–11:00', '27T07:00–11:00'];
const [afternoon, thatAfternoon] = [{ time_start: '14:00', time_end: '18:00' }, '13T13:00–17:00'];

it('moves whoever was accepted also behind a block, and whoever waits once it is lifted', async () => {
  const work = await openWork();
  const { edit, apply, decide, agendaOf, application, inboxOf, company, worker } = work;
  const id = await apply('sara');
  await decide(id, 'accettata');
  await apply('nadia');
  await edit({ date: '2027-01-20' });
  // The company sets or lifts a block towards both workers, so that the accepted one and the
  // waiting one can be compared under the same conditions.
  const change = async (action: string) => {
    for (const login of ['sara', 'nadia']) {
      const { party } = await worker(login);
      const target = { target_context_type: 'worker', target_context_id: party.id };
      await (await company()).act('manage_context_block', { ...target, action });
    }
  };
  await change('block');
  expect([await agendaOf('sara'), await agendaOf('nadia')]).toEqual([[a20th], [a20th]]);
  // Behind the block Sara, who was accepted, moves on to the 27th and gets a second notice. Nadia,
  // still waiting, stays on the 20th with the one notice from the first move.
  await edit({ date: '2027-01-27' });
  expect([await agendaOf('sara'), await agendaOf('nadia')]).toEqual([[a27th], [a20th]]);
  expect((await application('sara', id)).changed_job.date).toBe('2027-01-27');
  const changesOf = async (login: string) =>
    (await inboxOf(login)).filter(({ title }) => title === 'Condizioni cambiate');
  expect([await changesOf('sara'), await changesOf('nadia')].map(({ length }) => length)).toEqual([
    2, 1,
  ]);

  await change('unblock');
  // Lifting a block that is already gone must change nothing: both still end up with two notices
  // and not three.
  await change('unblock');
  expect([await agendaOf('sara'), await agendaOf('nadia')]).toEqual([[a27th], [a27th]]);
  for (const login of ['sara', 'nadia']) {
    const changes = await changesOf(login);
    expect(changes).toHaveLength(2);
    // For Nadia too the second notice goes from the 20th to the 27th: it starts from the date she
    // was last told, although it reaches her only after the block.
    expect(changes[1]!.message).toMatch(/prima mer 20 .+, adesso mer 27 /);
  }
});

it('shows a company when each of two people comes, one under an agreement', async () => {
  const { edit, apply, decide, draft, agree, agendaOf } = await openWork();
  const application = await apply('sara');
  await decide(application, 'accettata');
  await agree('sara', await draft(application));
  // Sara's agreement holds her to the morning, and no one else has been accepted, so the
  // announcement's new hours bring no entry of their own.
  await edit(afternoon);
  // Nobody comes at the new hours.
  expect(await agendaOf('company')).toEqual([a13th]);
  await decide(await apply('luca'), 'accettata');
  expect(await agendaOf('company')).toEqual([a13th, thatAfternoon]);
  expect([await agendaOf('sara'), await agendaOf('luca')]).toEqual([[a13th], [thatAfternoon]]);
  // This edit names just the place, so the hours fall back to the morning of the first publication
  // and Luca moves with them. The company sees the same hours twice: once from Sara's agreement,
  // once from the announcement.
  await edit({ location: 'Asti' });
  expect(await agendaOf('company')).toEqual([a13th, a13th]);
});

it('leaves the days that are over at the hours and in the place of then', async () => {
  const days = { date: '2027-01-13', date_end: '2027-01-15' };
  const { clock, id, edit, apply, decide, agendaOf, worker } = await openWork('flash', days);
  await decide(await apply('sara'), 'accettata');
  // The shift of the 13th ended at 11:00 UTC, so this first edit can touch the 14th and 15th
  // alone.
  clock.fix('2027-01-13T15:00:00Z');
  await edit({ ...days, ...afternoon, location: 'Asti' });
  // An hour before the shift of the 14th begins at 13:00 UTC. The second edit therefore still
  // reaches that day, and Asti is never shown: no day went by while it was the place.
  clock.fix('2027-01-14T12:00:00Z');
  await edit({ ...days, ...afternoon, time_end: '19:00', location: 'Alba' });
  const shown = [a13th, '14T13:00–18:00', '15T13:00–18:00'];
  expect([await agendaOf('sara'), await agendaOf('company')]).toEqual([shown, shown]);
  const range = { range_start: '2027-01-13T00:00:00Z', range_end: '2027-01-16T00:00:00Z' };
  const { events }: AgendaSnapshot = await (await worker('sara')).act('get_context_agenda', range);
  const own = events.filter(({ job_request_id }) => job_request_id === id);
  expect(own.map(({ location }) => location)).toEqual(['Torino, Lingotto', 'Alba', 'Alba']);
});

it('shows the day on which both sides have agreed, wherever the announcement moves', async () => {
  const { edit, apply, decide, draft, agree, application } = await openWork();
  const id = await apply('sara');
  await decide(id, 'accettata');
  await edit({ date: '2027-01-20' });
  await agree('sara', await draft(id, { date: '2027-01-20' }));
  // The first round repeats the agreed date and the second moves away from it. In both, the
  // application shows the agreed day and the 20 that `draft` writes as `unit_amount`, with no
  // changed job beside them.
  for (const date of ['2027-01-20', '2027-01-27']) {
    await edit({ date });
    const { job, changed_job } = await application('sara', id);
    expect([job.date, job.compensation_min, changed_job]).toEqual(['2027-01-20', 20, undefined]);
  }
});

it('says of a lapsed application whether it counts again', async () => {
  const { clock, db, runTasks, apply, inboxOf, company, id, read } = await openWork('career');
  await apply('sara');
  // Reads the revision before each command, since the commands and edits before it may have raised
  // it.
  const manage = async (action: string, more: object = {}) => {
    const { revision: expected_revision } = await read();
    return (await company()).act('manage_job_request', {
      ...{ action, job_id: id, expected_revision, ...more },
    });
  };
  // Expects exactly one open notice, so the inbox must hold nothing else that is still open when
  // this runs.
  const lapse = async () => {
    clock.advance(31 * day);
    runTasks();
    expect(await inboxOf('sara')).toMatchObject([{ title: 'Annuncio non confermato' }]);
  };
  await lapse();
  await manage('confirm_active', { mutation_id: crypto.randomUUID() });
  // The whole inbox is compared: the news of the confirmation has taken the place of the one about
  // the lapse, and does not stand beside it.
  expect(await inboxOf('sara')).toEqual([
    { title: 'Annuncio confermato', message: expect.stringContaining('di nuovo valida') },
  ]);
  // Empties the inbox for the second round, which ends with closing instead of confirming.
  db.run('DELETE FROM notification');
  await lapse();
  await manage('close');
  expect(await inboxOf('sara')).toMatchObject([{ title: 'Annuncio chiuso' }]);
});

it('reminds an author once of each end that a Flash job has had', async () => {
  const { clock, db, id, edit, runTasks } = await openWork();
  // Runs the tasks twice, so that a reminder sent at each run would show up as an extra row. The
  // result has one number per reminder, oldest first: 1 while it is open, 0 once archived.
  const reminders = () => {
    runTasks();
    runTasks();
    return db
      .all<{ waits: number }>(
        `SELECT archived_at IS NULL AS waits FROM notification
         WHERE type = 'flash_expiring' AND entity_id = ? ORDER BY rowid`,
        id,
      )
      .map(({ waits }) => waits);
  };
  // One hour before the shift begins.
  clock.fix('2027-01-13T06:00:00Z');
  expect(reminders()).toEqual([1]);
  // Puts the reminder away as its reader might. A later edit that leaves the end where it was must
  // not bring it back or send another.
  db.run("UPDATE notification SET archived_at = '2027-01-13' WHERE type = 'flash_expiring'");
  await edit({ title: 'Aiuto montatore' });
  expect(reminders()).toEqual([0]);
  await edit({ date: '2027-01-20' });
  expect(reminders()).toEqual([0]);
  clock.fix('2027-01-20T06:00:00Z');
  expect(reminders()).toEqual([0, 1]);
  // Moving the end once more archives the reminder for the 20th, which no longer holds. None for
  // the 21st is due yet.
  await edit({ date: '2027-01-21' });
  expect(reminders()).toEqual([0, 0]);
});

it('tells those who live near a Flash job where it is now', async () => {
  const { db, id, edit, apply } = await openWork();
  // Counts the notices about this job for whoever received them, so a second one to the same
  // person would lengthen the list.
  const waitsFor = async (location: string) => {
    await edit({ category: 'ristorazione', location });
    return db.all<{ waits: number }>(
      `SELECT archived_at IS NULL AS waits FROM notification
       WHERE type = 'flash_nearby' AND entity_id = ?`,
      id,
    );
  };
  expect(await waitsFor('Bologna, Porto')).toEqual([{ waits: 1 }]);
  // Another part of the same city keeps the one notice open, without a duplicate; Modena then
  // archives it.
  expect(await waitsFor('Bologna, Navile')).toEqual([{ waits: 1 }]);
  expect(await waitsFor('Modena')).toEqual([{ waits: 0 }]);
  // Once Sara has applied, the return to Bologna leaves the notice archived.
  await apply('sara');
  expect(await waitsFor('Bologna, Porto')).toEqual([{ waits: 0 }]);
});
