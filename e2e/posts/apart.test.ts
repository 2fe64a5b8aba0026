/*
 * Checks what remains on a third person's screen when a comment or a repost goes away. The changes
 * come from direct calls by the people concerned, while Giulia's page stays open and has to
 * follow. In both tests the post itself must survive what disappears around it.
 */
import { publishedPost } from '../composer/steps.ts';
import { expect, test } from '../harness/index.ts';

const sentence = 'Apro il forno alle sei';

test('an insult goes from every screen when its writer blocks the person', async ({ world }) => {
  const { id: post_id, path } = await publishedPost(world, 'sara', sentence);
  const marco = world.as('marco');
  const content = 'Il tuo pane fa pena';
  const words = { action: 'create', post_id, client_id: crypto.randomUUID(), content };
  await marco.call('manage_post_comment', { ...marco.acting, ...words });
  const page = await world.visit({ as: 'giulia', path });
  // The comment has to be seen first, or its absence later would prove nothing.
  await page.getByText(content, { exact: true }).waitFor();

  const sara = world.as('sara').workerId;
  const target = { target_context_type: 'worker', target_context_id: sara };
  await marco.call('manage_context_block', { ...marco.acting, ...target, action: 'block' });
  // Giulia is neither the one who blocks nor the one blocked, yet the comment goes for her too,
  // while Sara's post stays.
  await expect(page.getByText(content)).toHaveCount(0);
  await page.getByText(sentence).waitFor();
});

test('a post stays saved when the repost in which it was found is taken back', async ({
  world,
}) => {
  const { id: post_id } = await publishedPost(world, 'sara', sentence);
  const chiara = world.as('chiara');
  // Setting and taking back differ in one field, so both calls share the rest.
  const set = { ...chiara.acting, action: 'set', post_id };
  await chiara.call('manage_post_repost', { ...set, reposted: true });
  const page = await world.visit({ as: 'giulia' });
  const post = page.getByRole('article').filter({ hasText: sentence });
  // The sentence alone can match both the original and its repost; the added words single out the
  // repost.
  const repost = post.filter({ hasText: 'ha repostato' });
  await repost.getByRole('button', { name: 'Altre azioni del post' }).click();
  await repost.getByRole('button', { name: 'Salva post' }).click();
  await repost.getByRole('button', { name: 'Rimuovi dai salvati' }).waitFor();

  await chiara.call('manage_post_repost', { ...set, reposted: false });
  await expect(repost).toHaveCount(0);
  // The card opened here is a different one from that in which the post was saved, and it must
  // know of the saving.
  await post.getByRole('button', { name: 'Altre azioni del post' }).click();
  await post.getByRole('button', { name: 'Rimuovi dai salvati' }).waitFor();
  await page.goto('/PostSalvati');
  await post.waitFor();
});
