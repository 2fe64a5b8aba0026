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
}

test('starts, and starts again, on the oldest supported browser', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: null });
  await page.addInitScript(removeNewerCalls);
  await page.goto('/Home');
  await page.getByRole('button', { name: 'Metti like' }).first().click();
  await page.getByRole('button', { name: 'Apri commenti' }).first().click();
  await expect(page.getByRole('textbox', { name: 'Scrivi un commento' })).toBeVisible();
  await page.reload();
  await page.getByRole('button', { name: 'Rimuovi like' }).first().click();
});
