import { type Flights, runSingleFlight } from '#core/data/keyedRuns.ts';
import type { PartitionKey } from '#storage/cache/cache.records.ts';
import { type Bytes, digestOf, seal, toBytes, unseal } from '../crypto.ts';
import {
  draftRefused,
  type PostDraftHead,
  type PostDraftHeads,
  type PostDraftPart,
  type PostDraftPlace,
  type PostDraftRevision,
  type PostDraftStorageAdapter,
  type PostDraftVaultKey,
  postDraftHead,
  postDraftVaultKey,
} from './draft.records.ts';

/** A slot as an operation finds it. */
interface OpenSlot extends PostDraftPlace {
  owner: PartitionKey | null;
  head: PostDraftHead | null;
  /** The stored head, as a change must still find it. */
  text: string;
}

/** Shared by every vault of the page: work on one account's drafts never overlaps. */
const queue: Flights = { flights: new Map() };
export const ignore = () => {};

/** The encrypted side of the vault: heads, parts, and whether another tab changed them. */
export function createDraftSlots(adapter: PostDraftStorageAdapter, projectId: string) {
  const partitionOf = (accountId: string) => digestOf(['post-drafts-v1', projectId, accountId]);
  const queueOf = (accountId: string) => JSON.stringify([projectId, accountId]);
  const placeKey = ({ partition, slot }: PostDraftPlace) => `${partition}:${slot}`;
  /** The heads that each slot may hold if nobody else changed it since this vault looked. */
  const seen = new Map<string, string[]>();

  async function open(at: PostDraftPlace): Promise<OpenSlot> {
    const owner = await adapter.key(at.partition, false);
    const sealed = owner?.heads[at.slot];
    if (!owner || !sealed) return { ...at, owner, head: null, text: 'null' };
    const text = JSON.stringify(sealed);
    try {
      const content = await unseal(owner.key, sealed, `${placeKey(at)}:head`, 4096);
      const head: unknown = JSON.parse(new TextDecoder().decode(content));
      return { ...at, owner, head: postDraftHead(head) ? head : null, text };
    } catch {
      // Nobody can open it ever again: the slot is free for the next draft.
      return { ...at, owner, head: null, text };
    }
  }

  /** Writes a head, with a revision's parts if given. An error leaves open whether it did. */
  async function moveHead(
    at: OpenSlot,
    owner: PartitionKey,
    head: PostDraftHead,
    draft?: PostDraftRevision,
    assertCurrent = ignore,
  ): Promise<boolean> {
    const content = toBytes(JSON.stringify(head));
    const sealed = await seal(owner.key, content, `${placeKey(at)}:head`);
    const next = JSON.stringify(sealed);
    const change = { keyId: owner.id, expected: at.text, head: sealed };
    seen.set(placeKey(at), [at.text, next]);
    const isMoved = draft
      ? await adapter.commitDraft(at, change, draft, assertCurrent)
      : await adapter.commitHead(at, change);
    if (isMoved) seen.set(placeKey(at), [next]);
    return isMoved;
  }

  const aboutPart = (at: OpenSlot, revision: string, part: string) =>
    [placeKey(at), revision, part].join(':');

  /** Work on what belongs to no slot. The key is made where `isWriting`, else null stands for none. */
  const beside = <T>(
    accountId: string,
    isWriting: boolean,
    work: (partition: string, owner: (PartitionKey & PostDraftHeads) | null) => Promise<T>,
  ): Promise<T> =>
    runSingleFlight(queue, queueOf(accountId), ignore, async () => {
      const partition = await partitionOf(accountId);
      return work(partition, await adapter.key(partition, isWriting));
    });

  return Object.freeze({
    async run<T>(
      key: PostDraftVaultKey,
      assertCurrent: () => void,
      work: (at: OpenSlot) => Promise<T>,
    ): Promise<T> {
      if (!postDraftVaultKey(key)) throw draftRefused();
      const { accountId, contextType, contextId, surface } = key;
      return runSingleFlight(queue, queueOf(accountId), assertCurrent, async () => {
        const partition = await partitionOf(accountId);
        const slot = await digestOf([contextType, contextId, surface]);
        return work(await open({ partition, slot }));
      });
    },
    see: (at: OpenSlot) => void seen.set(placeKey(at), [at.text]),
    /** Undefined for a slot that this vault never looked at. */
    isUnchanged: (at: OpenSlot) => seen.get(placeKey(at))?.includes(at.text),
    moveHead,

    async sealPart(
      at: OpenSlot,
      owner: PartitionKey,
      revision: string,
      part: string,
      content: Bytes,
    ): Promise<PostDraftPart> {
      return { part, envelope: await seal(owner.key, content, aboutPart(at, revision, part)) };
    },
    async openPart(at: OpenSlot, part: string, maxBytes: number): Promise<Bytes> {
      const [owner, head] = [at.owner!, at.head!];
      const stored = await adapter.readRecord(at, head.revision, part);
      const about = aboutPart(at, head.revision, part);
      const content =
        stored && (await unseal(owner.key, stored, about, maxBytes).catch(() => null));
      if (content) return content;
      // Its command can never be sent again: left uncertain, it could not even be discarded.
      if (head.state === 'pending') await moveHead(at, owner, { ...head, state: 'rejected' });
      throw draftRefused();
    },

    /** The heads of all drafts that the account keeps. */
    list: (accountId: string): Promise<PostDraftHead[]> =>
      beside(accountId, false, async (partition, owner) => {
        const slots = Object.keys(owner?.heads ?? {});
        const found = await Promise.all(slots.map((slot) => open({ partition, slot })));
        return found.flatMap(({ head }) => head ?? []);
      }),
    beside,

    purge: (accountId: string): Promise<void> =>
      runSingleFlight(queue, queueOf(accountId), ignore, async () => {
        const partition = await partitionOf(accountId);
        await adapter.purge(partition);
        for (const place of seen.keys()) if (place.startsWith(partition)) seen.delete(place);
      }),
  });
}

export type DraftSlots = ReturnType<typeof createDraftSlots>;
