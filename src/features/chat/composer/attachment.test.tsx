/*
 * Tests how attachments are prepared, held and settled, against a simulated browser. Object
 * addresses, image decoding and canvas encoding are replaced, and each case sets the simulated
 * width, encoder and output size. The set of live addresses is shared with the fakes, so a test
 * can check that every preview was released. The later tests work on the kept forms directly and
 * check what settleDraft leaves in them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { keptForms } from '#core/data/keptForms.ts';
import { createAttachment } from './attachment.controller.ts';
import { formatAttachmentSize } from './attachmentDraft.records.ts';
import { settleDraft } from './messageDraft.controller.ts';
import { prepareChatAttachment } from './prepareAttachment.controller.ts';
import { imageFormatLabel } from './sharedImage.records.ts';

/**
 * The bytes are all zero: only name, type and size matter, as decoding is faked.
 */
const fileOf = (name: string, type: string, size = 1000) =>
  new File([new Uint8Array(size)], name, { type });
/**
 * The addresses created and not yet revoked; an empty set at the end means that no preview leaked.
 */
const addresses = new Set<string>();
/**
 * What the fakes below read when they are used: the decoded width, whether the canvas can write
 * WebP, and the bytes of its output.
 */
const browser = { width: 0, writesWebp: true, encodedSize: 0 };

beforeEach(() => {
  // Set anew before each test, since the cases change this shared object.
  Object.assign(browser, { width: 1000, writesWebp: true, encodedSize: 500 });
  addresses.clear();
  // A set keeps the order of insertion and add returns the set, so the last element is the address
  // just made.
  vi.spyOn(URL, 'createObjectURL').mockImplementation(
    () => [...addresses.add(`blob:${crypto.randomUUID()}`)].at(-1)!,
  );
  vi.spyOn(URL, 'revokeObjectURL').mockImplementation((url) => void addresses.delete(url));
  vi.stubGlobal(
    'Image',
    class {
      naturalWidth = browser.width;
      naturalHeight = 800;
      async decode() {}
    },
  );
  const canvas = HTMLCanvasElement.prototype;
  vi.spyOn(canvas, 'getContext').mockReturnValue({ drawImage() {}, fillRect() {} } as never);
  vi.spyOn(canvas, 'toBlob').mockImplementation((done, type = '') => {
    // Like a real canvas, which writes PNG when it does not know the type asked for. The code
    // under test has to look at the type it got, not the one it requested.
    const written = type === 'image/webp' && !browser.writesWebp ? 'image/png' : type;
    done(fileOf('', written, browser.encodedSize));
  });
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

// Each source has 1000 bytes. A result of 970 saves too little and the PNG stays, while 950 is
// taken. The 4000 pixel JPEG is over the limit of 2048 and is converted though the result is
// larger, and so is the GIF. Without WebP the HEIC becomes JPEG and the PNG stays. The audio rows
// show name and type being brought into agreement.
it.each([
  ['a.png', 'image/png', { encodedSize: 970 }, 'a.png image/png'],
  ['a.png', 'image/png', { encodedSize: 950 }, 'a.webp image/webp'],
  ['a.jpg', 'image/jpeg', { encodedSize: 2000, width: 4000 }, 'a.webp image/webp'],
  ['a.gif', 'image/gif', { encodedSize: 2000 }, 'a.webp image/webp'],
  ['a.heic', 'image/heic', { writesWebp: false }, 'a.jpg image/jpeg'],
  ['a.png', 'image/png', { writesWebp: false }, 'a.png image/png'],
  ['voice', 'audio/aac', {}, 'voice.m4a audio/mp4'],
  ['note.m4a', 'application/octet-stream', {}, 'note.m4a audio/mp4'],
  ['song.mp3', 'audio/mp3', {}, 'song.mp3 audio/mpeg'],
])('prepares %s of type %s in a browser with %j', async (name, type, change, expected) => {
  Object.assign(browser, change);
  const { file, previewUrl } = await prepareChatAttachment(fileOf(name, type));
  expect(`${file?.name} ${file?.type}`).toBe(expected);
  // Just the preview handed out is still live; any address used along the way has been revoked.
  expect([...addresses]).toEqual([previewUrl]);
});

// The name decides for a.webm, a video despite its audio type. The SVG counts as an image but not
// as an accepted format, and the last file is one byte over 12 MiB.
it.each([
  [fileOf('a.webm', 'audio/webm'), 'I video non sono ancora supportati'],
  [fileOf('a.svg', 'image/svg+xml'), 'Formato immagine non supportato'],
  [fileOf('a.pdf', 'application/pdf'), 'Formato allegato non supportato'],
  [fileOf('a.png', 'image/png', 12 * 2 ** 20 + 1), 'Massimo 12 MB'],
])('refuses file %#', async (file, sentence) => {
  await expect(prepareChatAttachment(file)).rejects.toThrow(sentence);
});

it('a file that was removed while it was prepared leaves nothing behind', async () => {
  const attachment = createAttachment(null);
  const choosing = attachment.choose(fileOf('a.png', 'image/png'));
  // Called before the preparation can end, so the draft that arrives afterwards is out of date.
  // Both its preview and the one shown at once must be released.
  attachment.drop();
  expect(await choosing).toBeUndefined();
  expect(attachment.getSnapshot().draft).toBeNull();
  expect(addresses.size).toBe(0);
});

it('a file that was being prepared when one left is there on return', async () => {
  const left = createAttachment(null);
  const choosing = left.choose(fileOf('a.mp3', 'audio/mpeg'));
  left.dispose();
  // No key is given, so this composer shares its record of attempts with the one before. Creating
  // it with nothing kept does not retire the preparation under way, and the file still arrives.
  const attachment = createAttachment(null);
  attachment.take((await choosing)!);
  expect(attachment.getSnapshot()).toMatchObject({ status: 'ready', draft: { name: 'a.mp3' } });

  const late = attachment.choose(fileOf('b.mp3', 'audio/mpeg'));
  attachment.dispose();
  const returned = createAttachment(null);
  // Choosing here begins a newer attempt in the shared record. The late file of the composer that
  // was left therefore ends as undefined and cannot replace this one.
  expect(await returned.choose(fileOf('c.mp3', 'audio/mpeg'))).toMatchObject({ name: 'c.mp3' });
  expect(await late).toBeUndefined();
  returned.drop();
  expect(addresses.size).toBe(0);
});

it('a confirmed message takes its own file with it, not the one that was ready meanwhile', () => {
  const keys = { written: 'written', context: 'context' };
  const [sent, next] = ['a.png', 'b.png'].map((name) => fileOf(name, 'image/png')) as [File, File];
  // Stores a sent text together with the given file, settles the message that carried the first
  // file, and returns the names of the edits that remain.
  const left = (attached: File) => {
    const edits = { text: 'Ciao', sent: 'Ciao', file: attached, attachment: {} };
    keptForms.set(
      keys.written,
      Object.fromEntries(Object.entries(edits).map(([name, typed]) => [name, { typed, over: '' }])),
    );
    settleDraft(keys, true, sent);
    return Object.keys(keptForms.get(keys.written)!);
  };
  // The same file goes with its message. Another one stays with its details, although text and
  // sent are cleared in both cases.
  expect([left(sent), left(next)]).toEqual([[], ['file', 'attachment']]);
});

it('what the next message answers stays when the last has arrived, and goes with the next', () => {
  const keys = { written: 'written', context: 'context' };
  const edit = (typed: unknown) => ({ typed, over: null });
  const [replyTo, reference] = [edit({ id: 'm1' }), edit({ postId: 'p1' })];
  // Writes a message anew, settles it, and returns what is left of the context. A forwarded one
  // has no sent text of its own.
  const settle = (isDone: boolean, isForwarded = false) => {
    keptForms.set(keys.written, {
      text: edit('Ciao'),
      ...(!isForwarded && { sent: edit('Ciao') }),
    });
    settleDraft(keys, isDone);
    return keptForms.get(keys.context);
  };
  keptForms.set(keys.context, { replyTo, reference, isForNext: edit(true) });
  // A failure keeps reply and reference but uses up the isForNext mark; without the mark, the
  // following success clears the whole context.
  expect([settle(false), settle(true)]).toEqual([{ replyTo, reference }, undefined]);
  keptForms.set(keys.context, { replyTo, reference, isForNext: edit(true) });
  // With the mark still there, a success takes the reference and leaves the reply, which then goes
  // with the next message.
  expect([settle(true), settle(true)]).toEqual([{ replyTo }, undefined]);
  keptForms.set(keys.context, { replyTo, isForNext: edit(true) });
  expect([settle(true, true), settle(true)]).toEqual([{ replyTo }, undefined]);
});

it('names sizes and formats', () => {
  // Covers the edges: a negative size becomes 0 B, and from 10 units on the decimal is dropped, so
  // 10 MiB reads 10 MB and 1 MiB reads 1.0 MB.
  const sizes = [-1, 512, 1536, 256_000, 2 ** 20, 10 * 2 ** 20].map(formatAttachmentSize);
  expect(sizes).toEqual(['0 B', '512 B', '1.5 KB', '250 KB', '1.0 MB', '10 MB']);
  // The query does not count as part of the name. A missing or overlong extension falls back to
  // the general word, and so does %E0, which is not valid percent encoding.
  const formats = ['/photo.webp?token=x', '/image', '/file.verylongext', '/%E0.png'];
  expect(formats.map(imageFormatLabel).join(' ')).toBe('WEBP IMMAGINE IMMAGINE IMMAGINE');
});
