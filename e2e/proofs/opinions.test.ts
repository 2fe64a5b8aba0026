/*
 * References and endorsements are played out between people who each have their own page on one
 * shared world. A step on one page is usually followed by waiting for its effect on another,
 * without a reload. Pages opened with blockSockets get no such news and learn of a change when
 * they are refused. Throughout, what was typed has to survive rereadings, lost answers and
 * refusals.
 */
import { changeConnection, connectAgain } from '../network/steps.ts';
import {
  expect,
  failCall,
  holdCall,
  navigate,
  nextReply,
  type Page,
  press,
  setOffline,
  test,
} from '../harness/index.ts';
import { button, disturb } from './steps.ts';

const path = '/ReferenzeProfessionali';
const words =
  'Sara ha guidato la cucina della nostra festa aziendale con calma e precisione, senza un solo ritardo.';

test('a reference outlives every trouble while it is written, and is shown while the two are connected', async ({
  world,
}) => {
  // slow() triples the time limit, which this long chain of steps over three pages needs.
  test.slow();
  const sara = await world.visit({ as: 'sara', path });
  await press(sara, 'Chiedi una referenza');
  await expect(sara.getByRole('radio', { name: /Davide Esposito/ })).toBeDisabled();
  await sara.getByRole('radio', { name: /Marco Bellandi/ }).check();
  await sara.getByLabel('Messaggio della richiesta').fill('Due righe sulla festa?');
  // The hold and the wait for the request are both set before the disturbance, or the rereading
  // could slip past them. The request is then sent while that older reading is still pending. Once
  // released, the late answer must not wipe out the new request, so the tab has to count 1.
  const release = await holdCall(sara, 'get_professional_references_data');
  const reading = sara.waitForRequest('**/get_professional_references_data');
  await disturb(world, 'sara');
  await reading;
  await press(sara, 'Invia richiesta');
  release();
  await sara.getByRole('tab', { name: 'Richieste · 1' }).click();

  const marco = await world.visit({ as: 'marco', path });
  await marco.getByRole('tab', { name: 'Da scrivere · 1' }).click();
  await press(marco, 'Scrivi referenza');
  const field = marco.getByLabel('Testo della referenza');
  const skills = marco.getByPlaceholder('Competenze separate da virgola');
  // Nine entries are one more than the limit of eight. The refusal must move the focus to this
  // field and bring its message into view, since the button pressed was another part of the form.
  await skills.fill('1, 2, 3, 4, 5, 6, 7, 8, 9');
  await field.fill(words);
  await press(marco, 'Invia referenza');
  await expect(skills).toBeFocused();
  await expect(marco.getByText('Sono 9 voci: tienine al massimo 8.')).toBeInViewport();
  // Split at the commas, this gives four pieces, two of them blank. The published reference later
  // shows 'BanchettiHACCP', the two real skills side by side, so blanks are dropped and not
  // counted.
  await skills.fill('Banchetti, , HACCP,');
  await field.focus();
  // The wait is created before the disturbance so that a quick reply is not missed. Awaiting it
  // before the next check shows that a rereading neither takes the focus away nor closes the
  // editor.
  const reread = nextReply(marco, 'get_professional_references_data');
  await disturb(world, 'marco');
  await reread;
  await expect(field).toBeFocused();
  await setOffline(marco);
  await setOffline(marco, false);
  // The failure leaves the page unsure whether the reference was sent. Sending therefore stays
  // disabled, with the text kept, until the references have been read again; this prevents a blind
  // second sending.
  await failCall(marco, 'manage_professional_reference', { times: 1 });
  await press(marco, 'Invia referenza');
  const sheet = marco.getByRole('dialog');
  await expect(sheet).toContainText('Esito non confermato.');
  await expect(field).toHaveValue(words);
  await expect(button(marco, 'Invia referenza')).toBeDisabled();
  await sheet.getByRole('button', { name: 'Aggiorna referenze' }).click();
  await press(marco, 'Invia referenza');
  await expect(marco.getByText('Nessuna referenza da scrivere')).toBeVisible();

  const giulia = await world.visit({ as: 'giulia', path: '/@saraconti' });
  await giulia.getByRole('tab', { name: /Esperienz/ }).click();
  // Seeing another reference first proves that the section has loaded, so Marco's can later appear
  // on a page that was already open.
  await expect(giulia.getByLabel('Referenza di Davide Esposito')).toBeVisible();
  await press(sara, 'Pubblica');
  const shown = giulia.getByLabel('Referenza di Marco Bellandi');
  await expect(shown).toContainText(words);
  await expect(shown).toContainText('BanchettiHACCP');

  // Publication alone does not keep a reference visible: it disappears for a third person too when
  // the connection behind it ends.
  await changeConnection(world, 'remove', 'marco', 'sara');
  await expect(shown).toBeHidden();
  await sara.getByRole('tab', { name: /Ricevute/ }).click();
  await expect(sara.getByText('Il collegamento non è più disponibile.')).toBeVisible();
});

test('of two tabs that decide on one reference the second is refused and learns the truth', async ({
  world,
}) => {
  // This tab hears nothing of the other's decision and so still offers the refusal after the
  // reference was accepted.
  const late = await world.visit({ as: 'giulia', path, blockSockets: true });
  const first = await world.visit({ as: 'giulia', path });
  // Both tabs must show the open request before either decides, or the second would have nothing
  // outdated to act on.
  for (const page of [late, first]) await page.getByRole('tab', { name: /Richieste/ }).click();
  await press(first, 'Accetta privata');
  await expect(first.getByRole('tab', { name: 'Ricevute · 2' })).toBeVisible();
  await press(late, 'Rifiuta');
  await press(late, 'Rifiuta referenza');
  await expect(late.getByRole('alert')).toContainText('Modifica non salvata.');
  // The button inside the alert brings the list up to date; the reference then stands as the first
  // tab left it, accepted and private.
  await late.getByRole('alert').getByRole('button').click();
  await late.getByRole('tab', { name: 'Ricevute · 2' }).click();
  await expect(late.getByLabel('Referenza di Irina Popescu')).toContainText('Privata');
});

test('who writes a reference is told when it is no longer wanted, and keeps the text', async ({
  world,
}) => {
  const giulia = await world.visit({ as: 'giulia', path });
  const ahmed = await world.visit({ as: 'ahmed', path });
  await giulia.getByRole('tab', { name: 'Da scrivere · 1' }).click();
  await press(giulia, 'Scrivi referenza');
  await giulia.getByLabel('Testo della referenza').fill(words);
  await ahmed.getByRole('tab', { name: 'Richieste · 1' }).click();
  await press(ahmed, 'Ritira richiesta');
  await expect(giulia.getByText('La richiesta non è più disponibile.')).toBeVisible();
  await press(ahmed, 'Chiedi una referenza');
  await ahmed.getByRole('radio', { name: /Giulia Ferrero/ }).check();
  await press(ahmed, 'Invia richiesta');
  await expect(giulia.getByRole('tab', { name: 'Da scrivere · 1' })).toBeVisible();
  // A new request from the same person does not open the editor by itself. When Giulia opens it,
  // the words written for the withdrawn request are there again.
  await expect(giulia.getByRole('dialog')).toHaveCount(0);
  await press(giulia, 'Scrivi referenza');
  await expect(giulia.getByLabel('Testo della referenza')).toHaveValue(words);
});

test.describe('who is refused learns the true reason, and keeps what was written', () => {
  // Without hints a page learns of the change only by its refusal.
  const late = { as: 'giulia', path, blockSockets: true };
  const text = (page: Page) => page.getByLabel('Testo della referenza');

  // Needs exactly one reference waiting to be written, as the tab's count is part of its name, and
  // leaves the text unsent.
  async function write(page: Page): Promise<void> {
    await page.getByRole('tab', { name: 'Da scrivere · 1' }).click();
    await press(page, 'Scrivi referenza');
    await text(page).fill(words);
  }

  test('when the two are no longer connected', async ({ world }) => {
    const giulia = await world.visit(late);
    await write(giulia);
    await changeConnection(world, 'remove', 'giulia', 'ahmed');
    // The strings merely say what each pass stands for. Both presses must end in the same reason
    // and leave the text alone, whether or not a call was made.
    for (const _press of ['refused by the backend', 'not even sent']) {
      await press(giulia, 'Invia referenza');
      await expect(giulia.getByRole('alert')).toContainText('Non siete più collegati');
      await expect(text(giulia)).toHaveValue(words);
    }
    // The reason goes with what it speaks of.
    await connectAgain(world, 'giulia', 'ahmed');
    // The first press after reconnecting clears the old notice; it takes the second to send the
    // reference.
    await press(giulia, 'Invia referenza');
    await expect(giulia.getByRole('alert')).toHaveCount(0);
    await press(giulia, 'Invia referenza');
    await expect(giulia.getByText('Referenza inviata')).toBeVisible();
  });

  test('also where it could not be read at once', async ({ world }) => {
    const giulia = await world.visit(late);
    await write(giulia);
    await changeConnection(world, 'remove', 'giulia', 'ahmed');
    // With no limit on times, the failure lasts until back() is called. The refusal arrives but
    // the rereading that would explain it fails, so the notice admits that the reason is unknown.
    // Its own button asks again once reading works.
    const back = await failCall(giulia, 'get_professional_references_data');
    await press(giulia, 'Invia referenza');
    const notice = giulia.getByRole('alert');
    await expect(notice).toContainText('Non sappiamo ancora perché');
    await back();
    await notice.getByRole('button').click();
    await expect(notice).toContainText('Non siete più collegati');
    await expect(text(giulia)).toHaveValue(words);
  });

  test('when another device was quicker', async ({ world }) => {
    const giulia = await world.visit(late);
    await write(giulia);
    // The second device can still open the same request, since the first has only a draft. It
    // sends first, which leaves the other page holding an outdated one.
    const other = await world.visit({ as: 'giulia', path });
    await write(other);
    await press(other, 'Invia referenza');
    await expect(other.getByText('Nessuna referenza da scrivere')).toBeVisible();
    await press(giulia, 'Invia referenza');
    await expect(giulia.getByRole('alert')).toContainText('già stata aggiornata');
    await expect(text(giulia)).toHaveValue(words);
  });

  // Two tests come from this loop. With sockets blocked, Marco must press send to learn of the
  // change; otherwise the alert has to appear without any press.
  for (const blockSockets of [true, false]) {
    const hears = blockSockets ? 'hears of it by the refusal' : 'hears of it at once';
    test(`when an endorsement was begun and the two are no longer connected (${hears})`, async ({
      world,
    }) => {
      const marco = await world.visit({ as: 'marco', path: '/@saraconti', blockSockets });
      await press(marco, 'Conferma competenze');
      const comment = marco.getByLabel('Osservazione sulla competenza');
      await comment.fill('Registri sempre in ordine.');
      await changeConnection(world, 'remove', 'sara', 'marco');
      if (blockSockets) await press(marco, 'Invia conferma');
      await expect(marco.getByRole('alert')).toContainText('Non siete più collegati');
    });
  }

  test('when the skill was removed', async ({ world }) => {
    const marco = await world.visit({ as: 'marco', path: '/@saraconti', blockSockets: true });
    await press(marco, 'Conferma competenze');
    await marco.getByLabel('Competenza da confermare').selectOption('HACCP');
    const comment = marco.getByLabel('Osservazione sulla competenza');
    await comment.fill('Registri sempre in ordine.');
    const { context_id } = world.as('sara').acting;
    // The skills are emptied directly in the database while Marco's form is open, so HACCP stays
    // selected there although the profile no longer has it.
    world.backend.db.update('worker_profile', context_id, { technical_skills: '[]' });
    await press(marco, 'Invia conferma');
    await expect(marco.getByRole('alert')).toContainText('non è più nel profilo');
    await expect(comment).toHaveValue('Registri sempre in ordine.');
  });
});

test('an endorsement is sent, accepted, made public and withdrawn', async ({ world }) => {
  const marco = await world.visit({ as: 'marco', path: '/@saraconti' });
  await press(marco, 'Conferma competenze');
  await marco.getByLabel('Competenza da confermare').selectOption('HACCP');
  await marco.getByLabel('Osservazione sulla competenza').fill('Registri sempre in ordine.');
  await press(marco, 'Invia conferma');
  // A locator is looked up afresh at each check, so this one also sees Sara's later decision
  // arrive on Marco's page.
  const sent = marco.getByLabel('Conferma HACCP');
  await expect(sent).toContainText('Da valutare · Privata');
  await expect(marco.getByLabel('Osservazione sulla competenza')).toHaveValue('');

  const sara = await world.visit({ as: 'sara', path: '/ProfiloLavoratore' });
  await sara.getByRole('tab', { name: 'Esperienza' }).click();
  await sara.getByRole('button', { name: /Conferme ricevute/ }).click();
  await press(sara, 'Accetta privata');
  await expect(sent).toContainText('Accettata · Privata');
  await press(sara, 'Rendi pubblica');
  const shown = marco.getByText('Confermata da Marco Bellandi');
  // Being attached means being in the document, visible or not; after the withdrawal the element
  // must be gone altogether, not just hidden.
  await expect(shown).toBeAttached();

  await press(marco, 'Ritira conferma');
  // Withdrawing also takes back the publication: the endorsement returns to private on Sara's
  // side.
  await expect(sara.getByLabel('Conferma HACCP')).toContainText('Ritirata · Privata');
  await expect(shown).not.toBeAttached();
});

test('who acts for a company is not asked to vouch for themselves', async ({ world }) => {
  const sent = { source_scope: 'connections', expected_revision: 0, request_message: '' };
  const { context_type, context_id } = world.companyOf('Ferrero Legno');
  // The company's context is passed under the author's names, so Giulia asks as herself for a
  // reference that her own company would write.
  const author = { author_context_type: context_type, author_context_id: context_id };
  const { call, acting } = world.as('giulia');
  await call('manage_professional_reference', { ...acting, ...sent, ...author, action: 'request' });

  const company = 'Ferrero Legno';
  const giulia = await world.visit({ as: 'giulia', company, path });
  await expect(giulia.getByText('È il tuo profilo')).toBeVisible();
  await expect(button(giulia, 'Scrivi referenza')).toHaveCount(0);
  await navigate(giulia, '/@giulia.ferrero');
  // The heading is awaited first, because counts of zero would also pass on a page that had not
  // loaded yet.
  await expect(giulia.getByRole('heading', { name: 'Fresatura CNC' }).first()).toBeVisible();
  await expect(button(giulia, 'Conferma competenze')).toHaveCount(0);
  await expect(button(giulia, 'Proponi una prova')).toHaveCount(0);

  // Marco acts for the same company and may write it, which shows that the request exists and that
  // Giulia alone is held back.
  const marco = await world.visit({ as: 'marco', company, path });
  await expect(button(marco, 'Scrivi referenza')).toBeEnabled();
});

test('a company’s owner finds what it has endorsed on its page', async ({ world }) => {
  const giulia = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/@saraconti' });
  await press(giulia, 'Conferma competenze');
  // Neither a skill nor a comment was entered: the form starts on a skill, and the comment may
  // stay empty.
  await press(giulia, 'Invia conferma');
  await expect(giulia.getByLabel('Conferma Pasta fresca')).toContainText('Ferrero Legno');
  await navigate(giulia, '/GestioneAzienda');
  await press(giulia, 'Conferme inviate');
  await press(giulia, 'Ritira conferma');
  // The lower case still matches, as a label given as plain text is compared without regard to
  // case unless exact is set.
  await expect(giulia.getByLabel('Conferma pasta fresca')).toContainText('Ritirata');
});
