/*
 * Checks that the inbox and an open chat catch up with the backend after slow or failed reads, a
 * hidden tab, a lost network or live channels that do not work. The tests write from another
 * person's side while the page is cut off in one of these ways, then restore it and wait for the
 * text to appear. In between they check what the page shows meanwhile: the last known state or a
 * word about reconnecting, not a refusal.
 */
import {
  expect,
  failCall,
  holdCall,
  navigate,
  setHidden,
  setOffline,
  test,
} from '../harness/index.ts';
import { publishedPost } from '../composer/steps.ts';
import { loseFirstJoins } from '../posts/steps.ts';
import { saved, untilSaved } from '../saved/steps.ts';
import { conversationOf, message } from './conversationSteps.ts';
import { rowOf } from './inboxSteps.ts';

test.use({ waitsForLivePage: false });

test('follows new messages through slow and failed reads, and a hidden tab', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Messaggi' });
  const { write } = await conversationOf(world, 'sara', 'giulia');
  const row = rowOf(page, 'Sara Conti');
  await write('Uno');
  await expect(row).toContainText('Uno');

  const release = await holdCall(page, 'manage_chat_conversations');
  // The wait is set up before the write and awaited after it, since a request that went out in
  // between would be missed.
  const reading = page.waitForRequest('**/manage_chat_conversations');
  await write('Due');
  await reading;
  // A read that is under way must not lock the row: its menu stays usable while the answer is
  // held.
  await expect(row.getByRole('button', { name: 'Azioni conversazione' })).toBeEnabled();
  release();
  await expect(row).toContainText('Due');

  const repair = await failCall(page, 'manage_chat_conversations');
  await write('Tre');
  await expect(page.getByText('Riconnessione della chat…')).toBeVisible();
  // A failed read leaves the last known text in place instead of emptying the row.
  await expect(row).toContainText('Due');
  await repair();
  await expect(row).toContainText('Tre');
  await expect(page.getByText('Riconnessione della chat…')).toHaveCount(0);

  await setHidden(page);
  await write('Quattro');
  await setHidden(page, false);
  await expect(row).toContainText('Quattro');
});

test('refuses a foreign conversation, and opens one that was just begun', async ({ world }) => {
  // Ahmed has no part in this conversation between Marco and Sara, so its path must be refused
  // while his own inbox still shows beside the refusal.
  const foreign = await conversationOf(world, 'marco', 'sara');
  const page = await world.visit({ as: 'ahmed', path: foreign.path, blockSockets: true });
  await expect(
    page.getByText('Conversazione non disponibile per il profilo attivo.'),
  ).toBeVisible();
  await expect(rowOf(page, 'Giulia Ferrero')).toBeVisible();

  // No hint tells the kept inbox of it.
  await navigate(page, '/News');
  await navigate(page, (await conversationOf(world, 'ahmed', 'luca')).path);
  await expect(page.getByRole('button', { name: 'Torna alle conversazioni' })).toBeVisible();
});

test('the saved inbox shows while the live one is read', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Messaggi' });
  // The inbox must have been saved before the reload, or there would be nothing to show while the
  // live read is held.
  await untilSaved(page, 'messages');
  const release = await holdCall(page, 'manage_chat_conversations');
  await page.reload();
  await expect(saved(page)).toContainText('Ti va bene?');
  release();
  // The saved copy gives way once the live inbox has come, so the two do not stand side by side.
  await expect(saved(page)).toHaveCount(0);
  await expect(rowOf(page, 'Marco Bellandi')).toBeVisible();
});

test('a conversation opened offline is late, not unavailable', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: '/Messaggi' });
  const row = page.getByRole('button', { name: 'Apri conversazione con Chiara Lombardi' });
  // The row has to be on screen before the network goes, as it could not be loaded afterwards.
  await expect(row).toBeVisible();
  await setOffline(page);
  await row.click();
  await expect(page.getByRole('button', { name: /^Chiara Lombardi.*Riconnessione/ })).toBeVisible();
  await setOffline(page, false);
  await expect(message(page, 'Che bel cantiere')).toBeVisible();
});

test('whoever types shows, and a shared post stays current, on channels that joined late or were closed', async ({
  world,
}) => {
  const shared = await publishedPost(world, 'sara', 'Il ponte di via Po riapre domani.');
  const { path, write, type } = await conversationOf(world, 'giulia', 'marco');
  await write('Hai letto?', { shared_post_id: shared.id });
  // No path is opened yet, so that the first joins can be made to fail before the chat loads and
  // asks for them.
  const page = await world.visit({ as: 'marco', path: null, clock: true });
  const { untilLost, closeAll } = await loseFirstJoins(page, ['typing', 'post-activity']);
  await page.goto(path);
  const post = page.getByRole('article', { name: 'Post condiviso' });
  await expect(post).toContainText('riapre domani');
  // The post is removed after the joins were lost, so no live notice of it can arrive on them. The
  // page has to find out once it has joined again.
  await untilLost();
  await shared.remove();
  // The joins are given up, and tried again a moment later.
  await world.passTime(11_000);
  await world.passTime(3000);
  await expect(post).toContainText('Post non disponibile');
  // A typing signal sent before the channel is joined reaches nobody, and the sign does not last.
  // So the whole step is repeated, with up to 1.5 seconds for the sign to show in each round.
  const seesTyping = () =>
    expect(async () => {
      await type();
      await expect(page.getByText('Sta scrivendo…')).toBeVisible({ timeout: 1500 });
    }).toPass();
  await seesTyping();

  await world.settle();
  // Closes channels that were working, unlike the joins above that never came about. The message
  // written next must still arrive after the channels are joined again.
  closeAll();
  await write('Ci sei ancora?');
  await world.passTime(3000);
  await expect(message(page, 'Ci sei ancora?')).toBeVisible();
  await seesTyping();
});
