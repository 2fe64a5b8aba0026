import { expect, test } from '../harness/index.ts';

/** Leaves what Safari 16.4 has. */
function removeNewerCalls(): void {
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
    for (const name of names.split(' ')) Reflect.deleteProperty(target, name);
  }
  // Its fields do not grow by themselves.
  const supports = CSS.supports.bind(CSS) as (...asked: string[]) => boolean;
  CSS.supports = (...asked: string[]) => asked[0] !== 'field-sizing' && supports(...asked);
  const style = new CSSStyleSheet();
  style.replaceSync('textarea { field-sizing: fixed !important }');
  document.adoptedStyleSheets = [style];
}

test('starts, and starts again, on the oldest supported browser', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: null });
  await page.addInitScript(removeNewerCalls);
  await page.goto('/Home');
  await page.getByRole('button', { name: 'Metti like' }).first().click();
  await page.getByRole('button', { name: 'Apri commenti' }).first().click();
  const comment = page.getByRole('textbox', { name: 'Scrivi un commento' });
  const height = () => comment.evaluate((field) => field.clientHeight);
  const oneLine = await height();
  await comment.fill('Bello.\nQuanto costa?\nE quando arriva?');
  expect(await height()).toBeGreaterThan(oneLine + 40);
  await comment.fill('');
  expect(await height()).toBe(oneLine);
  await page.reload();
  await page.getByRole('button', { name: 'Rimuovi like' }).first().click();
});
