/*
 * Tests the agenda where pages, saves and stored copies can get out of step: two browsers, lost or
 * held calls, a hidden page, a restart, a change of profile and a new month. Most tests start a
 * draft or a save, disturb it at a chosen moment, and then check that the text is kept and the
 * event exists once. Cards are found by part of their text, within the month on show. Where a
 * count follows, that loose match is what reveals a duplicate.
 */
import {
  dropCall,
  expect,
  failCall,
  hangCall,
  holdCall,
  hour,
  loseReply,
  navigate,
  nextReply,
  press,
  recordCalls,
  restart,
  setHidden,
  test,
  untilKept,
} from '../harness/index.ts';
import { addEvent, awaitNewMonth, cardOf, path, visitOtherProfile } from './steps.ts';

// Runs before a page is opened. At 20:59 UTC on the last day of a month, three hours more is 23:59
// and nothing happens; at 21:00 the sum falls in the next month, and the clock is moved on.
test.beforeEach(({ world }) => awaitNewMonth(world));

test('two browsers stay in step, and a refused edit keeps its text', async ({ world }) => {
  const [one, other] = await Promise.all([
    world.visit({ as: 'sara', path }),
    world.visit({ as: 'sara', path }),
  ]);
  // This draft is open while the other browser adds an event. Neither the incoming event nor the
  // way to the news and back may empty it.
  await press(other, 'Nuovo evento');
  await other.getByLabel('Titolo').fill('A metà');
  await addEvent(one, 'Rilievo');
  await expect(cardOf(other, 'Rilievo')).toBeVisible();
  await navigate(other, '/News');
  await expect(other.getByRole('heading', { name: 'Notizie sul lavoro' })).toBeVisible();
  await navigate(other, path);
  await expect(other.getByLabel('Titolo')).toHaveValue('A metà');
  await press(other, 'Chiudi bozza');
  await press(other, 'Scarta');

  // Both browsers open the same event before either saves, so the second save rests on an outdated
  // state. `as const` keeps each pair a tuple, with a page first and a title second.
  for (const [page, title] of [
    [one, 'Rilievo primo'],
    [other, 'Rilievo secondo'],
  ] as const) {
    await cardOf(page, 'Rilievo').getByRole('button', { name: 'Modifica evento' }).click();
    await page.getByLabel('Titolo').fill(title);
  }
  await press(one, 'Salva evento');
  // Makes sure that the first save is done before the second is tried. Otherwise it would be open
  // which of the two is refused.
  await expect(cardOf(other, 'Rilievo primo')).toBeVisible();
  await press(other, 'Salva evento');
  await other.getByRole('alert').getByRole('button', { name: 'Ricarica agenda' }).click();
  // The title isn't typed again: the save after this has to carry 'Rilievo secondo', kept through
  // the refusal and the reload.
  await press(other, 'Usa lo stato ricaricato');
  await press(other, 'Salva evento');

  const edit = cardOf(other, 'Rilievo secondo').getByRole('button', { name: 'Modifica evento' });
  await edit.click();
  await other.getByLabel('Descrizione').fill('Portare il metro');
  // The event is deleted under an open edit. The edit can't change it any longer, so saving makes
  // a new event with the typed description.
  await cardOf(one, 'Rilievo secondo').getByRole('button', { name: 'Elimina evento' }).click();
  await press(one, 'Conferma eliminazione');
  await expect(other.getByRole('alert')).toContainText('diventa un nuovo evento');
  await press(other, 'Salva evento');
  await expect(cardOf(one, 'Portare il metro')).toBeVisible();
  await expect(cardOf(other, 'Portare il metro')).toBeFocused();
});

test('what was typed is laid over the availability that another browser has saved', async ({
  world,
}) => {
  const editor = { name: 'Modifica disponibilità settimanale' };
  const [one, other] = await Promise.all([
    world.visit({ as: 'giulia', path }),
    world.visit({ as: 'giulia', path }),
  ]);
  for (const page of [one, other]) await press(page, 'Modifica disponibilità');
  // Remembers the starting value because the click below only flips it. The final check expects
  // the opposite, whichever value that was.
  const isPublic = await other.getByLabel('Riepilogo pubblico').isChecked();
  await one.getByLabel('Riepilogo pubblico').click();
  await press(one, 'Aggiungi fascia');
  await one.getByRole('group', { name: 'Fascia 2' }).getByLabel('Giorno').selectOption('Martedì');
  await other.getByLabel('Preavviso in ore').fill('12');
  await press(other, 'Aggiungi fascia');
  await other.getByRole('group', { name: 'Fascia 2' }).getByLabel('Giorno').selectOption('Venerdì');
  // This save has to finish first, as the hidden editor shows, so that the other browser's save
  // meets a changed availability.
  await press(one, 'Salva disponibilità');
  await expect(one.getByRole('region', editor)).toBeHidden();

  await press(other, 'Salva disponibilità');
  await expect(other.getByRole('alert')).toContainText('La disponibilità è cambiata.');
  await other.getByRole('alert').getByRole('button', { name: 'Ricarica agenda' }).click();
  await press(other, 'Usa lo stato ricaricato');
  // The slots of both sides are put together: Lunedì was there before, Martedì comes from the
  // first browser and Venerdì from the second, though both added theirs as 'Fascia 2'. The notice
  // typed here and the summary switched there survive as well.
  await expect(other.getByLabel('Giorno').locator('option:checked')).toHaveText([
    'Lunedì',
    'Martedì',
    'Venerdì',
  ]);
  await expect(other.getByLabel('Preavviso in ore')).toHaveValue('12');
  await expect(other.getByLabel('Riepilogo pubblico')).toBeChecked({ checked: !isPublic });
  await press(other, 'Salva disponibilità');
  await expect(other.getByRole('region', editor)).toBeHidden();
});

test('a lost reply makes one event, and equal slots are refused', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path });
  await loseReply(page, 'manage_context_agenda');
  await addEvent(page, 'Consegna');
  await expect(page.getByRole('button', { name: 'Riprova lo stesso salvataggio' })).toBeVisible();
  // The unconfirmed save has to outlast a change of profile, with its title and its retry button.
  await visitOtherProfile(page);
  await expect(page.getByLabel('Titolo')).toHaveValue('Consegna');
  await press(page, 'Riprova lo stesso salvataggio');
  await expect(page.getByRole('region', { name: 'Nuovo evento' })).toBeHidden();
  // The first attempt had reached the backend, so a retry treated as a new save would give two
  // cards.
  await expect(cardOf(page, 'Consegna')).toHaveCount(1);

  await press(page, 'Modifica disponibilità');
  // The added slot starts out equal to the existing one, and saving it unchanged is refused.
  // Another day is enough to make it distinct; its hours stay as they were proposed.
  await press(page, 'Aggiungi fascia');
  await press(page, 'Salva disponibilità');
  await expect(page.getByRole('alert')).toContainText('fasce distinte');
  const second = page.getByRole('group', { name: 'Fascia 2' });
  await second.getByLabel('Giorno').selectOption('Martedì');
  await second.getByLabel('Abilitata').check();
  await press(page, 'Salva disponibilità');
  await expect(page.getByText('Martedì 09:00–17:00 · Ibrido')).toBeVisible();
});

test('an event that is saved in the moment when the page comes to rest is saved on return', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path });
  await press(page, 'Nuovo evento');
  await page.getByLabel('Titolo').fill('Consegna');
  // The page is hidden before the press, so the save remains pending and completes only when the
  // page is shown again.
  await setHidden(page);
  await press(page, 'Salva evento');
  await expect(page.getByText('Salvataggio in corso…')).toBeVisible();
  await setHidden(page, false);
  await expect(cardOf(page, 'Consegna')).toHaveCount(1);
  await expect(page.getByRole('region', { name: 'Nuovo evento' })).toBeHidden();
});

test('an event is there once, whether the application ended before its save arrived or right after', async ({
  world,
}) => {
  const first = await world.visit({ as: 'giulia', path });
  // The save never reaches the backend. The fault belongs to this page, so the retry after the
  // restart gets through.
  await dropCall(first, 'manage_context_agenda');
  await untilKept(first, undefined, () => addEvent(first, 'Rilievo'));
  const second = await restart(first, path);
  await press(second, 'Riprova lo stesso salvataggio');
  await expect(cardOf(second, 'Rilievo')).toBeVisible();

  // Reads get no answer from here on. The save below is answered, but the page can't confirm it by
  // reading the agenda again before the restart.
  await hangCall(second, 'get_context_agenda');
  await press(second, 'Nuovo evento');
  await untilKept(second, undefined, () => second.getByLabel('Titolo').fill('Consegna'));
  await untilKept(second, undefined, async () => {
    // Must be set up before the press, or a quick reply could pass before anyone waits for it.
    const reply = nextReply(second, 'manage_context_agenda');
    await press(second, 'Salva evento');
    await reply;
  });
  const third = await restart(second, path);
  await expect(cardOf(third, 'Consegna')).toHaveCount(1);
  await expect(cardOf(third, 'Rilievo')).toHaveCount(1);
  // Gives late work time to finish. A draft brought back wrongly would show its save button only
  // after a moment, and a count of 0 taken too early would miss it.
  await world.settle();
  await expect(third.getByRole('button', { name: 'Salva evento' })).toHaveCount(0);
});

test('an event that is saved during a read is saved also when that read fails', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path });
  await press(page, 'Nuovo evento');
  await page.getByLabel('Titolo').fill('Consegna');
  // Lets earlier reads end first. The single failure set next would otherwise be spent on one of
  // them.
  await world.settle();
  await failCall(page, 'get_context_agenda', { times: 1 });
  // Holds the read on its way, which leaves time to press save during it. Calling `fail` lets it
  // go on into the failure prepared above.
  const fail = await holdCall(page, 'get_context_agenda');
  await press(page, 'Ricarica agenda');
  await press(page, 'Salva evento');
  await expect(page.getByText('Salvataggio in corso…')).toBeVisible();
  fail();
  await expect(cardOf(page, 'Consegna')).toHaveCount(1);
  await expect(page.getByRole('region', { name: 'Nuovo evento' })).toBeHidden();
});

test('an edit in another month is no new event after a change of profile', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path });
  await press(page, 'Mese successivo');
  await addEvent(page, 'Trasloco');
  await cardOf(page, 'Trasloco').getByRole('button', { name: 'Modifica evento' }).click();
  await page.getByLabel('Titolo').fill('Trasloco intero');
  await visitOtherProfile(page);
  // The month is not chosen again: the page has to come back to the one that holds the edited
  // event.
  await expect(cardOf(page, 'Trasloco')).toBeVisible();
  await press(page, 'Salva evento');
  await expect(cardOf(page, 'Trasloco intero')).toBeVisible();
  // 'Trasloco' also matches 'Trasloco intero'. Had the edit been saved as a new event, two cards
  // would be counted.
  await expect(cardOf(page, 'Trasloco')).toHaveCount(1);
});

test('without the backend the month’s busy times stay, without titles', async ({ world }) => {
  const page = await world.visit({ as: 'sara', path });
  await addEvent(page, 'Riservato');
  await expect(cardOf(page, 'Riservato')).toBeVisible();
  await press(page, 'Ricarica agenda');
  await expect(page.getByText('Nessun collegamento attivo')).toBeVisible();
  const timesOn = (clock: RegExp) => cardOf(page, 'Riservato').getByText(clock).textContent();
  // Joined without a space, as the saved copy shows the two times one after the other, right
  // behind 'Occupato'.
  const times = `${await timesOn(/ora italiana$/)}${await timesOn(/UTC$/)}`;
  const reads = recordCalls(page, 'get_context_agenda');
  // Does nothing in the first round, where no failure has been set yet. Later rounds use it to
  // undo the failure of the round before.
  let repair = async () => {};
  // The copy is saved a moment after the agenda shows: whoever reloads sooner finds the one before.
  await expect(async () => {
    await repair();
    await page.reload();
    await expect(cardOf(page, 'Riservato')).toBeVisible();
    repair = await failCall(page, 'get_context_agenda');
    // Empties the array in place, because the recorder goes on adding to this same one. Only reads
    // after the next reload are counted.
    reads.length = 0;
    await page.reload();
    const copy = page.locator('[aria-label="Impegni precedenti"]');
    // The limit ends a round that found the older copy, so that `toPass` can begin another.
    await expect(copy).toContainText(`Occupato${times}`, { timeout: 15_000 });
  }).toPass();
  await expect(page.getByText('Riservato')).toHaveCount(0);
  await expect(page.getByText('La copia salvata resta in sola lettura.')).toBeVisible();
  // The channel reads once more when it has joined, and would bring the agenda back by itself.
  await expect.poll(() => reads.length).toBeGreaterThan(1);
  await expect(page.getByRole('button', { name: 'Verifica Agenda aggiornata' })).toBeEnabled();
  await repair();
  await press(page, 'Verifica Agenda aggiornata');
  await expect(cardOf(page, 'Riservato')).toBeVisible();
});

test('the card on the profile leads to the agenda, and still stands on return', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: '/ProfiloLavoratore' });
  const card = page.getByRole('region', { name: 'La tua Agenda' });
  // The saved copy, which may still cover the page on return, has such a tab too.
  const live = page.getByRole('region', { name: 'Editor proprietario lavoratore' });
  const tab = live.getByRole('tab', { name: 'Disponibilità' });
  await tab.click();
  await expect(card).toContainText('Sopralluogo per una libreria');
  await card.getByRole('button', { name: 'Apri' }).click();
  await expect(page.getByRole('heading', { name: 'I tuoi impegni' })).toBeVisible();
  await navigate(page, '/ProfiloLavoratore');
  // The tab has to be opened again after the return. Both locators are looked up anew, so they
  // serve for the new page too.
  await tab.click();
  // The demo world may have been made before midnight.
  await expect(card).toContainText(/Domani|Oggi/);
});

test('an agenda left open shows the month that has begun, and a new event’s end follows its start', async ({
  world,
}) => {
  const page = await world.visit({ as: 'sara', path, clock: true });
  // Takes the time from the page, whose clock is moved by the test, and words the month by UTC as
  // the agenda does.
  const presentMonth = async () => {
    const inWords = { month: 'long', year: 'numeric', timeZone: 'UTC' } as const;
    return new Date(await page.evaluate(() => Date.now())).toLocaleDateString('it-IT', inWords);
  };
  const shown = page.getByRole('navigation', { name: 'Mese dell’agenda' });
  await expect(shown).toContainText(await presentMonth());
  // No month is longer than 31 days, so this reaches a later one from whatever day the test
  // starts.
  await world.passTime(31 * 24 * hour);
  // The jump may land in the last hours of a month again: 30 March at 22:00 UTC becomes 30 April
  // at 22:00.
  await awaitNewMonth(world);
  await expect(shown).toContainText(await presentMonth());

  await press(page, 'Nuovo evento');
  const [start, end] = [page.getByLabel('Inizio UTC'), page.getByLabel('Fine UTC')];
  // Keeps the year and month with their hyphens: '2031-05-14T09:00' gives '2031-05-'. The days 27
  // and 28 added below exist in all months.
  const day = (await start.inputValue()).slice(0, 8);
  await start.fill(`${day}27T15:00`);
  await expect(end).toHaveValue(new RegExp(`^${day}27T16:00`));
  // Until now the end stood one hour after the start, 16:00 for 15:00. Once set by hand it keeps
  // its time: an earlier start on the same day leaves it alone, and a start on the 28th moves only
  // its date, to the 28th at 18:30.
  await end.fill(`${day}27T18:30`);
  await start.fill(`${day}27T14:00`);
  await expect(end).toHaveValue(new RegExp(`^${day}27T18:30`));
  await start.fill(`${day}28T14:00`);
  await expect(end).toHaveValue(new RegExp(`^${day}28T18:30`));
  await page.getByLabel('Titolo').fill('Consegna');
  await press(page, 'Salva evento');
  await expect(cardOf(page, 'Consegna')).toBeVisible();
});
