import { field } from './conversationSteps.ts';
import { expect, holdCall, openPhoneShell, test } from '../harness/index.ts';

test('a chat that is slow to come does not hold the phone’s Home still', async ({ world }) => {
  const page = await world.visit({ as: 'sara', shell: openPhoneShell('android') });
  const post = page.getByRole('article', { name: 'Post di Ferrero Legno' }).first();
  await post.scrollIntoViewIfNeeded();
  const release = await holdCall(page, /\/rpc\/(?:manage_chat_messages|get_chat)/);
  await post.getByRole('button', { name: 'Messaggio all’autore' }).click();
  await page.getByText('Apertura conversazione…').waitFor();
  await expect(post).toBeHidden();
  release();
  await field(page).waitFor();
});
