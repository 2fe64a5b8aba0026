/*
 * Checks the signs that something is unread: the mark on the Messaggi tab, the one on the archive,
 * and the line above new messages in a chat. Messages are written and preferences changed mostly
 * through the backend, as if from elsewhere, and the page has to follow. The first test runs once
 * for each device, which brings its own way to look at the mark. The last one checks that a
 * deletion made for a company asks first and names the company.
 */
import type { Page } from '@playwright/test';
import {
  actAs,
  desktop,
  expect,
  navigate,
  openPhoneShell,
  openTabBar,
  press,
  tabBar,
  test,
  type World,
} from '../harness/index.ts';
import { act, conversationOf, log, message } from './conversationSteps.ts';
import { rowOf } from './inboxSteps.ts';

/**
 * The mark has no name to be found by here, so it is located by its colour class inside the tab's
 * link.
 */
const markOf = (page: Page) =>
  tabBar(page).getByRole('link', { name: 'Messaggi' }).locator('.bg-danger-fill');

/** Somebody who leaves at once has read nothing. */
const untilRead = (world: World, text: string) =>
  expect
    .poll(() => world.backend.db.get('SELECT read_at FROM chat_message WHERE content = ?', text))
    .not.toMatchObject({ read_at: null });

/**
 * On these devices the mark is an element of the page, so true means one match and false means
 * none. The check retries until that holds.
 */
const onPage = (page: Page, isThere: boolean) => expect(markOf(page)).toHaveCount(isThere ? 1 : 0);
/**
 * The entries are functions, so a shell and its tab bar are made inside the test that uses them
 * and no state passes from one test to the next.
 */
const devices = {
  'a browser': () => ({ shell: undefined, expectMark: onPage }),
  'an Android phone': () => ({ shell: openPhoneShell('android'), expectMark: onPage }),
  'an iPhone': () => {
    const bar = openTabBar();
    return {
      shell: openPhoneShell('ios', { VeskNativeTabBar: bar.operations }),
      // Here the tab bar lies outside the page, so its recorded state is polled instead. The page
      // is accepted only to keep the same signature as `onPage`.
      expectMark: (_page: Page, isThere: boolean) => expect.poll(bar.isMarked).toBe(isThere),
    };
  },
};

for (const [device, open] of Object.entries(devices)) {
  test(`on ${device} the tab says that somebody has written, until it is read`, async ({
    world,
  }) => {
    const { shell, expectMark } = open();
    const giulia = world.as('giulia');
    const withSara = await conversationOf(world, 'sara', 'giulia');
    const withMarco = await conversationOf(world, 'marco', 'giulia');
    // Calls the backend as Giulia without touching the page, just as a second device would.
    // Without a second argument it acts on the conversation with Sara.
    const prefer = (action: string, { id } = withSara) =>
      giulia.call('manage_chat_preferences', { ...giulia.acting, conversation_id: id, action });

    const page = await world.visit({ as: 'giulia', path: '/Home', shell });
    await expectMark(page, true);
    // Read on another device.
    await prefer('mark_read', withMarco);
    // One chat marked as read is enough to clear the mark, so Marco's was the one that caused it.
    // From here on the mark depends on Sara's.
    await expectMark(page, false);

    await withSara.write('Ci sei?');
    await expectMark(page, true);
    // A backend that does not say what waits has only its notices to go by.
    const isSparing = test.info().project.name === 'sparing';
    // A muted or archived conversation must not raise the mark, though its message is still
    // unread. Undoing each step brings the mark back, so the next one starts from a marked tab.
    if (!isSparing) {
      await prefer('mute');
      await expectMark(page, false);
      await prefer('unmute');
      await expectMark(page, true);
      await prefer('archive');
      await expectMark(page, false);
      await prefer('restore');
      await expectMark(page, true);
    }

    // "Letti" puts the notice away, not the message; the next one brings a notice again.
    await navigate(page, '/Notifiche');
    const notices = page.getByText('Sara Conti ti ha scritto.');
    await expect(notices).toHaveCount(1);
    await press(page, 'Letti');
    await expect(page.getByRole('button', { name: 'Letti', exact: true })).toHaveCount(0);
    // Normally the mark follows unread messages and so survives the clearing of notices. In the
    // sparing project it follows the notices and goes out with them.
    await expectMark(page, !isSparing);
    await withSara.write('Ci sei o no?');
    // The notice that was put away is still listed, and the new message adds a second one.
    await expect(notices).toHaveCount(2);

    await navigate(page, withSara.path);
    await expect(message(page, 'Ci sei o no?')).toBeVisible();
    await expectMark(page, false);
  });
}

test('another profile has a mark of its own, and so has the archive', async ({ world }) => {
  const withSara = await conversationOf(world, 'sara', 'giulia');
  const giulia = world.as('giulia');
  const company = world.companyOf('Ferrero Legno');
  const ofCompany = 'SELECT conversation_id FROM chat_side WHERE context_id = ?';
  // Reads everything on the company's side beforehand, so that a mark seen after the change of
  // profile could only be Giulia's own. The rows carry `conversation_id` under the name that the
  // call expects, so they are spread into it.
  for (const chat of world.backend.db.all(ofCompany, company.context_id)) {
    await giulia.call('manage_chat_preferences', { ...company, ...chat, action: 'mark_read' });
  }
  const page = await world.visit({ as: 'giulia', path: '/Messaggi' });
  await expect(markOf(page)).toHaveCount(1);
  const archive = page.getByRole('button', { name: 'Conversazioni archiviate' });
  await expect(archive.getByText('Nuovi messaggi archiviati')).toHaveCount(0);
  await giulia.call('manage_chat_preferences', {
    ...giulia.acting,
    conversation_id: withSara.id,
    action: 'archive',
  });
  // A new message does not bring the conversation out of the archive; the mark on the archive
  // tells of it instead.
  await withSara.write('Non mi archiviare');
  await expect(archive.getByText('Nuovi messaggi archiviati')).toHaveCount(1);
  await archive.click();
  await rowOf(page, 'Sara Conti').getByRole('button').first().click();
  await untilRead(world, 'Non mi archiviare');
  await press(page, 'Torna alle conversazioni');
  await expect(archive.getByText('Nuovi messaggi archiviati')).toHaveCount(0);

  await actAs(page, 'Ferrero Legno');
  await expect(markOf(page)).toHaveCount(0);
});

test('the line above new messages stays until one leaves', async ({ world }) => {
  const { path, write } = await conversationOf(world, 'marco', 'giulia');
  const page = await world.visit({ as: 'giulia', path });
  const line = log(page).getByRole('separator', { name: 'Messaggi non letti' });
  await expect(message(page, 'Ti va bene?')).toBeVisible();
  // The chat is left first, so that the next three messages arrive unread and the line has a place
  // to stand.
  await press(page, 'Torna alle conversazioni');
  for (const text of ['Uno', 'Due', 'Tre']) await write(text);
  await rowOf(page, 'Marco Bellandi').getByRole('button').first().click();
  await expect(message(page, 'Tre')).toBeVisible();
  await untilRead(world, 'Tre');
  // This one arrives in the open chat and is read there. By then nothing is unread any more, and
  // the line must still not vanish under the reader's eyes.
  await write('Quattro');
  await untilRead(world, 'Quattro');
  await expect(line).toBeVisible();
  await press(page, 'Torna alle conversazioni');
  await rowOf(page, 'Marco Bellandi').getByRole('button').first().click();
  await expect(message(page, 'Quattro')).toBeVisible();
  // Opened again with everything read, the chat has no place for a line. The last message is
  // awaited first, so that an unfinished page does not pass.
  await expect(line).toHaveCount(0);
});

test('what a company deletes is gone for its team: it is asked first, by its name', async ({
  world,
}) => {
  const page = await world.visit({
    as: 'giulia',
    company: 'Ferrero Legno',
    path: '/Messaggi',
    size: desktop,
  });
  const row = rowOf(page, 'Sara Conti');
  await row.getByRole('button').first().click();
  // A locator is looked up anew at each use, so this one serves the questions for the message, the
  // open chat and the inbox row alike.
  const question = page.getByRole('alertdialog');
  await act(page, 'Tre metri e venti', 'Elimina per me');
  await expect(question).toContainText('Ferrero Legno');
  // Cancelling must leave the message in place, and the next attempt has to ask again.
  await question.getByRole('button', { name: 'Annulla' }).click();
  await expect(message(page, 'Tre metri e venti')).toBeVisible();
  await act(page, 'Tre metri e venti', 'Elimina per me');
  await question.getByRole('button', { name: 'Elimina per l’azienda' }).click();
  await expect(message(page, 'Tre metri e venti')).toHaveCount(0);

  await press(page, 'Opzioni conversazione');
  // The chat's own menu and the row's menu in the inbox are separate ways to the same deletion, so
  // both have to name the company. The first is cancelled to keep the conversation for the second.
  await press(page, 'Elimina chat');
  await expect(question).toContainText('Ferrero Legno');
  await question.getByRole('button', { name: 'Annulla' }).click();
  await press(page, 'Torna alle conversazioni');
  await row.getByRole('button', { name: 'Azioni conversazione' }).click();
  await page.getByRole('menuitem', { name: 'Elimina per me' }).click();
  await expect(question).toContainText('Ferrero Legno');
  await question.getByRole('button', { name: 'Elimina per l’azienda' }).click();
  await expect(row).toHaveCount(0);
});
