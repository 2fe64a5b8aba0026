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
  /** Null until the record was read that this page goes on with. */
  let page: string | null = null;
  let written = '[]';
  const copy = createSoon(write);

  async function write(): Promise<void> {
    const typist = keptForms.typist();
    if (!typist || typist !== bound || !page) return;
    const forms = writableForms();
    const text = JSON.stringify(forms);
    if (text === written) return;
    written = text;
    rememberPage(forms.length > 0 ? page : null);
    try {
      await vault.writeTyped(typist.accountId, page, forms.length > 0 ? forms : null);
    } catch (error) {
      // The next change tries again, also one that leads back to this text.
      written = '';
      throw error;
    }
  }

  async function take(typist: Typist): Promise<void> {
    const { accountId } = typist;
    const isCurrent = () => keptForms.typist() === typist;
    const read = async (name: string) => ((await vault.readTyped(accountId, name)) ?? []) as Kept;
    const pages = await vault.listTyped(accountId);
    const own = await holdPage(pages);
    const left = await read(own);
    if (!isCurrent()) return;
    [page, written] = [own, JSON.stringify(left)];
    keptForms.restore([...left].reverse());

    for (const other of pages) {
      if (other === own) continue;
      await whilePageIsGone(other, async () => {
        const texts = await read(other);
        // Two texts of one form: the other one waits until this one is sent.
        const isTaken = ([key]: Kept[number]) => keptForms.get(key) !== undefined;
        if (!isCurrent() || texts.every(isTaken)) return;
        const rest = texts.filter(isTaken);
        keptForms.restore(texts.filter((form) => !isTaken(form)));
        await copy.flush();
        await vault.writeTyped(accountId, other, rest.length > 0 ? rest : null);
      });
    }
  }

  function follow(): void {
    const typist = keptForms.typist();
    if (!typist) {
      if (keptForms.entries().length === 0) rememberPage(null);
      return copy.cancel();
    }
    copy.schedule();
    if (typist === bound) return;
    [bound, page] = [typist, null];
    take(typist)
      .catch((error: unknown) => console.warn('typed texts not read:', error))
      .finally(follow);
  }

  keptForms.subscribe(follow);
  follow();
}
