/*
 * Runs the post draft vault through its public calls, over a browser database and two simulated
 * phones. A test opens one page or several over the same device, writes through one and looks
 * through another, so what it finds has come from storage and not from memory. The first group
 * holds on each platform; the later ones cover the limits, two tabs and broken transactions in a
 * browser, and damaged or leftover files on a phone. Refusals are matched by the code in `failed`,
 * other failures by their message.
 */
import { serialize } from 'node:v8';
import { IDBObjectStore as FDBObjectStore } from 'fake-indexeddb';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { openBrowserDatabase, openDevice, readStore } from '../storage.fixtures.ts';
import type { Sealed } from '../crypto.ts';
import type {
  DraftPublishCommand,
  PostDraftHeads,
  PostDraftVaultKey,
  StoredPostDraft,
} from './draft.records.ts';

const name = 'quillorant-private-post-drafts';
const failed = { code: 'POST_DRAFT_STORAGE_FAILED' };
const home: PostDraftVaultKey = {
  accountId: 'giulia',
  contextType: 'worker',
  contextId: 'w1',
  surface: 'home-create',
};
const ids = Array.from({ length: 20 }, () => crypto.randomUUID());
/**
 * The first ids also serve as image ids in `images` and `sized`, while `image` by default takes
 * `ids[9]`, beyond the nine that the longest list uses.
 */
const [first, second] = ids as [string, string];

/**
 * The default id is fixed, so two plain calls give two images with one id. A test that needs
 * several valid images has to pass ids of its own.
 */
const image = (content = 'pixel', type = 'image/png', request_id = ids[9]!) => ({
  file: new File([content], 'cantiere.png', { type }),
  request_id,
});
const draft = (change: Partial<StoredPostDraft> = {}): StoredPostDraft => ({
  requestId: first,
  content: 'Cerco un falegname a Bergamo',
  metadata: { privacy: 'public', location: 'Bergamo' },
  images: [],
  command: null,
  ...change,
});
/**
 * The defaults agree with those of `draft`. A command that names another request id is refused, so
 * a test that changes the id must change it in both.
 */
const command = (change: Partial<DraftPublishCommand> = {}): DraftPublishCommand => ({
  request_id: first,
  content: 'Cerco un falegname a Bergamo',
  privacy: 'public',
  ...change,
});

/** A page of its own over the same device. */
async function openPage() {
  // Without this the import would return the modules already loaded, and a second page would share
  // what the first remembers about its slots. After it, two pages have only the device in common.
  vi.resetModules();
  const { createDefaultPostDraftVault } = await import('./postDraftVault.ts');
  return createDefaultPostDraftVault({
    projectId: 'ref',
    createRequestId: () => crypto.randomUUID(),
  });
}

const devices = {
  browser: openBrowserDatabase,
  android: () => openDevice('android'),
  ios: () => openDevice('ios'),
};

describe.each(Object.entries(devices))('drafts in %s', (_platform, openDeviceOrBrowser) => {
  // `void` keeps the opened device from becoming the hook's result, which the runner would
  // otherwise wait for or take as a cleanup.
  beforeEach(() => void openDeviceOrBrowser());

  it('come back after a restart with their images, and go when discarded', async () => {
    const vault = await openPage();
    expect(await vault.peek(home)).toBeNull();
    await vault.write(home, draft({ images: [image()] }));
    const later = await openPage();
    expect(await later.peek(home)).toEqual({ requestId: first, uncertain: false });
    const found = (await later.read(home))!;
    // The match asks for exactly one image with this id; its file is compared below by name, type
    // and bytes.
    expect(found).toMatchObject({ ...draft(), images: [{ request_id: ids[9] }] });
    const file = found.images[0]!.file as File;
    expect([file.name, file.type, await file.text()]).toEqual([
      'cantiere.png',
      'image/png',
      'pixel',
    ]);
    // An id that is not the stored one removes nothing, which the next line proves by still
    // finding the draft to remove.
    expect(await later.remove(home, second)).toBe(false);
    expect(await later.remove(home, first)).toBe(true);
    expect(await (await openPage()).peek(home)).toBeNull();
  });

  it('a publish of unknown outcome can only be sent again as it was', async () => {
    const vault = await openPage();
    const sent = draft({ images: [image()], command: command() });
    await vault.write(home, draft());
    await vault.write(home, sent);
    // Without a command the intent digest is null, which cannot equal the one kept in the pending
    // head.
    await expect(vault.write(home, draft())).rejects.toMatchObject(failed);
    const changed = draft({ command: command({ content: 'Altro' }) });
    await expect(vault.write(home, changed)).rejects.toMatchObject(failed);
    // The intent covers the command and the images but not the metadata, so this counts as the
    // same publish. The answer is true although the stored draft stays as it was.
    expect(await vault.write(home, { ...sent, metadata: {} })).toBe(true);
    expect(await vault.remove(home, first)).toBe(false);

    const later = await openPage();
    // The head is pending and the id fits, but this page has not looked at the slot yet, so it may
    // not settle the outcome.
    expect(await later.markRejected(home, first)).toBe(false);
    expect((await later.read(home))?.command).toEqual(command());
    // `confirmed` is what lifts the protection of a pending draft; the same call without it was
    // refused above.
    expect(await later.remove(home, first, { confirmed: true })).toBe(true);
    // The slot now holds only the mark of a published draft. A late write with the same id gets
    // false rather than an error, and a new id may take the slot.
    expect(await later.write(home, draft({ content: 'late' }))).toBe(false);
    expect(await later.read(home)).toBeNull();
    expect(await later.write(home, draft({ requestId: second }))).toBe(true);
    expect(await later.peek(home)).toEqual({ requestId: second, uncertain: false });
  });

  it('a refused draft is free to change, and uncertain again once published unchanged', async () => {
    const vault = await openPage();
    const sent = draft({ command: command() });
    await vault.write(home, sent);
    expect(await vault.markRejected(home, first)).toBe(true);
    // The stored body still contains the command, but `read` hands it out only while the head is
    // pending, so the draft comes back with a null command.
    expect(await vault.read(home)).toEqual(draft());
    // Same content means same revision, so only the state moves from rejected back to pending and
    // no part is sealed again.
    await vault.write(home, sent);
    expect(await (await openPage()).peek(home)).toEqual({ requestId: first, uncertain: true });
  });

  it('go with their account, and only with it', async () => {
    const vault = await openPage();
    const other = { ...home, accountId: 'marco' };
    for (const key of [home, other]) await vault.write(key, draft({ images: [image()] }));
    await vault.purgeAccount('giulia');
    expect(await vault.peek(home)).toBeNull();
    // The empty object stands for an image of any content: the match only demands that there is
    // one.
    expect(await vault.read(other)).toMatchObject(draft({ images: [{} as never] }));
    expect(await vault.write(home, draft())).toBe(true);
  });
});

describe('what may be kept', () => {
  const mention = { context_type: 'worker', context_id: 'w2', alias: 'luca' } as const;
  const images = (count: number) => ids.slice(0, count).map((id) => image('x', 'image/png', id));
  // Each file gets an id of its own and an accepted type, so that its size alone can be the reason
  // for a refusal.
  const sized = (...sizes: number[]) =>
    sizes.map((size, at) => {
      const file = new File([new Uint8Array(size)], '', { type: 'image/webp' });
      return { file, request_id: ids[at]! };
    });
  const mebibyte = 1024 * 1024;

  beforeEach(openBrowserDatabase);

  // Each row changes a valid draft in one respect. In the row for 128 KiB, "è" takes two bytes in
  // UTF-8: 60,000 × 2 + 6,000 × 2 = 132,000 bytes, above 131,072, though the text has fewer than
  // 60,001 characters. In the row for 24 MiB no single image passes 10 MiB; only their sum is one
  // byte too much.
  it.each<[string, Partial<StoredPostDraft>]>([
    ['an unknown setting', { metadata: { colour: 'red' } as never }],
    ['a mention without its profile', { metadata: { mentions: [{ ...mention, context_id: '' }] } }],
    ['a request id that is none', { requestId: 'x' }],
    ['a text of a whole book', { content: 'x'.repeat(60_001) }],
    [
      'more than 128 KiB',
      { content: 'è'.repeat(60_000), metadata: { location: 'è'.repeat(6000) } },
    ],
    ['nine images', { images: images(9) }],
    ['two images with one id', { images: [image(), image('other')] }],
    ['a GIF', { images: [image('x', 'image/gif')] }],
    ['an empty image', { images: [image('')] }],
    ['an image above 10 MiB', { images: sized(10 * mebibyte + 1) }],
    ['images above 24 MiB', { images: sized(8 * mebibyte, 8 * mebibyte, 8 * mebibyte + 1) }],
    ['the command of another draft', { command: command({ request_id: second }) }],
    ['a command with a mention its text lacks', { command: command({ mentions: [mention] }) }],
  ])('refuses %s', async (_what, change) => {
    const vault = await openPage();
    await expect(vault.write(home, draft(change))).rejects.toMatchObject(failed);
    // A refusal must come before anything is stored, so the slot is still empty.
    expect(await vault.peek(home)).toBeNull();
  });

  it('keeps as many images as fit, and of a command what publishes it', async () => {
    const vault = await openPage();
    // Eight images are the most that pass, as the row with nine shows. The additional member
    // `more` must not make the command invalid; it is merely left out of what is stored.
    const full = draft({
      images: images(8),
      metadata: { mentions: [mention], pollConsent: null, pollOptions: ['sì', 'no'] },
      command: { ...command({ content: 'ciao @luca', mentions: [mention] }), more: 1 } as never,
    });
    expect(await vault.write(home, full)).toBe(true);
    const found = (await vault.read(home))!;
    expect(found.images).toHaveLength(8);
    expect(found.command).toEqual(command({ content: 'ciao @luca', mentions: [mention] }));
  });

  it('sixteen slots and 64 parts for one account', async () => {
    const vault = await openPage();
    const slot = (at: number) => ({ ...home, contextId: `c${at}` });
    // Eight images and the body make nine parts, so seven such drafts take 63 of the 64. One more
    // image would need two parts and reach 65, while a draft of text alone needs one and just
    // fits.
    for (let at = 0; at < 7; at += 1) await vault.write(slot(at), draft({ images: images(8) }));
    const tooMuch = vault.write(slot(7), draft({ images: images(1) }));
    await expect(tooMuch).rejects.toThrow('POST_DRAFT_STORAGE_UNAVAILABLE');
    expect(await vault.peek(slot(7))).toBeNull();
    expect(await vault.write(slot(7), draft())).toBe(true);
    // Removing frees the parts but leaves a mark in each slot. Slots 0 to 7 and 8 to 15 therefore
    // make sixteen, and the next one is refused although seven of them hold no draft.
    for (let at = 0; at < 7; at += 1) await vault.remove(slot(at), first);
    for (let at = 8; at < 16; at += 1) await vault.write(slot(at), draft());
    await expect(vault.write(slot(16), draft())).rejects.toMatchObject(failed);
    // A marked slot can be used again by a draft with a new id, since that needs no further slot.
    expect(await vault.write(slot(3), draft({ requestId: second }))).toBe(true);
  });
});

describe('in a browser', () => {
  beforeEach(openBrowserDatabase);

  it('nothing readable rests in the database', async () => {
    const vault = await openPage();
    // The image's content is one of the words searched for below, so the sealed image part is
    // covered as well as the text.
    await vault.write(home, draft({ images: [image('falegname')], command: command() }));
    const [keys, sizes] = await Promise.all([
      readStore<PostDraftHeads & { key: CryptoKey }>(name, 'keys'),
      readStore(name, 'sizes'),
    ]);
    // A key that is not extractable can be used for sealing by the page but its bytes cannot be
    // exported.
    expect(keys[0]!.key.extractable).toBe(false);
    const heads = keys.map(({ heads }) => heads);
    const rows = await readStore<{ envelope: Sealed }>(name, 'records');
    const sealed = [
      ...rows.map(({ envelope }) => envelope),
      ...heads.flatMap(Object.values<Sealed>),
    ];
    // Base64 would hide a readable word from the search, so each cipher is also decoded to its
    // bytes. The serialized rows cover everything that lies outside the envelopes.
    const onDisk = [
      serialize([heads, rows, sizes]),
      ...sealed.map(({ cipher }) => Buffer.from(cipher, 'base64')),
    ];
    for (const secret of ['falegname', 'giulia', first, 'cantiere']) {
      expect(onDisk.some((part) => part.includes(secret))).toBe(false);
      // The serializer may write a string with two bytes a character, which a search for the UTF-8
      // bytes would miss.
      expect(onDisk.some((part) => part.includes(Buffer.from(secret, 'utf16le')))).toBe(false);
    }
  });

  it('of two tabs with one draft, the later is refused until it looks again', async () => {
    const [one, other] = [await openPage(), await openPage()];
    await one.write(home, draft());
    // The other page now remembers the head as it is here. The write that follows moves it, and
    // from then on that memory is out of date.
    await other.peek(home);
    await one.write(home, draft({ content: 'one' }));
    await expect(other.write(home, draft({ content: 'other' }))).rejects.toMatchObject(failed);
    expect(await other.remove(home, first)).toBe(false);
    // Reading counts as looking again, so the same write that was refused above now passes.
    expect(await other.read(home)).toMatchObject({ content: 'one' });
    expect(await other.write(home, draft({ content: 'other' }))).toBe(true);
  });

  it('of two tabs with a draft each, the later can publish once the first has', async () => {
    const [one, other] = [await openPage(), await openPage()];
    await other.peek(home);
    await one.write(home, draft({ command: command() }));
    const later = draft({ requestId: second, command: command({ request_id: second }) });
    // The slot holds a pending draft with another id. It is neither free nor this page's own, so
    // the write is refused whatever was seen before.
    await expect(other.write(home, later)).rejects.toMatchObject(failed);
    await one.remove(home, first, { confirmed: true });
    // No new look is needed here: a published draft leaves the slot free, and a free slot may be
    // taken by a page that last saw something else.
    expect(await other.write(home, later)).toBe(true);
  });

  it('a write that breaks off, or outlives its owner, leaves the draft as it was', async () => {
    const vault = await openPage();
    await vault.write(home, draft({ images: [image()] }));
    const next = draft({ content: 'next', images: [image('other')] });
    const { put } = FDBObjectStore.prototype;
    const broken = vi.spyOn(FDBObjectStore.prototype, 'put').mockImplementation(function (
      this: IDBObjectStore,
      row,
    ) {
      // The abort waits for a microtask, so the request for the row is made first and its
      // transaction is undone right after.
      if (this.name === 'keys') queueMicrotask(() => this.transaction.abort());
      return put.call(this, row);
    });
    await expect(vault.write(home, next)).rejects.toThrow('POST_DRAFT_STORAGE_UNAVAILABLE');
    broken.mockRestore();
    // `retire` lets `turns` calls pass and throws on the next one: with 0 the first check fails,
    // with 4 the fifth. The write is thus cut off at five successive points, and none of them may
    // change the stored draft.
    for (let turns = 0; turns < 5; turns += 1) {
      let left = turns;
      const retire = () => {
        if (left === 0) throw new Error('POST_DRAFT_BINDING_RETIRED');
        left -= 1;
      };
      await expect(vault.write(home, next, retire)).rejects.toThrow('POST_DRAFT_BINDING_RETIRED');
    }
    const found = await (await openPage()).read(home);
    expect(found).toMatchObject(draft({ images: [{} as never] }));
    // The page whose writes failed can still write without looking again, so the failures have not
    // spoiled what it remembers of the slot.
    expect(await vault.write(home, next)).toBe(true);
  });
});

describe('on a phone', () => {
  let device: ReturnType<typeof openDevice>;
  beforeEach(() => {
    device = openDevice('android');
  });

  it('a first draft that broke off leaves its slot free, and no file for long', async () => {
    const { set } = device.secureStore;
    let writes = 0;
    device.secureStore.set = (entry) => {
      writes += 1;
      // Thrown before the entry is stored, as if the application ended between its first and
      // second secure write.
      if (writes === 2) throw new Error('killed');
      set(entry);
    };
    const vault = await openPage();
    await expect(vault.write(home, draft({ images: [image()] }))).rejects.toThrow('killed');
    // The image and the body were already on disk when the write broke off, yet nothing points to
    // them, so the next page sees an empty slot.
    expect(device.files.size).toBe(2);
    const later = await openPage();
    expect(await later.peek(home)).toBeNull();
    expect(await later.write(home, draft({ requestId: second }))).toBe(true);
    // The new draft has no image and needs one file, so both leftovers are gone.
    expect(device.files.size).toBe(1);
  });

  it('a damaged file costs that draft, not the slot', async () => {
    const vault = await openPage();
    await vault.write(home, draft({ command: command() }));
    // A draft without images consists of the body alone, so the only file there is the one to
    // damage.
    const [file] = [...device.files.keys()];
    device.files.set(file!, '{"iv":');
    await expect(vault.read(home)).rejects.toMatchObject(failed);
    // `peek` answers from the head and opens no part. That is how a draft which can no longer be
    // read is still found, and can be removed.
    expect(await vault.peek(home)).toEqual({ requestId: first, uncertain: false });
    expect(await vault.remove(home, first)).toBe(true);
    expect(await vault.write(home, draft({ requestId: second }))).toBe(true);
  });

  it('a file that cannot be read just now costs nothing', async () => {
    const vault = await openPage();
    await vault.write(home, draft({ command: command() }));
    const { readFile } = device.plugins;
    device.plugins.readFile = () => {
      throw new Error('the device is locked');
    };
    // The device's own error comes through instead of a refusal, so a caller can tell a passing
    // failure from a damaged draft.
    await expect(vault.read(home)).rejects.toThrow('locked');
    device.plugins.readFile = readFile;
    expect(await vault.read(home)).toMatchObject({ command: command() });
  });

  it('a purge that broke off does not stand in the way of the next draft', async () => {
    const vault = await openPage();
    await vault.write(home, draft());
    // The secrets go while the file stays, which is the state of a purge that stopped halfway.
    device.secrets.clear();
    const later = await openPage();
    expect(await later.peek(home)).toBeNull();
    expect(await later.write(home, draft({ requestId: second }))).toBe(true);
    // One file means that the next draft has replaced the leftover and does not lie beside it.
    expect(device.files.size).toBe(1);
  });
});
