/*
 * Keeps post drafts as sealed parts, over the adapter for a phone or for a browser. Each draft
 * call runs through `slots.run`, which hands it the slot with its current head: the state, the
 * request id and the revision. A write checks the draft, seals the images and the body under the
 * new revision and only then moves the head, so a write that stops before that leaves the old
 * draft in force. A head is saved, or pending once there is a command; a refusal makes it
 * rejected, and removal leaves it committed.
 */
import { isNativePlatform } from '#core/native/platform.ts';
import { digestOf, sha256, toBytes } from '../crypto.ts';
import {
  draftRefused,
  POST_DRAFT_LIMITS,
  type PostDraftBody,
  type PostDraftHead,
  type PostDraftStorageAdapter,
  type PrivateVault,
  postDraftBody,
  publishCommandMembers,
  type StoredPostDraft,
} from './draft.records.ts';
import { createDraftSlots, ignore } from './draftSlots.ts';
import { createTypedTextVault } from './typedTextVault.ts';
import { createWebPostDraftAdapter } from './webStorage.ts';

const readBytes = async (file: Blob) => new Uint8Array(await file.arrayBuffer());
const sizeOf = (files: readonly { size: number }[]) =>
  files.reduce((sum, { size }) => sum + size, 0);

/** The draft without its images' bytes; refused when it may not be kept. */
async function describe(draft: StoredPostDraft, assertCurrent: () => void): Promise<PostDraftBody> {
  const { requestId, content, metadata, command } = draft;
  // Summed from the stated sizes before any file is read, so that a draft which is too large is
  // never loaded into memory.
  if (sizeOf(draft.images.map(({ file }) => file)) > POST_DRAFT_LIMITS.totalBytes) {
    throw draftRefused();
  }
  const images = [];
  for (const { file, request_id } of draft.images) {
    const digest = await sha256(await readBytes(file));
    // Reading and hashing take time, and the caller's right to write may have ended meanwhile. The
    // check is therefore repeated for every image.
    assertCurrent();
    const name = 'name' in file ? String(file.name).slice(0, 255) : '';
    images.push({ digest, request_id, type: file.type, size: file.size, name });
  }
  // Copies only the known members. One that the command lacks becomes undefined here, and
  // `JSON.stringify` then drops it.
  const kept = command && Object.fromEntries(publishCommandMembers.map((n) => [n, command[n]]));
  const text = JSON.stringify({ version: 1, requestId, content, metadata, images, command: kept });
  // Checking the parsed text rather than the object means that the rules are applied to exactly
  // what `read` will find later.
  const body: unknown = JSON.parse(text);
  const isSound = postDraftBody(body) && toBytes(text).length <= POST_DRAFT_LIMITS.jsonBytes;
  if (!isSound) throw draftRefused();
  return body;
}

/** The same draft always has the same revision, in the form of a UUID. */
async function revisionOf(body: PostDraftBody): Promise<string> {
  const digest = await digestOf(body);
  // The slices skip the characters at 12 and 16, where the fixed 4 and 8 of a UUID go. A digest
  // 0123456789abcdef0123456789abcdef gives 01234567-89ab-4def-8123-456789abcdef.
  const [a, b, c, d, e] = [
    [0, 8],
    [8, 12],
    [13, 16],
    [17, 20],
    [20, 32],
  ].map(([from, to]) => digest.slice(from, to));
  return `${a}-${b}-4${c}-8${d}-${e}`;
}

function createPostDraftVault(options: {
  adapter: PostDraftStorageAdapter;
  projectId: string;
}): PrivateVault {
  const slots = createDraftSlots(options.adapter, options.projectId);

  return Object.freeze<PrivateVault>({
    ...createTypedTextVault(options.adapter, slots),

    peek: (key) =>
      slots.run(key, ignore, async (at) => {
        // Records the head this page has seen. `write`, `markRejected` and `remove` compare
        // against it to notice another tab's change.
        slots.see(at);
        const { head } = at;
        if (!head || head.state === 'committed') return null;
        return { requestId: head.requestId, uncertain: head.state === 'pending' };
      }),

    write: (key, draft, assertCurrent = ignore) =>
      slots.run<boolean>(key, assertCurrent, async (at) => {
        const { head } = at;
        const isSame = head?.requestId === draft.requestId;
        // Another tab's post that is published already leaves nothing to write over.
        const isFree = head?.state === 'committed';
        if (isFree && isSame) {
          slots.see(at);
          return false;
        }
        // Only a plain false counts against the page here, so a first write needs no look
        // beforehand. `markRejected` is stricter and wants a true answer.
        const isOwn = (!head || isSame) && slots.isUnchanged(at) !== false;
        if (!isFree && !isOwn) throw draftRefused();
        const body = await describe(draft, assertCurrent);
        const { requestId, command, images } = body;
        // Needs the image digests from `describe`, which is why the whole draft is read even when
        // it is already pending.
        const intentDigest = command && (await digestOf({ intent: command, images }));
        const isPending = head?.state === 'pending';
        if (isPending && intentDigest !== head.intentDigest) throw draftRefused();
        // The same intent again is a repeated send: it is allowed, and nothing is stored anew.
        if (isPending) {
          slots.see(at);
          return true;
        }

        // Reached only by an accepted draft, so a refused one never asks the adapter for a key.
        const owner = at.owner ?? (await options.adapter.key(at.partition, true))!;
        const revision = await revisionOf(body);
        const state = command ? 'pending' : 'saved';
        const bytes = sizeOf(images);
        const next: PostDraftHead = { version: 1, state, requestId, revision, bytes, intentDigest };
        // The revision is derived from the body, so an equal one means that the parts are already
        // stored and at most the state has to move.
        if (head?.revision === revision) {
          slots.see(at);
          // Published again unchanged after a refusal, its outcome is as unknown as the first time.
          const isMoved = head.state === state || (await slots.moveHead(at, owner, next));
          if (!isMoved) throw draftRefused();
          return true;
        }
        const parts = [];
        // Image parts are named by their position, "0", "1" and so on, and the text is named
        // "body". `read` finds them by the same names, so both sides must change together.
        for (const [index, { file }] of draft.images.entries()) {
          assertCurrent();
          const content = await readBytes(file);
          parts.push(await slots.sealPart(at, owner, revision, String(index), content));
        }
        const text = toBytes(JSON.stringify(body));
        parts.push(await slots.sealPart(at, owner, revision, 'body', text));
        assertCurrent();
        const keep = head && head.state !== 'committed' ? head.revision : null;
        const draftParts = { revision, parts, keep };
        if (!(await slots.moveHead(at, owner, next, draftParts, assertCurrent))) {
          throw draftRefused();
        }
        assertCurrent();
        return true;
      }),

    read: (key, assertCurrent = ignore) =>
      slots.run(key, assertCurrent, async (at) => {
        slots.see(at);
        const { head } = at;
        if (!head || head.state === 'committed') return null;
        // The same limit that `describe` applies before storing, so each body that was accepted
        // can also be opened.
        const text = await slots.openPart(at, 'body', POST_DRAFT_LIMITS.jsonBytes);
        const body: unknown = JSON.parse(new TextDecoder().decode(text));
        if (!postDraftBody(body)) throw draftRefused();
        const images = [];
        for (const [index, { digest, request_id, type, size, name }] of body.images.entries()) {
          assertCurrent();
          const bytes = await slots.openPart(at, String(index), size);
          // The body states size and digest of each image. A part that is cut short or belongs
          // elsewhere refuses the whole draft instead of returning a wrong picture.
          if (bytes.length !== size || (await sha256(bytes)) !== digest) throw draftRefused();
          images.push({ request_id, file: new File([bytes], name, { type }) });
        }
        assertCurrent();
        const { requestId, content, metadata } = body;
        const command = head.state === 'pending' ? body.command : null;
        return { requestId, content, metadata, images, command };
      }),

    markRejected: (key, requestId) =>
      slots.run(key, ignore, async (at) => {
        const { head, owner } = at;
        const isPending = head?.state === 'pending' && head.requestId === requestId;
        if (!isPending || !slots.isUnchanged(at)) return false;
        // The revision stays, so publishing the unchanged draft again only moves the state.
        return slots.moveHead(at, owner!, { ...head, state: 'rejected' });
      }),

    remove: (key, requestId, { confirmed = false } = {}) =>
      slots.run(key, ignore, async (at) => {
        const { head, owner } = at;
        if (!head) return true;
        const isUncertain = head.state === 'pending' && !confirmed;
        const isOther = head.requestId !== requestId || slots.isUnchanged(at) === false;
        if (isOther || isUncertain) return false;
        // What stays tells a late write of the same draft that it has been published.
        const mark: PostDraftHead = { ...head, state: 'committed', bytes: 0 };
        const nothing = { revision: null, parts: [], keep: head.revision };
        if (!(await slots.moveHead(at, owner!, mark, nothing))) throw draftRefused();
        return true;
      }),

    purgeAccount: slots.purge,
  });
}

export async function createDefaultPostDraftVault(options: {
  projectId: string;
  createRequestId: () => string;
}): Promise<PrivateVault> {
  const { projectId, createRequestId } = options;
  // The native adapter is imported only on a phone, so a browser does not load it.
  const adapter = isNativePlatform()
    ? (await import('./nativeStorage.ts')).createNativePostDraftAdapter(createRequestId)
    : await createWebPostDraftAdapter(createRequestId);
  return createPostDraftVault({ adapter, projectId });
}
