/*
 * Gives one worker a name with an accent and a straight apostrophe, then looks for him in four
 * places: a mention, the share dialog, the search page and the conversations. Each place gets a
 * different spelling, and must still show the name as it is stored.
 */
import { expect, navigate, press, test } from '../harness/index.ts';
import { rowOf as conversationWith } from '../chat/inboxSteps.ts';
import { publishedPost } from '../composer/steps.ts';
import { rowOf } from './steps.ts';

test('a name is found as phones write it: with the other apostrophe, or without its accents', async ({
  world,
}) => {
  const name = "Niccolò D'Amico";
  // Written before the page is opened, so that nothing on it has read the former name.
  world.backend.db.update('worker', world.as('marco').workerId, { full_name: name });
  const { path } = await publishedPost(world, 'sara', 'Chi viene a L’Aquila?');
  const page = await world.visit({ as: 'giulia', path });

  const comment = page.getByRole('textbox', { name: 'Scrivi un commento' });
  await comment.pressSequentially('Lo sa @D’Ami');
  await page.getByRole('option', { name }).click();
  await expect(comment).toHaveValue('Lo sa @marco.bellandi ');

  await press(page, 'Altre azioni del post');
  await press(page, 'Condividi post');
  const share = page.getByRole('dialog', { name: 'Condividi post' });
  await share.getByRole('searchbox').fill("niccolo' d’amico");
  await expect(share.getByRole('button', { name })).toBeVisible();
  await page.keyboard.press('Escape');

  await navigate(page, '/Cerca');
  await page.getByRole('searchbox', { name: 'Ricerca' }).fill('D’Amico');
  await page.keyboard.press('Enter');
  await expect(rowOf(page, name)).toBeVisible();

  await navigate(page, '/Messaggi');
  await press(page, 'Cerca conversazioni e connessioni');
  // The words also come in reverse order here, without the accent and the "D".
  await page.keyboard.type('amico niccolo');
  await expect(conversationWith(page, name)).toBeVisible();
});
