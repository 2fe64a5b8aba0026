/*
 * Puts the chat through lost networks, restarts, sign-outs and a deleted conversation, and checks
 * which messages reach the backend. Each text that a test sends begins with a digit, so `arrived`
 * can pick these out of the database and show their order, while the page assertions cover what
 * the sender sees meanwhile. The connection is cut only once the conversation stands on the page,
 * and a message has to show as waiting before the next disturbance, or the test would meet another
 * case than the one it names.
 */
import { readFileSync } from 'node:fs';
import {
  devices,
  dropCall,
  expect,
  hangCall,
  navigate,
  openPhoneShell,
  press,
  restart,
  setOffline,
  signIn,
  signOut,
  test,
  untilKept,
  type World,
} from '../harness/index.ts';
import {
  act,
  attachFile,
  conversationOf,
  field,
  message,
  send,
  wave,
} from './conversationSteps.ts';
import { rowOf } from './inboxSteps.ts';

const buffer = readFileSync(
  new URL('../../local-backend/seed/pictures/affresco.webp', import.meta.url),
);
const picture = { name: 'affresco.webp', mimeType: 'image/webp', buffer };

/**
 * The pattern wants one digit from 1 to 9, a space, then anything: '2 eccomi' counts, 'Ti va
 * bene?' does not. It reads the table across conversations, sorted by position, so comparing with
 * a full array proves order, absence and that nothing was sent twice.
 */
const arrived = (world: World) =>
  world.backend.db
    .all<{ content: string }>(
      `SELECT content FROM chat_message WHERE content GLOB '[1-9] *' ORDER BY position`,
    )
    .map(({ content }) => content);

for (const [device, open] of Object.entries(devices)) {
  test(`on ${device} messages pressed without a network go out when it is back, or wait to be pressed again`, async ({
    world,
  }) => {
    // Opened inside the test, so that devices share no stored state; `untilKept` needs the same
    // shell later.
    const shell = open();
    const { path } = await conversationOf(world, 'marco', 'giulia');
    const first = await world.visit({ as: 'giulia', path, shell });
    // Offline, the conversation could no longer be loaded, so it has to be there first.
    await expect(message(first, 'Ti va bene?')).toBeVisible();
    await setOffline(first);
    await send(first, '1 arrivo tra dieci minuti');
    // The field empties without a network, since the text has moved to the waiting messages.
    await expect(field(first)).toHaveValue('');
    await send(first, '2 anzi venti');
    await send(first, '3 mai detto');
    // Withdrawing is tried on a message that visibly waits, not on one still being added.
    await expect(message(first, '3 mai detto').getByLabel('In invio')).toBeVisible();
    await act(first, '3 mai detto', 'Non inviare');
    await expect(message(first, '3 mai detto')).toHaveCount(0);
    await press(first, 'Torna alle conversazioni');
    // The row tells the newest message still waiting: the third was withdrawn, so it is the
    // second.
    await expect(rowOf(first, 'Marco Bellandi')).toContainText('In attesa: 2 anzi venti');
    // Away from the chat, so the two messages must go out without their conversation being open.
    await navigate(first, '/Home');
    expect(arrived(world)).toEqual([]);
    await setOffline(first, false);
    await expect.poll(() => arrived(world)).toEqual(['1 arrivo tra dieci minuti', '2 anzi venti']);

    await navigate(first, path);
    // Exactly one: the waiting copy has to give way to the stored message, not stand beside it.
    await expect(message(first, '2 anzi venti')).toHaveCount(1);
    await attachFile(first, 'Scegli immagine', picture);
    await expect(first.getByText('Pronto', { exact: true })).toBeVisible();
    await setOffline(first);
    // The restart takes this page away, so whatever must outlive it goes through `untilKept`.
    await untilKept(first, shell, () => send(first, '4 sono qui'));
    await attachFile(first, 'File audio', wave(2));
    // This one is attached with the network already cut, so being ready does not depend on it.
    await expect(first.getByText('Pronto', { exact: true })).toBeVisible();
    await untilKept(first, shell, () => send(first, '5 dove sei?'));
    // Typed but not sent: a draft has to survive the restart as well as the messages.
    await untilKept(first, shell, () => field(first).fill('A dopo'));

    // The restart hands back another page, with a network again, and `first` is not used after it.
    const page = await restart(first, '/Messaggi');
    await expect(rowOf(page, 'Marco Bellandi')).toContainText('Non inviato: Audio · 5 dove sei?');
    await navigate(page, path);
    await expect(message(page, '4 sono qui').getByLabel('Non inviato')).toBeVisible();
    await expect(field(page)).toHaveValue('A dopo');
    // Time for a message to slip out by itself; only the first two may have arrived.
    await world.settle();
    expect(arrived(world)).toHaveLength(2);
    await press(page, 'Riprova invio');
    // Any of the three states proves the sending, as the other side may already have received or
    // read it.
    await expect(
      message(page, '5 dove sei?').getByLabel(/^(Inviato|Consegnato|Letto)$/),
    ).toBeVisible();
    // One press sends both, in the order they were written. Reading once is enough, since the
    // fifth already shows as sent and the fourth goes before it.
    expect(arrived(world).slice(2)).toEqual(['4 sono qui', '5 dove sei?']);
    // Newest first, so the audio of the fifth message precedes the picture of the fourth.
    const media = 'SELECT media_type FROM chat_message ORDER BY position DESC LIMIT 2';
    expect(world.backend.db.all(media)).toEqual([{ media_type: 'audio' }, { media_type: 'image' }]);
    await expect(message(page, '4 sono qui')).toHaveCount(1);
  });
}

test('a photo waits with its words, under the profile that pressed it, and goes with the sign-out', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', company: 'Ferrero Legno', path: '/Messaggi' });
  await rowOf(page, 'Sara Conti').getByRole('button').first().click();
  await attachFile(page, 'Scegli immagine', picture);
  await expect(page.getByText('Pronto', { exact: true })).toBeVisible();
  await setOffline(page);
  await send(page, '1 ecco il tavolo');
  await expect(message(page, 'Foto · 1 ecco il tavolo')).toBeVisible();
  // The picture has left the composer together with the words, or it would be attached to the next
  // message too.
  await expect(page.getByAltText('Anteprima allegato')).toHaveCount(0);
  await press(page, 'Torna alle conversazioni');
  await setOffline(page, false);
  await expect.poll(() => arrived(world)).toEqual(['1 ecco il tavolo']);
  // The author is stored as the company, the profile that was active when the message was pressed.
  const sent = world.backend.db.get(
    `SELECT media_type, author_type FROM chat_message WHERE content = '1 ecco il tavolo'`,
  );
  expect(sent).toEqual({ media_type: 'image', author_type: 'company' });

  await rowOf(page, 'Sara Conti').getByRole('button').first().click();
  // Only the sending is dropped, so that opening the conversation and reading it still work.
  await dropCall(page, 'manage_chat_messages', { only: '"send"' });
  await send(page, '2 mai partito');
  await expect(page.getByText('Invio non confermato.')).toBeVisible();
  await press(page, 'Torna alle conversazioni');
  await signOut(page);
  await press(page, 'Esci ed elimina');
  // The signed-out page has to stand before the database is read; the unconfirmed message was
  // deleted with the sign-out.
  await page.getByRole('heading', { name: /^Il lavoro comincia/ }).waitFor();
  expect(arrived(world)).toEqual(['1 ecco il tavolo']);
});

test('on a phone, whoever signs out while a message is on its way can write again afterwards', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'marco', 'giulia');
  const page = await world.visit({ as: 'giulia', path, shell: openPhoneShell('android') });
  await expect(message(page, 'Ti va bene?')).toBeVisible();
  // The call neither succeeds nor fails, which keeps the message on its way through the whole
  // sign-out.
  const repair = await hangCall(page, 'manage_chat_messages', { only: '"send"' });
  await send(page, '1 arrivo tra dieci minuti');
  await expect(page.getByText('Invio in corso…')).toBeVisible();
  await press(page, 'Torna alle conversazioni');
  await signOut(page);
  await press(page, 'Esci ed elimina');
  // Repaired only after signing out, so the old message cannot complete under the session it came
  // from.
  await repair();
  await signIn(page, 'giulia');
  await navigate(page, path);
  // Neither the old text nor its unfinished sending may block the field for the next sign-in.
  await expect(field(page)).toHaveValue('');
  await expect(page.getByText('Invio in corso…')).toHaveCount(0);
  await send(page, '2 eccomi');
  await expect.poll(() => arrived(world)).toEqual(['2 eccomi']);
});

test('what waited for a conversation that was deleted on another device goes only when pressed', async ({
  world,
}) => {
  const { path } = await conversationOf(world, 'marco', 'giulia');
  const page = await world.visit({ as: 'giulia', path });
  await expect(message(page, 'Ti va bene?')).toBeVisible();
  await setOffline(page);
  await send(page, '1 arrivo tra dieci minuti');
  await expect(field(page)).toHaveValue('');
  await press(page, 'Torna alle conversazioni');
  const { call, acting } = world.as('giulia');
  // The id comes from the query part of the path: from '/x?conversationId=7' the split leaves
  // 'conversationId=7', which yields '7'.
  const conversation_id = new URLSearchParams(path.split('?')[1]).get('conversationId');
  // Called outside the page, which is offline and learns of the deletion only on its return.
  await call('manage_chat_preferences', { ...acting, conversation_id, action: 'delete_for_me' });
  await setOffline(page, false);
  await expect(page.getByText(/^Messaggio in sospeso: la conversazione/)).toBeVisible();
  await expect(rowOf(page, 'Marco Bellandi')).toHaveCount(0);
  await world.settle();
  expect(arrived(world)).toEqual([]);

  // The conversation exists again, yet the message stays unsent until someone presses.
  await conversationOf(world, 'giulia', 'marco');
  await expect(rowOf(page, 'Marco Bellandi')).toContainText('Non inviato: 1 arrivo');
  await rowOf(page, 'Marco Bellandi').getByRole('button').first().click();
  await expect(message(page, '1 arrivo').getByLabel('Non inviato')).toBeVisible();
  await press(page, 'Riprova invio');
  await expect.poll(() => arrived(world)).toEqual(['1 arrivo tra dieci minuti']);
});
