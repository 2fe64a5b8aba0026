/*
 * Leaves text and files unsent, restarts the application and checks that they are back where they
 * were, and that what is sent arrives once. Three tests run for each entry of `devices`, and each
 * opens a shell of its own, which goes to the visit and to every untilKept. Whatever must outlive
 * a restart is wrapped in untilKept first. A restart hands back a page, and the steps after it
 * have to use that one. The last test does the same between two tabs.
 */
import { addPhotos, fullEditor, photo, postText, publishedPost } from '../composer/steps.ts';
import {
  attachFile,
  conversationOf,
  field,
  message,
  sendButton,
  wave,
} from '../chat/conversationSteps.ts';
import { rowOf } from '../chat/inboxSteps.ts';
import {
  devices,
  expect,
  loseReply,
  type Page,
  press,
  restart,
  setOffline,
  signOut,
  test,
  untilKept,
  waitForApplication,
} from '../harness/index.ts';
import { openTool, ownProfile, sheet } from '../worker-editor/ownProfile.ts';

const comment = (page: Page) => page.getByRole('textbox', { name: 'Scrivi un commento' });
const bio = (page: Page) => sheet(page).getByLabel('Presentazione professionale');

for (const [name, openDevice] of Object.entries(devices)) {
  test(`${name}: a message, a comment, their files and the profile's text stand where they were`, async ({
    world,
  }) => {
    const post = await publishedPost(world, 'marco', 'Chi passa in laboratorio?');
    const chat = await conversationOf(world, 'marco', 'giulia');
    const shell = openDevice();
    let page = await world.visit({ as: 'giulia', path: chat.path, shell });
    await untilKept(page, shell, () => attachFile(page, 'File audio', wave(2)));
    await page.getByText('Pronto', { exact: true }).waitFor();
    await untilKept(page, shell, () => field(page).fill('Arrivo tra dieci'));
    page = await restart(page, post.path);
    await untilKept(page, shell, () => comment(page).fill('Vengo anch’io'));
    // Listening starts before the press, since a chooser that opened earlier than that would be
    // missed.
    const picker = page.waitForEvent('filechooser');
    await press(page, 'Aggiungi immagine al commento');
    const picture = await photo(page, 40);
    await untilKept(page, shell, async () => (await picker).setFiles(picture));
    page = await restart(page, ownProfile);
    await openTool(page, 'Modifica');
    await untilKept(page, shell, () => bio(page).fill('Falegname da vent’anni'));

    // Goes to the page that is already open, so that the text in the sheet has to come from what
    // was kept.
    page = await restart(page, ownProfile);
    await openTool(page, 'Modifica');
    await expect(bio(page)).toHaveValue('Falegname da vent’anni');
    // By now the comment has been through two restarts and the message with its audio file through
    // three.
    await page.goto(post.path);
    await expect(comment(page)).toHaveValue('Vengo anch’io');
    await expect(page.getByAltText('Anteprima allegato')).toBeVisible();
    await page.goto(chat.path);
    await expect(field(page)).toHaveValue('Arrivo tra dieci');
    await expect(page.getByText('Pronto', { exact: true })).toBeVisible();
    await untilKept(page, shell, () => sendButton(page).click());
    await expect(message(page, 'Arrivo tra dieci')).toHaveCount(1);
    await expect(field(page)).toHaveValue('');
    const sent = `SELECT media_type FROM chat_message WHERE content = 'Arrivo tra dieci'`;
    // Comparing the whole list proves two things: the text and the audio went as one message, and
    // it was stored once, since a second copy would add a second row.
    await expect.poll(() => world.backend.db.all(sent)).toEqual([{ media_type: 'audio' }]);
    // What was sent must be gone from what is kept: the reload may bring back neither the text in
    // the field nor another copy of the message.
    await page.reload();
    await expect(message(page, 'Arrivo tra dieci')).toHaveCount(1);
    await expect(field(page)).toHaveValue('');
  });

  test(`${name}: a post comes back as its draft, and signing out asks before it goes`, async ({
    world,
  }) => {
    const shell = openDevice();
    const first = await world.visit({ as: 'giulia', path: '/Home', shell });
    await untilKept(first, shell, () => postText(first).fill('La scala è finita'));
    await untilKept(first, shell, async () => addPhotos(first, [await photo(first, 20)]));

    const page = await restart(first, '/Home');
    await page.getByRole('button', { name: 'Bozza salvata: apri menu' }).waitFor();
    await signOut(page);
    // Staying must cost nothing, so the draft is opened afterwards and has to hold both its text
    // and its one picture.
    await press(page, 'Resta');
    await press(page, 'Bozza salvata: apri menu');
    await press(page, 'Riprendi bozza');
    await expect(postText(page)).toHaveValue('La scala è finita');
    await expect(fullEditor(page).getByAltText('Anteprima immagine del post')).toHaveCount(1);
  });

  test(`${name}: a message whose answer was lost with the application is there once, and below it what was answered`, async ({
    world,
  }) => {
    const chat = await conversationOf(world, 'marco', 'giulia');
    const shell = openDevice();
    const first = await world.visit({ as: 'giulia', path: chat.path, shell });
    await untilKept(first, shell, () => field(first).fill('Arrivo tra dieci'));
    // Set only once the text is kept, just before the press. Nine times leaves room for repeated
    // tries to lose their reply as well.
    await loseReply(first, 'manage_chat_messages', { only: '"send"', times: 9 });
    await untilKept(first, shell, () => sendButton(first).click());
    await expect(message(first, 'Arrivo tra dieci')).toHaveCount(1);

    // Giulia is cut off before Marco answers, so his message has to come in after the restart.
    await setOffline(first);
    await chat.write('Ti aspetto');
    const page = await restart(first, '/Messaggi');
    // Whatever seems unsent shows only after a moment.
    await world.settle();
    // The row must show the newer answer, not the message of Giulia's that was left without a
    // reply.
    await expect(rowOf(page, 'Marco Bellandi')).toContainText('Ti aspetto');
    const next = await restart(page, chat.path);
    await expect(message(next, 'Arrivo tra dieci')).toHaveCount(1);
    await expect(message(next, 'Ti aspetto')).toBeVisible();
    await world.settle();
    await expect(next.getByRole('button', { name: 'Riprova invio' })).toHaveCount(0);
    await expect(field(next)).toHaveValue('');
  });
}

test('signing out asks for what another tab has yet to send, too', async ({ world }) => {
  const post = await publishedPost(world, 'marco', 'Chi passa in laboratorio?');
  const first = await world.visit({ as: 'giulia', path: post.path });
  // A page of the same context shares its storage with the first, which makes it a second tab of
  // the same person.
  const second = await first.context().newPage();
  await second.goto('/Aiuto');
  await waitForApplication(second);
  // This test opens no shell, hence the undefined.
  await untilKept(first, undefined, () => comment(first).fill('Vengo anch’io'));
  await second.bringToFront();
  await signOut(second);
  await press(second, 'Resta');
  await first.bringToFront();
  await expect(comment(first)).toHaveValue('Vengo anch’io');
  // The emptied field has to be kept as well. Until then the other tab would still find something
  // unsent and ask again.
  await untilKept(first, undefined, () => comment(first).clear());
  await second.bringToFront();
  await signOut(second);
  // Nobody presses an answer this time: the landing page must follow by itself.
  await second.getByRole('heading', { name: /^Il lavoro comincia/ }).waitFor();
});
