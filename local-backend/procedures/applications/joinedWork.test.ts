/*
 * Checks which days, hours and sums a person is held to when accepted after multi-day work has
 * begun, or when the employer edits the work after people applied. The tests start from the same
 * five days, move the clock or edit the job between applying and accepting, and then compare
 * agenda, inbox and agreement terms. The order of those steps is what is being tested, since
 * acceptance is judged by the clock at that moment.
 */
import { expect, it } from 'vitest';
import { openWork } from './work.fixtures.ts';

const pay = (compensation_period: string, sum: number) => ({
  ...{ compensation_period, compensation_min: sum, compensation_max: sum },
});
const [first, last] = ['2027-01-13', '2027-01-17'];
/**
 * Agenda hours are in UTC: a shift entered as 18:00 in January shows here as 17:00.
 */
const shifts = (...days: number[]) => days.map((day) => `${day}T07:00–11:00`);

/** Five days of work, with an agreement on all that the employer is offered for it. */
async function openFiveDays(paid: object) {
  const work = await openWork('Flash by the day', { date: first, date_end: last, ...paid });
  async function agreeOn(application_id: string, change: object = {}) {
    const company = await work.company();
    const { items } = await company.act('manage_work_agreements', { action: 'eligible' });
    const { job } = items.find(({ id }: { id: string }) => id === application_id);
    // The draft defaults to the start date and pay listed for this application, so a test passes
    // in `change` only what should differ.
    const { date, compensation_min: unit_amount } = job;
    const id = await work.draft(application_id, { date, unit_amount, ...change });
    const reply = await company.act('manage_work_agreements', { action: 'get', agreement_id: id });
    // A refused draft gives a status code instead of an id. No agreement is found under it, so the
    // code itself is returned, and callers can expect 409 or 400.
    return reply.agreement?.terms ?? id;
  }
  return { ...work, agreeOn };
}

it.each([
  ['by the day', pay('daily', 100)],
  ['as a whole', pay('total', 500)],
])(
  'books and pays nobody for days that were over when they were accepted: %s',
  async (_how, paid) => {
    const { clock, db, apply, decide, edit, agreeOn, ...work } = await openFiveDays(paid);
    const { agendaOf, inboxOf, application } = work;
    const sara = await apply('sara');
    await decide(sara, 'accettata');
    // An hour before the shift of the 15th starts, so that day still counts while the 13th and
    // 14th are over.
    clock.fix('2027-01-15T06:00:00Z');
    const luca = await apply('luca');
    await decide(luca, 'accettata');
    // As of somebody who was accepted before anybody thought of it.
    const nadia = await apply('nadia');
    await decide(nadia, 'accettata');
    // With no joining day and Sara's terms copied over, Nadia must be treated as present for all
    // five days, though she was accepted on the 15th.
    db.run(
      `UPDATE job_application SET joined_on = NULL, (terms, told) = (
         SELECT terms, told FROM job_application WHERE id = ?) WHERE id = ?`,
      ...[sara, nadia],
    );

    expect(await agendaOf('luca')).toEqual(shifts(15, 16, 17));
    // `[^C]+$` allows no capital C after the dates, so a "Cambiato" notice would fail the match.
    expect((await inboxOf('luca'))[0]!.message).toMatch(/»: ven 15 [^C]+ dom 17 [^C]+$/);
    expect((await application('luca', luca)).changed_job).toBeUndefined();
    for (const login of ['sara', 'nadia']) {
      expect(await agendaOf(login)).toEqual(shifts(13, 14, 15, 16, 17));
    }
    const sumOf = async (id: string) => (await agreeOn(id)).total_amount;
    expect([await sumOf(sara), await sumOf(nadia)]).toEqual([500, 500]);
    expect(await agreeOn(luca, { date: first })).toBe(409);

    const longer = { date: first, date_end: '2027-01-18', ...paid };
    // Six days at 120 a day, or 600 in total.
    await edit({ ...longer, ...pay(paid.compensation_period, paid.compensation_min * 1.2) });
    expect(await agendaOf('luca')).toEqual(shifts(15, 16, 17, 18));
    expect((await inboxOf('luca')).at(-1)!.message).toContain('Quando: prima ven 15 ');
    // The agreement still follows what Luca accepted: three days at 100, or 500 × 3/5, make 300.
    // The added day and the raise are left out.
    expect(await agreeOn(luca)).toMatchObject({
      date: '2027-01-15',
      date_end: last,
      total_amount: 300,
    });
  },
);

it('expects whoever joins in the evening of a day whose morning was worked', async () => {
  const { clock, apply, decide, edit, agendaOf, inboxOf } = await openFiveDays(pay('daily', 100));
  await decide(await apply('sara'), 'accettata');
  const luca = await apply('luca');
  clock.fix('2027-01-13T12:00:00Z');
  const evening = { time_start: '18:00', time_end: '22:00' };
  await edit({ date: first, date_end: last, ...evening });
  await decide(luca, 'accettata');
  expect((await inboxOf('luca')).at(-1)!.message).toMatch(
    /Cambiato dopo l’invio\. Orario: [^.]+\.$/,
  );
  const later = [14, 15, 16, 17].map((day) => `${day}T17:00–21:00`);
  // Sara keeps the morning she already worked on the 13th; only her later days move to the
  // evening.
  expect(await agendaOf('sara')).toEqual([...shifts(13), ...later]);
  expect(await agendaOf('luca')).toEqual(['13T17:00–21:00', ...later]);
});

it.each([
  ['the same sum for more days', pay('total', 500), '2027-01-23', 1100],
  ['pay by the day', pay('daily', 90), '2027-01-23', 1100],
  ['a smaller sum for fewer days', pay('total', 200), '2027-01-14', 200],
  ['the same sum for fewer days', pay('total', 500), '2027-01-14', 500],
  ['a smaller sum for as many days', pay('total', 200), last, 500],
])('counts a total sum for the days that it was named for: now %s', async (...row) => {
  const [, paid, date_end, sum] = row;
  const { apply, decide, edit, agreeOn, inboxOf } = await openFiveDays(pay('total', 500));
  const [waiting, taken] = [await apply('luca'), await apply('sara')];
  await decide(taken, 'accettata');
  await edit({ date: first, date_end, ...paid });
  // The offer works out at 100 a day, so eleven days make 1100, above the 990 that 90 a day would
  // give. The message mentions proportion only where the sum differs from the edited figure.
  const isKept = sum !== paid.compensation_min;
  for (const login of ['luca', 'sara']) {
    const { message } = (await inboxOf(login)).at(-1)!;
    expect(message.includes('in proporzione ai giorni')).toBe(isKept);
  }
  const { job } = (await decide(waiting, 'accettata')).application;
  expect(job).toMatchObject({ date_end, ...pay('total', sum) });
  // Whoever was accepted before can agree on the new days, for no less either.
  expect(await agreeOn(taken, { date_end, unit_amount: sum - 1 })).toBe(400);
  expect(await agreeOn(taken, { date_end, unit_amount: sum })).toMatchObject({ date_end });
});
