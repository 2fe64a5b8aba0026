/*
 * Runs the application in a browser from which newer features have been taken away, and checks
 * what it then has to manage by itself: starting, letting text fields grow and keeping the
 * reader's place. Each test registers removeNewerCalls before its first goto, because an init
 * script works only on documents that are loaded after it, reloads included.
 */
import { publishedPost } from '../composer/steps.ts';
import { content, expect, nextReply, test, waitForApplication } from '../harness/index.ts';

/** Leaves what Safari 16.4 has. */
function removeNewerCalls(): void {
  // The function is sent to the page as source text, so it can use nothing from outside itself.
  // The targets are all looked up while this list is built, which is why Iterator.prototype can
  // still be reached although Iterator itself is deleted, too.
  const newer: [object, string][] = [
    [URL, 'parse canParse'],
    [URLSearchParams.prototype, 'size'],
    [Promise, 'withResolvers try'],
    [Map, 'groupBy'],
    [Object, 'groupBy'],
    [AbortSignal, 'any'],
    [Element.prototype, 'checkVisibility'],
    [Set.prototype, 'union intersection difference isSubsetOf isSupersetOf isDisjointFrom'],
    [Iterator.prototype, 'map filter find some every take drop flatMap forEach reduce toArray'],
    [Uint8Array, 'fromBase64'],
    [Uint8Array.prototype, 'toBase64 toHex'],
    [Document.prototype, 'startViewTransition'],
    [window, 'Iterator requestIdleCallback'],
  ];
  for (const [target, names] of newer) {
    // Reflect.deleteProperty answers false where a plain delete would throw in strict mode, so a
    // property that cannot be removed does not stop the rest.
    for (const name of names.split(' ')) Reflect.deleteProperty(target, name);
  }
  // Its fields do not grow by themselves, and what is being read moves with all that comes above it.
  const supports = CSS.supports.bind(CSS) as (...asked: string[]) => boolean;
  // Says no when asked for one of these two properties by name, and passes other questions on to
  // the browser.
  CSS.supports = (...asked: string[]) =>
    !['field-sizing', 'overflow-anchor'].includes(asked[0]!) && supports(...asked);
  // A changed answer is not enough, since the browser would still apply both properties wherever a
  // style sets them; the !important rules override that.
  const style = new CSSStyleSheet();
  style.replaceSync('* { field-sizing: fixed !important; overflow-anchor: none !important }');
  document.adoptedStyleSheets = [style];
}

test('starts, and starts again, on the oldest supported browser', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: null });
  await page.addInitScript(removeNewerCalls);
  await page.goto('/Home');
  await waitForApplication(page);
  const liked = nextReply(page, 'manage_post_like');
  await page.getByRole('button', { name: 'Metti like' }).first().click();
  // The like has to be answered before the reload further down, after which the button must offer
  // to take it back.
  await liked;
  await page.getByRole('button', { name: 'Apri commenti' }).first().click();
  const comment = page.getByRole('textbox', { name: 'Scrivi un commento' });
  const height = () => comment.evaluate((field) => field.clientHeight);
  const oneLine = await height();
  await comment.fill('Bello.\nQuanto costa?\nE quando arriva?');
  // Three lines have to add more than 40 pixels to the height of one, and emptying the field has
  // to bring back exactly the first height.
  expect(await height()).toBeGreaterThan(oneLine + 40);
  await comment.fill('');
  expect(await height()).toBe(oneLine);
  await page.reload();
  await page.getByRole('button', { name: 'Rimuovi like' }).first().click();
});

test('what others do moves nothing under the reader of the oldest supported browser', async ({
  world,
}) => {
  const { id: post_id } = await publishedPost(world, 'giulia', 'Aperti anche sabato');
  const page = await world.visit({ as: 'giulia', path: null });
  await page.addInitScript(removeNewerCalls);
  await page.goto('/Notifiche');
  const read = page.getByRole('listitem').nth(6);
  await read.waitFor();
  // What holds the page in place comes after its first picture.
  await world.settle();
  await content(page).evaluate((main) => main.scrollBy(0, 500));
  // Holds on to the element itself: once a newer entry stands in front, nth(6) would find a
  // different row.
  const row = (await read.elementHandle())!;
  const top = () => row.evaluate((item) => Math.round(item.getBoundingClientRect().top));
  const before = await top();
  const newest = page.getByRole('listitem').first();
  const known = (await newest.textContent())!;
  const marco = world.as('marco');
  await marco.call('manage_post_like', { ...marco.acting, post_id, liked: true });
  // The place is compared only after the new entry has arrived; before that, nothing could have
  // moved it.
  await expect(newest).not.toHaveText(known);
  expect(await top()).toBe(before);
});

test('typing at the end of a page leaves it where it is on the oldest supported browser', async ({
  world,
}) => {
  const page = await world.visit({ as: 'marco', path: null });
  await page.addInitScript(removeNewerCalls);
  await page.goto('/NuovaRichiesta');
  const field = page.getByRole('textbox').last();
  await field.fill('Tetto\nda rifare,\ncon tegole\nvecchie\ne nuove\ngrondaie');
  const scrolled = () => content(page).evaluate((main) => main.scrollTop);
  await content(page).evaluate((main) => main.scrollTo(0, main.scrollHeight));
  // Read at the very end of the page, where a field that shrinks even for a moment while it is
  // measured would pull the page up.
  const before = await scrolled();
  await field.press('End');
  await field.pressSequentially('.');
  expect(await scrolled()).toBe(before);
});
