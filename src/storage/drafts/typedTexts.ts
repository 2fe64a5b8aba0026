import { isPlainDataObject } from '#core/data/guards.ts';
import { type Edits, keptForms, type Typist } from '#core/data/keptForms.ts';
import { createSoon } from '#core/page/soon.ts';
import type { TypedTextVault } from './draft.records.ts';
import { holdPage, rememberPage, whilePageIsGone } from './pageLocks.ts';
import { typedTextLimit } from './typedTextVault.ts';

type Kept = readonly (readonly [key: string, edits: Edits])[];

/** Files, functions and the addresses of files are worth nothing to the next page. */
function isWritable(value: unknown): boolean {
  if (typeof value === 'string') return !value.startsWith('blob:');
  if (Array.isArray(value)) return value.every(isWritable);
  if (isPlainDataObject(value)) return Object.values(value).every(isWritable);
  return value === null || ['undefined', 'boolean', 'number'].includes(typeof value);
}

/** What is unsent, the last written first, for as long as there is room. */
function writableForms(): Kept {
  let room = typedTextLimit / 4;
  return keptForms
    .entries()
    .reverse()
    .flatMap(([key, edits]): Kept => {
      if (!keptForms.isDirty(key)) return [];
      const kept = Object.entries(edits).filter((edit) => isWritable(edit));
      const form = [key, Object.fromEntries(kept)] as const;
      const size = JSON.stringify(form).length;
      if (kept.length === 0 || size > room) return [];
      room -= size;
      return [form];
    });
}

/**
 * Lets typed text outlive the application: a phone ends it in the background every day. What stands in
 * `keptForms` is copied to the device, and laid under what the next page has by then. A store that is
 * full or blocked changes nothing for whoever writes.
 */
export function keepTypedTexts(vault: TypedTextVault): void {
  let bound: Typist | null = null;
  /** The name of the record that this page goes on with, once that was read; null if it cannot be. */
  let page: Promise<string | null> = Promise.resolve(null);
  let written = '[]';
  const copy = createSoon(write);

  async function write(): Promise<void> {
    const typist = keptForms.typist();
    if (!typist || typist !== bound) return;
    // What is typed before that waits here, not for another timer: a hidden page may not live to see one.
    const own = await page;
    if (!own || typist !== keptForms.typist()) return;
    const forms = writableForms();
    const text = JSON.stringify(forms);
    if (text === written) return;
    written = text;
    rememberPage(forms.length > 0 ? own : null);
    try {
      await vault.writeTyped(typist.accountId, own, forms.length > 0 ? forms : null);
    } catch (error) {
      // The next change tries again, also one that leads back to this text.
      written = '';
      throw error;
    }
  }

  const read = async ({ accountId }: Typist, name: string) =>
    ((await vault.readTyped(accountId, name)) ?? []) as Kept;

  async function takeOwn(typist: Typist, pages: readonly string[]): Promise<string | null> {
    const own = await holdPage(pages);
    const left = await read(typist, own);
    if (keptForms.typist() !== typist) return null;
    written = JSON.stringify(left);
    keptForms.restore([...left].reverse());
    return own;
  }

  /** Those that other pages have left behind. */
  async function takeOthers(typist: Typist, pages: readonly string[]): Promise<void> {
    for (const other of pages) {
      await whilePageIsGone(other, async () => {
        const texts = await read(typist, other);
        // Two texts of one form: the other one waits until this one is sent.
        const isTaken = ([key]: Kept[number]) => keptForms.get(key) !== undefined;
        if (keptForms.typist() !== typist || texts.every(isTaken)) return;
        const rest = texts.filter(isTaken);
        keptForms.restore(texts.filter((form) => !isTaken(form)));
        await copy.flush();
        await vault.writeTyped(typist.accountId, other, rest.length > 0 ? rest : null);
      });
    }
  }

  async function take(typist: Typist): Promise<void> {
    const pages = vault.listTyped(typist.accountId);
    const opening = pages.then((all) => takeOwn(typist, all));
    page = opening.catch(() => null);
    const own = await opening;
    const others = (await pages).filter((other) => other !== own);
    if (own) await takeOthers(typist, others);
  }

  function follow(): void {
    const typist = keptForms.typist();
    if (!typist) {
      if (keptForms.entries().length === 0) rememberPage(null);
      return copy.cancel();
    }
    if (typist !== bound) {
      bound = typist;
      take(typist).catch((error: unknown) => console.warn('typed texts not read:', error));
    }
    copy.schedule();
  }

  keptForms.subscribe(follow);
  follow();
}
