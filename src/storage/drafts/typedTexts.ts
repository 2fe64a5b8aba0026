import { isPlainDataObject } from '#core/data/guards.ts';
import { type Edit, type Edits, keptForms, type Typist } from '#core/data/keptForms.ts';
import { createSoon } from '#core/page/soon.ts';
import type { TypedTextVault } from './draft.records.ts';
import { holdPage, rememberPage, whilePageIsGone } from './pageLocks.ts';
import { typedTextLimit } from './typedTextVault.ts';

type Kept = readonly (readonly [key: string, edits: Edits])[];

/** What stands among the texts for a file that is kept beside them. */
interface KeptFile {
  keptFile: string;
  type: string;
  /** Only a `File` has one. */
  name?: string;
}
const isKeptFile = (value: unknown): value is KeptFile =>
  isPlainDataObject(value) && typeof value.keptFile === 'string';

const fileNames = new WeakMap<Blob, string>();
function nameOf(file: Blob): string {
  const name = fileNames.get(file) ?? crypto.randomUUID();
  fileNames.set(file, name);
  return name;
}

function withoutFile(edit: Edit): Edit {
  const { typed } = edit;
  if (!(typed instanceof Blob)) return edit;
  const file: KeptFile = { keptFile: nameOf(typed), type: typed.type };
  if (typed instanceof File) file.name = typed.name;
  return { ...edit, typed: file };
}

/** Functions, files inside of other values and their addresses are worth nothing to the next page. */
function isWritable(value: unknown): boolean {
  if (typeof value === 'string') return !value.startsWith('blob:');
  if (Array.isArray(value)) return value.every(isWritable);
  if (isPlainDataObject(value)) return Object.values(value).every(isWritable);
  return value === null || ['undefined', 'boolean', 'number'].includes(typeof value);
}

/** What is unsent, the last written first, for as long as there is room. */
function writableForms(): { forms: Kept; files: ReadonlyMap<string, Blob> } {
  const files = new Map<string, Blob>();
  let room = typedTextLimit / 4;
  const forms = keptForms
    .entries()
    .reverse()
    .flatMap(([key, edits]): Kept => {
      if (!keptForms.isDirty(key)) return [];
      const kept = Object.entries(edits)
        .map(([name, edit]) => [name, withoutFile(edit)] as const)
        .filter((edit) => isWritable(edit));
      const form = [key, Object.fromEntries(kept)] as const;
      const size = JSON.stringify(form).length;
      if (kept.length === 0 || size > room) return [];
      room -= size;
      for (const { typed } of Object.values(edits)) {
        if (typed instanceof Blob) files.set(nameOf(typed), typed);
      }
      return [form];
    });
  return { forms, files };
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
  /** The names of the files that were last written, or tried: a store without room is asked once. */
  let writtenFiles: string | null = null;
  let areFilesKept = true;
  /** Resolves with the next write after which all that is unsent lies on the device. */
  let kept = Promise.withResolvers<void>();
  const copy = createSoon(write);

  async function write(): Promise<void> {
    const typist = keptForms.typist();
    if (!typist || typist !== bound) return;
    // What is typed before that waits here, not for another timer: a hidden page may not live to see one.
    const own = await page;
    if (!own || typist !== keptForms.typist()) return;
    const { forms, files } = writableForms();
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
    if (keptForms.typist() !== typist) return;
    const names = [...files.keys()].join();
    if (names !== writtenFiles) {
      writtenFiles = names;
      areFilesKept = false;
      await vault.writeTypedFiles(typist.accountId, own, files);
      areFilesKept = true;
    }
    if (!areFilesKept) return;
    kept.resolve();
    kept = Promise.withResolvers();
  }

  /** One that found no room is left out: whoever looks for it says so. */
  async function withFiles({ accountId }: Typist, name: string, forms: Kept): Promise<Kept> {
    const files = new Map<string, Promise<Blob | null>>();
    async function open({ keptFile, type, name: ownName }: KeptFile): Promise<Blob | null> {
      const bytes = await vault.readTypedFile(accountId, name, keptFile).catch(() => null);
      if (!bytes) return null;
      const isNamed = ownName !== undefined;
      const file = isNamed ? new File([bytes], ownName, { type }) : new Blob([bytes], { type });
      fileNames.set(file, keptFile);
      return file;
    }
    const find = async ([field, edit]: [string, Edit]): Promise<[string, Edit][]> => {
      const { typed: kept } = edit;
      if (!isKeptFile(kept)) return [[field, edit]];
      // One file in two forms, as in a composer and among what it has sent, stays one.
      const file = files.get(kept.keptFile) ?? open(kept);
      files.set(kept.keptFile, file);
      const typed = await file;
      return typed ? [[field, { ...edit, typed }]] : [];
    };
    return Promise.all(
      forms.map(async ([key, edits]) => {
        const found = await Promise.all(Object.entries(edits).map(find));
        return [key, Object.fromEntries(found.flat())] as const;
      }),
    );
  }

  const read = async ({ accountId }: Typist, name: string) =>
    ((await vault.readTyped(accountId, name)) ?? []) as Kept;

  async function takeOwn(typist: Typist, pages: readonly string[]): Promise<string | null> {
    const own = await holdPage(pages);
    const left = await read(typist, own);
    const whole = await withFiles(typist, own, left);
    if (keptForms.typist() !== typist) return null;
    // A record that nobody can open any more goes with the first write.
    const isLost = left.length === 0 && pages.includes(own);
    [written, writtenFiles] = [isLost ? '' : JSON.stringify(left), null];
    keptForms.restore([...whole].reverse());
    return own;
  }

  /** Those that other pages have left behind. */
  async function takeOthers(typist: Typist, pages: readonly string[]): Promise<void> {
    const isCurrent = () => keptForms.typist() === typist;
    for (const other of pages) {
      const isShown = Promise.withResolvers<void>();
      const isMoved = whilePageIsGone(other, async () => {
        const texts = await read(typist, other);
        // Two texts of one form: the other one waits until this one is sent.
        const isTaken = ([key]: Kept[number]) => keptForms.get(key) !== undefined;
        const isWaiting = texts.length > 0 && texts.every(isTaken);
        if (!isCurrent() || isWaiting) return;
        const rest = texts.filter(isTaken);
        const free = texts.filter((form) => !isTaken(form));
        const whole = await withFiles(typist, other, free);
        if (!isCurrent()) return;
        keptForms.restore(whole);
        isShown.resolve();
        // While there is no room for a copy, the original stays.
        await write().catch(() => kept.promise);
        if (!isCurrent()) return;
        await vault.writeTyped(typist.accountId, other, rest.length > 0 ? rest : null);
      });
      await Promise.race([isMoved, isShown.promise]);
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
  // A page that is hidden already may not live to see a timer.
  if (document.visibilityState === 'hidden') void copy.flush();
}
