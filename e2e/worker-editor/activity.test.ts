/*
 * Checks the reviews and posts that an owner sees on the own profile, above all when something
 * goes wrong in between. The tests first bring a list onto the screen, then lose a reply, fail the
 * next read or send the page to the background, and expect the entries to remain or the action to
 * be settled. Reviews are looked up inside the sheet, posts inside their region of the activity
 * tab.
 */
import {
  expect,
  failCall,
  loseReply,
  openPhoneShell,
  press,
  setHidden,
  test,
} from '../harness/index.ts';
import { publishedPost } from '../composer/steps.ts';
import { ownProfile, sheet } from './ownProfile.ts';

test('a review is published by its author, and withdrawn although the reply was lost', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path: ownProfile });
  await page.getByRole('button', { name: /Recensioni/ }).click();
  await expect(sheet(page)).toContainText('3 recensioni');
  await page.getByRole('tab', { name: 'Scritte da te' }).click();
  // A locator is looked up anew at each use, so the same one shows the review's state before and
  // after each change.
  const review = sheet(page).getByRole('article', { name: /Casa Adige/ });
  await review.getByRole('button', { name: 'Rendi pubblica' }).click();
  await expect(sheet(page)).toContainText('Visibilità pubblica autorizzata.');
  await expect(review).toContainText('Autorizzata');

  // The withdrawal reaches the backend but its reply does not reach the page, which must still end
  // with the success message and the new state.
  await loseReply(page, 'manage_profile_review_publication');
  await review.getByRole('button', { name: 'Ritira' }).click();
  await expect(sheet(page)).toContainText('Autorizzazione pubblica ritirata.');
  await expect(review).toContainText('Riservata');
});

test('the reviews being read are still there after a stay in the background', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: ownProfile });
  await page.getByRole('button', { name: /Recensioni/ }).click();
  const reviews = sheet(page).getByRole('article');
  await expect(reviews).toHaveCount(3);
  // Set only after the three reviews are shown, so that it is the read after coming back that
  // fails.
  await failCall(page, 'get_profile_reviews', { status: 503 });
  const authored = page.getByRole('tab', { name: 'Scritte da te' });
  await setHidden(page);
  // The tab is locked while the page is hidden. Seeing it locked and then free again shows that
  // the page took note of both changes before the reviews are counted.
  await expect(authored).toBeDisabled();
  await setHidden(page, false);
  await expect(authored).toBeEnabled();
  await expect(reviews).toHaveCount(3);
});

test('the owner’s posts come twenty at a time and follow what happens', async ({ world }) => {
  // With these twenty the owner has more than one page of posts, since at least one other exists
  // already. They are published one after the other, which keeps their order certain.
  for (let day = 1; day <= 20; day += 1)
    await publishedPost(world, 'giulia', `Diario di bottega, giorno ${day}`);
  const page = await world.visit({ as: 'giulia', path: ownProfile });
  await page.getByRole('tab', { name: 'Attività' }).click();
  await expect(page.getByRole('region', { name: 'Stories e Reel' })).toBeVisible();
  const posts = page.getByRole('region', { name: 'Post del proprietario' }).getByRole('article');
  await expect(posts).toHaveCount(20);
  // Else its live channel, once joined, reads the rest before the person asks again.
  await world.settle();

  // A failed page must leave the twenty posts in place and offer its own retry.
  const repair = await failCall(page, 'get_post_feed', { status: 503 });
  await press(page, 'Carica altri 20 post');
  await expect(page.getByText('Non è stato possibile caricare altri post.')).toBeVisible();
  await expect(posts).toHaveCount(20);
  await repair();
  await press(page, 'Riprova caricamento');
  // Counting starts at 0, so this is the 21st post, the first of the next page.
  await expect(posts.nth(20)).toBeVisible();

  // Published past the open page, which gets no reload: the post has to arrive live and at the
  // top.
  await publishedPost(world, 'giulia', 'Appena uscito dalla pialla');
  await expect(posts.first()).toContainText('Appena uscito dalla pialla');
  await posts.first().getByRole('button', { name: 'Metti like' }).click();
  await expect(posts.first().getByRole('button', { name: 'Rimuovi like' })).toBeVisible();
});

test('on a phone the activity is there again after a stay in the background', async ({ world }) => {
  const shell = openPhoneShell('ios');
  const page = await world.visit({ as: 'giulia', path: ownProfile, shell });
  await page.getByRole('tab', { name: 'Attività' }).click();
  const highlights = page.getByRole('heading', { name: 'Vetrine' });
  await expect(highlights).toBeVisible();
  await shell.toBackground();
  await shell.toForeground();
  await expect(highlights).toBeVisible();
  await expect(page.getByRole('article').first()).toBeVisible();
});
