/*
 * What a person was looking at has to stay put while the feed changes around it. The tests measure
 * the scroll position, the place of a card on the screen or the focused element, then open a post
 * and return, repost, run into a failed report, or move on by keyboard, and compare afterwards.
 * Cards that change state or may be joined by others are held by id, since a filter or an index
 * could move on to another one.
 */
import {
  content,
  expect,
  failCall,
  type Locator,
  loseReply,
  type Page,
  recordCalls,
  scrollTop,
  tabBar,
  test,
} from '../harness/index.ts';
import { publishedPost } from '../composer/steps.ts';
import { readOnTo } from './steps.ts';

/** A post that stays the same one while others come and go. */
const pin = async (post: Locator) => post.page().locator(`#${await post.getAttribute('id')}`);
/**
 * Exact, because names otherwise match as parts of longer ones, whatever their case.
 */
const button = (within: Locator | Page, name: string) =>
  within.getByRole('button', { name, exact: true });
/**
 * Measured from the top of the viewport, so it changes with scrolling as well as with content
 * growing above. An element that is not visible has no box, and this then throws.
 */
const topOf = async (element: Locator) => (await element.boundingBox())!.y;

/**
 * Unfolds the further actions, opens the menu with an arrow and picks the entry, all by key, so
 * that the focus travels as it does for somebody without a mouse. A question that follows the
 * choice is left to the caller.
 */
async function chooseByKeys(post: Locator, entry: string): Promise<void> {
  await button(post, 'Altre azioni del post').press('Enter');
  await button(post, 'Azioni post').press('ArrowDown');
  await post.page().getByRole('menuitem', { name: entry }).press('Enter');
}

test('Home comes back where it was left, with the focus where it was', async ({ world }) => {
  // Each post has ten lines: its title, eight times 'Una riga.' and 'Fine.'. They are published
  // before the visit, and with six of them 'Turno 2' matches a single title.
  for (const count of [1, 2, 3, 4, 5, 6]) {
    const text = `Turno ${count}\n${'Una riga.\n'.repeat(8)}Fine.`;
    await publishedPost(world, 'marco', text);
  }
  const page = await world.visit({ as: 'giulia' });
  const post = page.getByRole('article').filter({ hasText: 'Turno 2' });
  await readOnTo(page, post);
  const more = button(post, 'Leggi il post completo');
  // Both are needed: at an unchanged scroll position the card can still have moved if something
  // above it changed height.
  const before = [await scrollTop(page), await topOf(post)];
  // Several rounds, since a small shift on each return would add up.
  for (const _return of [1, 2, 3]) {
    await more.press('Enter');
    await page.getByRole('region', { name: 'Discussione del post' }).waitFor();
    await page.goBack();
    await expect(more).toBeFocused();
  }
  await expect.poll(async () => [await scrollTop(page), await topOf(post)]).toEqual(before);
});

test('a repost leaves its card in place, and after a lost reply a press only looks', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia' });
  const post = await pin(
    page
      .getByRole('article')
      .filter({ has: button(page, 'Riposta') })
      .first(),
  );
  await button(post, 'Riposta').scrollIntoViewIfNeeded();
  const top = await topOf(post);
  await loseReply(page, 'manage_post_repost', { only: '"reposted"' });
  await button(post, 'Riposta').click();
  await page.getByText('Esito da verificare.').waitFor();
  // The position is compared only after the new post has been announced, because its arrival is
  // what could push the card down.
  await button(page, '1 nuovo post').waitFor();
  expect(await topOf(post)).toBe(top);

  // Recording starts after the attempt whose reply was lost, so it holds just what the next press
  // sends.
  const sent = recordCalls(page, 'manage_post_repost');
  await button(post, 'Verifica esito repost').click();
  await expect(button(post, 'Rimuovi repost')).toBeVisible();
  // One call is the look itself. Reposting again after it would make two.
  expect(sent).toHaveLength(1);
});

test('a failed report on a picture post is seen', async ({ world }) => {
  const page = await world.visit({ as: 'admin' });
  const withPicture = page.getByRole('article').filter({ has: page.locator('.ql-post-image') });
  await readOnTo(page, withPicture);
  const post = await pin(withPicture.first());
  await button(post, 'Altre azioni del post').click();
  // With this button at the upper edge, the top of the card is out of sight, and a message could
  // easily appear where nobody sees it.
  await button(post, 'Azioni post').evaluate((menu) => menu.scrollIntoView({ block: 'start' }));
  await failCall(page, 'report_post_content');
  await button(post, 'Azioni post').click();
  await page.getByRole('menuitem', { name: 'Segnala post' }).click();
  await expect(post.getByRole('alert')).toBeInViewport({ ratio: 1 });
  // Full visibility alone would accept an alert at y = 0, so its distance from the upper edge is
  // checked as well.
  expect(await topOf(post.getByRole('alert'))).toBeGreaterThan(48);
});

test('the keyboard keeps its place in the feed', async ({ world }) => {
  const page = await world.visit({ as: 'giulia' });
  const focused = page.locator(':focus');
  const posts = page.getByRole('article');
  await posts.first().getByRole('button').first().focus();
  for (let stop = 0; stop < 30; stop += 1) {
    await page.keyboard.press('Tab');
    const { y, height } = (await focused.boundingBox())!;
    // The lower edge of the focused element may not reach below the top of the tab bar: a button
    // at y 600 with a height of 44 needs the bar to begin at 644 or lower. Elements of 100 pixels
    // and more are exempt.
    if (height < 100) expect(y + height).toBeLessThanOrEqual(await topOf(tabBar(page)));
  }

  // The Tab presses have moved the feed, and `readOnTo` searches downwards only, so it must start
  // from the top.
  await content(page).evaluate((main) => main.scrollTo(0, 0));
  const own = page.getByRole('article', { name: 'Post di Giulia Ferrero' });
  await readOnTo(page, own);
  const hers = await pin(own.first());
  await chooseByKeys(hers, 'Elimina');
  // The focus is on the button that cancels, so the Enter that follows keeps the post, and the
  // focus must then be back in its dock.
  await expect(button(hers, 'Annulla')).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(hers.locator('.ql-post-dock :focus')).toBeVisible();

  const rows = page.locator('.ql-feed > div:has(.ql-post-card)');
  const count = await rows.count();
  await expect(button(page, 'Carica altri 20 post')).toBeEnabled();
  await button(page, 'Carica altri 20 post').press('Enter');
  // Indexes start at zero: with 20 rows before, nth(20) is the first of the new ones.
  await expect(rows.nth(count)).toBeFocused();
  await rows.nth(count).getByRole('article').waitFor();
  await page.keyboard.press('Tab');
  await expect(rows.nth(count).locator(':focus')).toBeVisible();

  const other = await pin(rows.nth(count).getByRole('article'));
  await chooseByKeys(other, 'Nascondi');
  await expect(other).toHaveCount(0);
  // The hidden card had the focus. It must pass to another post itself and not get lost with the
  // removed element.
  await expect(posts.and(focused)).toBeVisible();
});
