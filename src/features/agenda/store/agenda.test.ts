/*
 * Drives a real agenda store with a fake service through the gap between a saved command and the
 * read that follows it. The store is disposed inside that gap, and the kept forms are checked
 * before a new draft takes over the same keys.
 */
import { expect, it } from 'vitest';
import { keptForms } from '#core/data/keptForms.ts';
import type { AgendaService } from '../adapter/agenda.adapter.ts';
import { agendaMonthWindow, newEventPeriod } from '../adapter/clock.records.ts';
import { createAgendaStore } from './agenda.controller.ts';
import { draftKeysOf, formKeyOf } from './store.records.ts';

const acting = { context_type: 'worker', context_id: 'w1', expected_account_id: 'me' } as const;
const range = agendaMonthWindow('2027-01-05T00:00:00Z')!;

it('a saved event does not come back as a form for whoever leaves before it was read, nor closes their next', async () => {
  const agenda = { events: [], write_access: { can_manage_events: true } };
  const late = Promise.withResolvers<object>();
  // The first read is answered at once; the second, which follows the save, stays open until the
  // test resolves it.
  const answers = [Promise.resolve(agenda), late.promise];
  const service = {
    getAgenda: () => answers.shift(),
    createEvent: async () => ({}),
    subscribeAgendaEvents: () => () => {},
  } as unknown as AgendaService;
  const store = createAgendaStore({ service, acting, range });
  store.setActive(true);
  await expect.poll(() => store.getSnapshot().status).toBe('ready');

  const { draft, fields } = draftKeysOf(formKeyOf(acting));
  const write = (title: string) => {
    keptForms.set(draft, { draft: { typed: { action: 'create_event' }, over: null } });
    keptForms.set(fields, { title: { typed: title, over: '' } });
  };
  write('Consegna');
  const event = { ...newEventPeriod(range), title: 'Consegna' };
  // A new event always expects revision 0; any other number would end as a conflict before
  // anything is sent.
  const command = { action: 'create_event', event, expected_revision: 0 };
  const saving = store.mutate(command as unknown as Parameters<typeof store.mutate>[0]);
  // An empty queue means the second read has begun, so the event is already saved but not read
  // back.
  await expect.poll(() => answers).toEqual([]);
  store.dispose();
  expect([keptForms.get(draft), keptForms.get(fields)]).toEqual([undefined, undefined]);

  // The next form uses the same keys as the saved one. Since the store is disposed by now, mutate
  // has to answer false, or its caller would close this form.
  write('Rilievo');
  late.resolve(agenda);
  // The screen closes its form after a command that succeeds.
  expect(await saving).toBe(false);
});
