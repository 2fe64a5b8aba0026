/*
 * Follows typed text from the forms in memory through the vault to the device and back. `openPage`
 * acts as a tab: it loads fresh modules, takes a lock in the shared `living` set and waits until
 * what was left behind has been read. `end` writes, gives up the lock and clears the session, so
 * the next page meets the texts as those of a closed tab. Pages opened without an `end` between
 * them are tabs that live side by side.
 */
import { IDBObjectStore as FDBObjectStore } from 'fake-indexeddb';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openBrowserDatabase, openDevice, readStore, writeRow } from '../storage.fixtures.ts';

const edit = (typed: unknown) => ({ typed, over: '' });

/** Which pages live: the browser frees the locks of one that has ended. */
let living: Set<string>;
/**
 * Imitates a request with `ifAvailable`: a name that is taken gives a null lock at once, without
 * waiting. Otherwise the name stays in `living` until `work` settles. A page holds its own name
 * with a promise that never settles, so only `end` or clearing the set frees it.
 */
const locks = {
  async request(name: string, _options: object, work: (lock: object | null) => Promise<unknown>) {
    if (living.has(name)) return work(null);
    living.add(name);
    const answer = await work({});
    living.delete(name);
    return answer;
  },
};

/** The same vault, and how to wait until nobody asks it for anything. */
function followed<Vault extends object>(vault: Vault) {
  let asked = 0;
  const follow =
    (call: (...sent: unknown[]) => Promise<unknown>) =>
    async (...sent: unknown[]) => {
      asked += 1;
      // Lowered after a failure too, else one rejected call would keep `isQuiet` waiting until it
      // times out.
      return call(...sent).finally(() => (asked -= 1));
    };
  const calls = Object.entries(vault).map(([name, call]) => [name, follow(call)]);
  const isQuiet = () => vi.waitFor(() => expect(asked).toBe(0));
  return { vault: Object.fromEntries(calls) as Vault, isQuiet };
}

/** A page of its own over the same device, which has read what lies there. */
async function openPage(accountId = 'giulia') {
  vi.resetModules();
  // A copy, because the set itself grows while the page opens. The name that is in `living` but
  // not in the copy is the one this page took.
  const held = new Set(living);
  const { keepFormsOf, keptForms, leaveForms } = await import('#core/data/keptForms.ts');
  const { createDefaultPostDraftVault } = await import('./postDraftVault.ts');
  const { keepTypedTexts } = await import('./typedTexts.ts');
  const { writeAllNow } = await import('#core/page/soon.ts');
  const createRequestId = () => crypto.randomUUID();
  const { vault, isQuiet } = followed(
    await createDefaultPostDraftVault({ projectId: 'ref', createRequestId }),
  );
  keepTypedTexts(vault);
  keepFormsOf(accountId);
  // The forms are filled by calls that nobody here awaits. Looking at `text` before they have
  // ended could miss what lies on the device.
  await isQuiet();
  const name = [...living].find((one) => !held.has(one))!;
  const text = (key: string) => keptForms.get(key)?.text?.typed;
  return {
    ...{ keptForms, leaveForms, text, vault },
    async type(key: string, typed: unknown) {
      keptForms.set(key, { text: edit(typed) });
      // Writes at once, so that a test does not depend on the delay of a timer.
      await writeAllNow();
    },
    async end() {
      // The order matters: the texts are written while the page still holds its name, for once the
      // lock is gone another page may take them over.
      await writeAllNow();
      living.delete(name);
      // All pages of a test share one session storage. If the name stayed, the next page would
      // look like a reload of this one.
      sessionStorage.clear();
    },
  };
}

beforeEach(() => {
  living = new Set();
  sessionStorage.clear();
  // The rest of the navigator remains reachable through the prototype; only `locks` is replaced.
  vi.stubGlobal('navigator', Object.assign(Object.create(navigator), { locks }));
});

describe.each(
  Object.entries({
    browser: openBrowserDatabase,
    android: () => openDevice('android'),
    ios: () => openDevice('ios'),
  }),
)('typed text in %s', (_platform, openDeviceOrBrowser) => {
  beforeEach(() => void openDeviceOrBrowser());

  it('is there after a restart, for its account only, until it is sent', async () => {
    const first = await openPage();
    await first.type('chat', 'Arrivo');
    await first.end();
    const other = await openPage('marco');
    expect(other.text('chat')).toBeUndefined();
    await other.end();

    const later = await openPage();
    // Restored text waits in its form, but the form does not count as open until someone opens it.
    expect([later.text('chat'), later.keptForms.isOpen('chat')]).toEqual(['Arrivo', false]);
    // Closing the form stands for sending: its text must be gone from the device as well, which
    // the last page confirms.
    later.keptForms.close('chat');
    await later.end();
    expect((await openPage()).text('chat')).toBeUndefined();
  });

  it('brings back the files that wait with it, and nothing of them stays once they are sent', async () => {
    const first = await openPage();
    const note = new Blob(['voce'], { type: 'audio/mp4' });
    // At 11 MiB the film is over the 10 MiB allowed for one file. It alone is missing later, while
    // the note, the photo and the text of the same form come back.
    const film = new Blob([new Uint8Array(11 * 1024 * 1024)]);
    const photo = new File(['luce'], 'sala.webp', { type: 'image/webp' });
    first.keptForms.set('chat', { file: edit(photo) });
    first.keptForms.set('outbox', {
      note: edit(note),
      film: edit(film),
      photo: edit(photo),
      text: edit('Ecco'),
    });
    await first.end();

    const later = await openPage();
    const { note: found, photo: sent, ...rest } = later.keptForms.get('outbox')!;
    expect(rest).toEqual({ text: edit('Ecco') });
    const typed = found!.typed as Blob;
    expect([typed.type, await typed.text()]).toEqual([note.type, 'voce']);
    expect((sent!.typed as File).name).toBe('sala.webp');
    // The photo was put into two forms, and both must get the very same object back, not two equal
    // copies.
    expect(later.keptForms.get('chat')!.file!.typed).toBe(sent!.typed);
    later.keptForms.close('chat');
    later.keptForms.close('outbox');
    await later.end();
    // With both forms closed, not even an empty page remains listed.
    expect(await later.vault.listTyped('giulia')).toEqual([]);
  });

  it('goes with the account, and nothing is written once nobody is signed in', async () => {
    const page = await openPage();
    await page.type('chat', 'Arrivo');
    page.leaveForms();
    await page.vault.purgeAccount('giulia');
    // Typed after the forms were left and the account purged; the list below stays empty, so the
    // late words created nothing.
    await page.type('chat', 'Arrivo tardi');
    expect(await page.vault.listTyped('giulia')).toEqual([]);
  });
});

describe('typed text', () => {
  beforeEach(openBrowserDatabase);

  it('of two tabs stays apart while both live, and comes together afterwards', async () => {
    const first = await openPage();
    const second = await openPage();
    await first.type('chat', 'Dalla prima');
    await second.type('chat', 'Dalla seconda');
    await second.type('comment', 'Bello');
    // Closes the form in the first tab only. The words of the second tab under the same key must
    // survive, as each page keeps its own.
    first.keptForms.close('chat');
    await first.end();
    await second.end();
    const third = await openPage();
    expect([third.text('chat'), third.text('comment')]).toEqual(['Dalla seconda', 'Bello']);
  });

  it('that both of two tabs left in one form comes back one after the other', async () => {
    const first = await openPage();
    const second = await openPage();
    await first.type('chat', 'Uno');
    await second.type('chat', 'Due');
    await first.end();
    await second.end();
    const third = await openPage();
    // A form can show one of the two texts at a time. The other has to wait on the device until
    // the first is closed, and then appears on the next page.
    const found = [third.text('chat')];
    third.keptForms.close('chat');
    await third.end();
    found.push((await openPage()).text('chat'));
    // Compared as sets, since which of the two tabs comes first is not fixed.
    expect(new Set(found)).toEqual(new Set(['Uno', 'Due']));
  });

  it('of two closed tabs stays where it is until there is room for a copy', async () => {
    const closed = [await openPage(), await openPage()];
    await closed[0]!.type('chat', 'Arrivo');
    await closed[1]!.type('comment', 'Bello');
    for (const page of closed) await page.end();
    const findsBoth = ({ text }: (typeof closed)[number]) =>
      vi.waitFor(() => expect([text('chat'), text('comment')]).toEqual(['Arrivo', 'Bello']));

    // Every write now fails as on a full disk, while reading still works. The page must show both
    // texts and may not remove the originals, since no copy could be made.
    const put = vi.spyOn(FDBObjectStore.prototype, 'put').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    const page = await openPage();
    await findsBoth(page);
    await page.end();
    // Frees every name still held, so that the next page can take over all that lies there.
    living.clear();
    put.mockRestore();

    const later = await openPage();
    await findsBoth(later);
    // With room again, the texts of both closed tabs are gathered under one page, and the old
    // places are cleared only after that.
    await vi.waitFor(async () => expect(await later.vault.listTyped('giulia')).toHaveLength(1));
  });

  it('leaves no file behind that another tab’s sign-out has overtaken, nor does an old one bar the next', async () => {
    const { vault } = await openPage();
    const other = await openPage();
    // Writing text first gives the account its key, without which the file below would be ignored.
    await vault.writeTyped('giulia', 'page', [['outbox', {}]]);
    const file = new Blob(['voce']);
    // The file's bytes are requested after the key was fetched and before they are sealed. Purging
    // at this very moment lets the sign-out overtake the write.
    file.arrayBuffer = async () => {
      await other.vault.purgeAccount('giulia');
      return new ArrayBuffer(4);
    };
    // Whether the overtaken write fails or ends quietly does not matter here, only that no record
    // is left.
    await vault.writeTypedFiles('giulia', 'page', new Map([['file', file]])).catch(() => {});
    const store = 'quillorant-private-post-drafts';
    expect(await readStore(store, 'records')).toEqual([]);

    await vault.writeTyped('giulia', 'page', [['chat', {}]]);
    const [left] = await readStore<object>(store, 'records');
    await vault.purgeAccount('giulia');
    // Puts a record from before the purge back into the store, sealed with a key that is gone. The
    // next page's text must be written and read regardless of it.
    await writeRow(store, 'records', left!);
    await vault.writeTyped('giulia', 'next', [['chat', {}]]);
    expect(await vault.readTyped('giulia', 'next')).toEqual([['chat', {}]]);
    await vault.writeTyped('giulia', 'next', null);
    const later = await openPage();
    // The old record cannot be opened any more, so it must stop counting as unsent; waiting allows
    // for cleaning up in the background.
    await vi.waitFor(async () => expect(await later.vault.hasUnsent('giulia')).toBe(false));
  });

  it('is kept without what cannot be written, and goes before newer words', async () => {
    const first = await openPage();
    const file = new File(['x'], 'x.png');
    // A file inside another object cannot be kept as a file of the form, so this field is dropped
    // and the text beside it stays.
    first.keptForms.set('chat', { text: edit('Ecco'), attachment: edit({ file }) });
    // An address of this kind is valid only as long as the page that made it. The form has nothing
    // else, so it disappears entirely.
    first.keptForms.set('photo', { address: edit('blob:1') });
    await first.type('novel', 'a'.repeat(200_000));
    await first.end();

    const later = await openPage();
    expect(later.keptForms.entries().map(([key]) => key)).toEqual(['chat']);
    expect(later.keptForms.get('chat')).toEqual({ text: edit('Ecco') });
    // Restores older words into a form that already has newer ones: the old go first, on a line of
    // their own, and a field the form lacks is simply added.
    later.keptForms.restore([['chat', { text: edit('Vecchio'), sent: edit('Vecchio') }]]);
    expect(later.keptForms.get('chat')).toEqual({
      text: edit('Vecchio\nEcco'),
      sent: edit('Vecchio'),
    });
  });

  it('from before the store could be read is written right after that, without another timer', async () => {
    const { keepFormsOf, keptForms } = await import('#core/data/keptForms.ts');
    const { keepTypedTexts } = await import('./typedTexts.ts');
    // Stays open until the test resolves it, which holds the store in the state of not having been
    // read yet.
    const pages = Promise.withResolvers<string[]>();
    const writeTyped = vi.fn(async () => {});
    keepTypedTexts({
      listTyped: () => pages.promise,
      readTyped: async () => null,
      readTypedFile: async () => null,
      writeTyped,
      writeTypedFiles: async () => {},
      hasUnsent: async () => false,
    });
    keepFormsOf('giulia');
    keptForms.set('chat', { text: edit('Arrivo') });
    // The page is hidden while the store is still unread, so the write that this asks for cannot
    // happen yet and has to be remembered.
    dispatchEvent(new Event('pagehide'));
    // From here no timer fires by itself, so the write can only follow from the resolved promise.
    vi.useFakeTimers();
    pages.resolve([]);
    // Each await lets the pending promise callbacks run once; fifty are more than enough for the
    // chain from the list to the write.
    for (let step = 0; step < 50; step += 1) await Promise.resolve();
    vi.useRealTimers();
    const forms = [['chat', { text: edit('Arrivo') }]];
    // The page's name is random, so any string is accepted for it.
    expect(writeTyped).toHaveBeenCalledWith('giulia', expect.any(String), forms);
  });
});
