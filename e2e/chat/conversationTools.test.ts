/*
 * Exercises what surrounds plain text in a conversation: pictures, audio, pins, reports,
 * forwarding and shared posts or announcements. Many cases depend on timing, so the tests take
 * hold of it themselves: promises stay open until the test settles them, a decoder is made to
 * wait, and a controlled clock carries addresses past their minute. `forwardBehind` prepares the
 * hardest state, a forward queued behind a message that is still on its way, and two tests end it
 * differently. The requests that it holds need to be released by whoever called it.
 */
import { readFileSync, writeFileSync } from 'node:fs';
import {
  dropCall,
  expect,
  loseReply,
  navigate,
  type Page,
  press,
  setHidden,
  test,
  type World,
} from '../harness/index.ts';
import {
  act,
  attach,
  attachFile,
  conversationOf,
  field,
  message,
  messages,
  send,
  sendButton,
  wave,
} from './conversationSteps.ts';
import { rowOf } from './inboxSteps.ts';

/**
 * The path is resolved from this module, so it does not matter from which folder the tests are
 * started.
 */
const buffer = readFileSync(
  new URL('../../local-backend/seed/pictures/affresco.webp', import.meta.url),
);
const picture = { name: 'affresco.webp', mimeType: 'image/webp', buffer };

test('files that cannot be sent say why, and a photo survives the camera', async ({ world }) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path });
  // The first is an image in name only, as its bytes are all the letter "a". The third has
  // 22,020,096 bytes, just above the 20,971,520 that make 20 MB.
  const refusals = [
    ['testo.jpg', 100, 'Immagine non leggibile o formato non supportato'],
    ['film.mov', 100, 'I video non sono ancora supportati in chat.'],
    ['lungo.mp3', 21 * 2 ** 20, 'File troppo grande. Massimo 20 MB.'],
  ] as const;
  for (const [name, size, sentence] of refusals) {
    // From disk: handing the browser a buffer of this size takes many seconds.
    const file = test.info().outputPath(name);
    writeFileSync(file, Buffer.alloc(size, 'a'));
    // All three go through the entry for images, so the refusal has to come from the page and not
    // from the choice of entry.
    await attachFile(page, 'Scegli immagine', file);
    await expect(page.getByRole('alert')).toContainText(sentence);
    await expect(sendButton(page)).toBeDisabled();
  }

  const camera = page.waitForEvent('filechooser');
  await attach(page, 'Scatta foto');
  // The camera of a phone covers the page, which is therefore hidden while the file arrives. The
  // attachment must outlast that.
  await setHidden(page);
  await (await camera).setFiles(picture);
  await setHidden(page, false);
  // The picture must be prepared before sending, as the button stays disabled without something
  // ready to send.
  await expect(page.getByText('Pronto', { exact: true })).toBeVisible();
  await send(page, 'Ecco la volta');
  await message(page, 'Ecco la volta').getByRole('button', { name: 'Apri immagine' }).click();
  await press(page, 'Apri immagine a schermo intero');
  await press(page, 'Informazioni immagine');
  await expect(page.getByRole('dialog')).toContainText(/\d+ × \d+ px/);
  // The wheel enlarges it as two fingers do.
  await page.getByAltText('Anteprima').hover();
  // A negative distance turns the wheel upwards, which enlarges.
  await page.mouse.wheel(0, -500);
  // The first number of the matrix is the horizontal scale, here one and a half.
  await expect(page.getByAltText('Anteprima')).toHaveCSS('transform', /^matrix\(1\.5/);
});

test('a photo that was removed before it was ready does not take the next one with it', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path });
  // A handle keeps the `resolve` function inside the page, since a function cannot be carried over
  // to the test.
  const finishFirst = await page.evaluateHandle(() => {
    const { decode } = HTMLImageElement.prototype;
    const { promise, resolve } = Promise.withResolvers<void>();
    HTMLImageElement.prototype.decode = async function decodeLate() {
      if (this.src.startsWith('blob:')) {
        // The original is put back by the first picture from a blob, so that one alone waits. The
        // second decodes normally and is ready while the first still hangs.
        HTMLImageElement.prototype.decode = decode;
        await promise;
      }
      return decode.call(this);
    };
    return resolve;
  });
  await attachFile(page, 'Scegli immagine', { ...picture, name: 'prima.webp' });
  await press(page, 'Rimuovi allegato');
  await attachFile(page, 'Scegli immagine', { ...picture, name: 'seconda.webp' });
  await expect(page.getByText('Pronto', { exact: true })).toBeVisible();
  await finishFirst.evaluate(async (finish) => {
    finish();
    // The late picture gets half a second to do its damage. Without the pause the check below
    // would pass before anything could have happened.
    await new Promise((resolve) => setTimeout(resolve, 500));
  });
  await expect(page.getByText('seconda.webp')).toBeVisible();
});

test('an address lapses after a minute, but not while somebody looks or listens', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path, clock: true });
  // The recording has to be longer than the 150 seconds to which the player is moved below.
  await attachFile(page, 'File audio', wave(200));
  await sendButton(page).click();
  await press(page, 'Apri immagine');
  const image = page.getByAltText('Immagine condivisa in chat');
  // The address is kept to tell later whether the picture still uses it or has been given a new
  // one.
  const viewed = (await image.getAttribute('src'))!;
  await press(page, 'Apri immagine a schermo intero');
  const repair = await dropCall(page, 'chat-media', { only: 'get_url' });
  // The wait for the failed request begins before the clock moves, because that is what sets the
  // request off.
  const lost = page.waitForEvent('requestfailed', (one) => one.url().includes('chat-media'));
  await world.passTime(61_000);
  await lost;
  // The renewal failed, yet the picture being looked at stays on its old address and does not
  // vanish.
  await expect(page.getByAltText('Anteprima')).toHaveAttribute('src', viewed);
  await repair();
  // A few seconds are enough for another attempt, which now succeeds and brings a new address.
  await world.passTime(6000);
  await expect(page.getByAltText('Anteprima')).not.toHaveAttribute('src', viewed);
  await press(page, 'Chiudi immagine');

  const address = (await image.getAttribute('src'))!;
  await press(page, 'Ascolta audio');
  const audio = page.getByLabel('Audio ricevuto in chat');
  const position = () => audio.evaluate((player: HTMLAudioElement) => player.currentTime);
  await expect.poll(position).toBeGreaterThan(0);

  await world.passTime(61_000);
  // Nobody has the picture open any more, so it is withdrawn after its minute, while the audio
  // that is playing remains.
  await expect(image).toHaveCount(0);
  // The address itself has lapsed at the server too, not just disappeared from the page.
  expect((await page.request.get(address)).ok()).toBe(false);
  const first = await audio.getAttribute('src');
  await audio.evaluate((player: HTMLAudioElement) => {
    player.currentTime = 150;
    // A file this small was loaded at once: a larger one fails when it reads on.
    player.dispatchEvent(new Event('error'));
  });
  // The error makes the player fetch a new address. It must go on from where it was and not from
  // the beginning, so the position has to pass 150.
  await expect(audio).not.toHaveAttribute('src', first!);
  await expect.poll(position).toBeGreaterThan(150);

  // Whoever was in another application hears the rest.
  await setHidden(page);
  await expect(audio).toHaveCount(0);
  await setHidden(page, false);
  await press(page, 'Ascolta audio');
  // The player was removed while the page was hidden, so the position must have been kept
  // elsewhere to resume from it.
  await expect.poll(position).toBeGreaterThan(150);
});

test('a message is pinned, forwarded with its picture, and reported', { tag: '@sparing' }, async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path });
  // Holding the button down for 900 milliseconds is a long press, which opens the actions just as
  // Shift+F10 does.
  await message(page, 'Ti va bene?').locator('[data-bubble]').click({ delay: 900 });
  await press(page, 'Fissa');
  await expect(message(page, 'Ti va bene?').getByLabel('Fissato')).toBeVisible();
  await press(page, 'Opzioni conversazione');
  await press(page, 'Messaggi fissati');
  await page.getByLabel('Messaggi fissati').getByRole('button', { name: 'Ti va bene?' }).click();
  await expect(page.getByRole('dialog', { name: 'Info messaggio' })).toContainText('Consegnato');
  await press(page, 'Chiudi');

  // The mark is taken away on another device.
  const { call, acting } = world.as('giulia');
  // The call goes to the backend directly, with the identifiers read from the page, so the page
  // learns of the change only from outside.
  await call('manage_chat_message_actions', {
    ...acting,
    action: 'set_pinned',
    conversation_id: new URL(page.url()).searchParams.get('conversationId'),
    message_id: await message(page, 'Ti va bene?').getAttribute('data-message-id'),
    value: false,
    expected_revision: 1,
  });
  await expect(message(page, 'Ti va bene?').getByLabel('Fissato')).toHaveCount(0);

  await message(page, 'Bellissima').getByRole('button', { name: 'Segnala messaggio' }).click();
  // The report is stored although its reply is lost, so the second attempt is told that it exists
  // already. That counts as an answer, not as a failure.
  await loseReply(page, 'report_chat_message');
  await press(page, 'Invia segnalazione');
  await press(page, 'Riprova segnalazione');
  await expect(page.getByText('Questo profilo ha già segnalato il messaggio.')).toBeVisible();
  await press(page, 'Chiudi segnalazione');

  const forward = page.getByRole('dialog', { name: 'Inoltra messaggio' });
  await act(page, 'il prototipo della sedia', 'Inoltra');
  await forward.getByRole('button', { name: 'Luca Gattuso' }).click();
  // The first choice does not go through and the dialog stays open for another. It closes only
  // once the message has been forwarded.
  await press(page, 'Scegli nuovamente');
  await forward.getByRole('button', { name: 'Sara Conti' }).click();
  await expect(forward).toHaveCount(0);

  await press(page, 'Opzioni conversazione');
  await press(page, 'Elimina chat');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Elimina chat' }).click();
  await page.getByRole('button', { name: 'Apri conversazione con Sara Conti' }).click();
  // The conversation that the picture came from has just been deleted, so the forwarded one must
  // open without it.
  await message(page, 'il prototipo').getByRole('button', { name: 'Apri immagine' }).click();
  await expect(page.getByAltText('Immagine condivisa in chat')).toBeVisible();
});

/** Forwards something to Sara while another message to her is on its way. */
async function forwardBehind(world: World, meanwhile?: (page: Page) => Promise<void>) {
  const { path } = await conversationOf(world, 'giulia', 'sara');
  const { path: other, write } = await conversationOf(world, 'marco', 'giulia');
  await write('Da inoltrare');
  const page = await world.visit({ as: 'giulia', path });
  // The history must be loaded before the route below is added, so that the test begins from a
  // settled conversation.
  await messages(page).first().waitFor();
  const refusal = Promise.withResolvers<void>();
  await page.route('**/rpc/manage_chat_messages', async (route) => {
    // Other messages pass on to the next handler. Just the one with "Troppo" waits, and it is
    // answered with 413 when the caller calls `refuse`.
    if (!route.request().postData()?.includes('Troppo')) return route.fallback();
    await refusal.promise;
    return route.fulfill({ status: 413, json: {} });
  });
  await send(page, 'Troppo');
  await press(page, 'Torna alle conversazioni');
  // At this moment the message to Sara is under way and nothing has been forwarded yet, so a
  // caller can slip something in between.
  await meanwhile?.(page);
  await navigate(page, other);
  await act(page, 'Da inoltrare', 'Inoltra');
  const forward = page.getByRole('dialog', { name: 'Inoltra messaggio' });
  await forward.getByRole('button', { name: 'Sara Conti' }).click();
  // Returning only once the dialog says that it is sending guarantees that the forward is waiting
  // behind the held message.
  await forward.getByText('Invio…').waitFor();
  return { page, path, forward, refuse: refusal.resolve };
}

test('what is forwarded behind a message on its way arrives after it, be that one refused', async ({
  world,
}) => {
  const { page, path, forward, refuse } = await forwardBehind(world);
  refuse();
  // The refusal of the first message frees the queue instead of ending it, so the forward leaves
  // and its dialog closes.
  await expect(forward).toHaveCount(0);
  await navigate(page, path);
  await expect(message(page, 'Da inoltrare')).toBeVisible();
  // The refused text is offered again in the field of its own conversation.
  await expect(field(page)).toHaveValue('Troppo');
});

test('what goes with a deleted conversation before it left is not called forwarded', async ({
  world,
}) => {
  // The deletion is asked for first but held, so the forward still joins the queue of a
  // conversation that is about to go.
  const deletion = Promise.withResolvers<void>();
  const { forward, refuse } = await forwardBehind(world, async (page) => {
    await page.route('**/rpc/manage_chat_preferences', async (route) => {
      await deletion.promise;
      return route.fallback();
    });
    await rowOf(page, 'Sara Conti').getByRole('button', { name: 'Azioni conversazione' }).click();
    await page.getByRole('menuitem', { name: 'Elimina per me' }).click();
    // The menu and the confirmation use the same words, so the button is looked for inside the
    // alert.
    await page.getByRole('alertdialog').getByRole('button', { name: 'Elimina per me' }).click();
  });
  deletion.resolve();
  // The forward went with the conversation before it could leave, so the dialog must offer a new
  // choice instead of closing as if it had succeeded.
  await expect(forward.getByRole('button', { name: 'Scegli nuovamente' })).toBeVisible();
  // The held request is let go at the end, or its handler would be left waiting.
  refuse();
});

test('a shared post opens for whoever receives it', { tag: '@sparing' }, async ({ world }) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path });
  await attach(page, 'Condividi un post');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /Giulia Ferrero/ })
    .first()
    .click();
  await expect(page.getByText('Post pronto per la condivisione')).toBeVisible();
  await sendButton(page).click();
  await expect(page.getByRole('article', { name: 'Post condiviso' })).toBeVisible();

  // Marco opens the conversation after the post was sent, so he sees it purely as its receiver.
  const marco = await world.visit({ as: 'marco', path });
  await press(marco, 'Apri post condiviso');
  await expect(marco).toHaveURL(/\/Post\?id=/);
});

test('a shared announcement is read afresh, and opens its details', async ({ world }) => {
  const { path } = await conversationOf(world, 'giulia', 'marco');
  const page = await world.visit({ as: 'giulia', path });
  // The text is written before the attachment is chosen, and both must leave in one message.
  await field(page).fill('Guarda questo');
  await attach(page, 'Annuncio');
  await page.getByLabel('Tipo di opportunità').selectOption('career');
  await press(page, 'Cerca annunci');
  await page
    .getByRole('button', { name: /· Carriera$/ })
    .first()
    .click();
  await expect(page.getByText('Annuncio pronto per la condivisione')).toBeVisible();
  await sendButton(page).click();
  await expect(message(page, 'Guarda questo')).toBeVisible();

  // After loading again, the card can no longer draw on what the search had found and must read
  // the announcement itself.
  await page.reload();
  const card = messages(page).last().getByRole('article', { name: 'Annuncio condiviso' });
  // While the card is loading it is marked as busy. Joining both conditions makes the click wait
  // until the details are there.
  await card
    .getByRole('button', { name: /Carriera/ })
    .and(page.locator('[aria-busy=false]'))
    .click();
  await expect(page.getByRole('dialog')).toBeVisible();
});
