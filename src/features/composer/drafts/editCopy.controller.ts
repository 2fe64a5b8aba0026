import { type Edits, keptForms } from '#core/data/keptForms.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { PostMention } from '#features/posts/adapter/mentions.records.ts';
import { postImageLimits } from '../pieces/photo.records.ts';
import type { PostDraftState } from './draftState.records.ts';
import { freezeDraftValue, sameDraftValue } from './draftValues.records.ts';
import type { ComposerImage } from './postDraft.records.ts';

interface Words {
  content: string;
  mentions?: readonly PostMention[];
}

interface EditCopyOptions {
  draft: PostDraftState;
  owner: Acting;
  toImage(file: Blob, requestId: string): ComposerImage;
  onTaken(): void;
}

const idsOf = (images: readonly ComposerImage[]) => images.map(({ id }) => id);

/** Keeps the words of a published post that is being edited, and the pictures chosen for it. */
export function createEditCopy({ draft, owner, toImage, onTaken }: EditCopyOptions) {
  const key = `post edit ${JSON.stringify([owner, draft.selection.postId])}`;
  const isChanged = () =>
    draft.content !== draft.original?.content ||
    !sameDraftValue(idsOf(draft.images), idsOf(draft.original.media));

  /** The chosen ones, in their places among those that the post has already. */
  function picturesOf({ pictures, ...files }: Edits): readonly ComposerImage[] {
    // Where those are others by now, these may be among them: the application can end during a save.
    const published = idsOf(draft.images) as string[];
    if (!pictures || !sameDraftValue(pictures.over, published)) return draft.images;
    const chosen = pictures.typed as string[];
    const left = chosen.filter((id) => files[id] || published.includes(id));
    // A new one that the device did not keep must not take away the one whose place it took.
    const all = [...new Set([...published, ...left])].slice(0, postImageLimits.count);
    return (left.length === chosen.length ? chosen : all).flatMap((id) => {
      const file = files[id]?.typed as Blob | undefined;
      return file ? toImage(file, id) : draft.images.filter((image) => image.id === id);
    });
  }

  /** Lays them over the post as it is now. Where its text has changed since, the editor says so. */
  function takeUp(): void {
    const kept = keptForms.get(key);
    const { original } = draft;
    if (!kept || !original || isChanged() || draft.command || draft.lease) return;
    const { content, mentions = [] } = (kept.words?.typed ?? original) as Words;
    const metadata = { ...draft.metadata, mentions };
    Object.assign(draft, freezeDraftValue({ content, metadata, images: picturesOf(kept) }));
    // It was saved before the application ended.
    if (!isChanged()) return keptForms.close(key);
    draft.conflict ||= content !== original.content && kept.words?.over !== original.content;
    onTaken();
  }
  takeUp();
  // The device may give them back only after the editor was opened.
  const stop = keptForms.subscribe(takeUp);

  return Object.freeze({
    schedule(): void {
      const { content, images, metadata, original } = draft;
      if (!original || !isChanged()) return keptForms.close(key);
      const words: Words = { content, mentions: metadata.mentions ?? [] };
      const files = images.flatMap(({ id, file }) =>
        file ? [[id, { typed: file, over: null }]] : [],
      );
      keptForms.set(key, {
        ...(content !== original.content && { words: { typed: words, over: original.content } }),
        pictures: { typed: idsOf(images), over: idsOf(original.media) },
        ...Object.fromEntries(files),
      });
    },
    stop,
    /** It was saved or thrown away. */
    letGo(): void {
      stop();
      keptForms.close(key);
    },
  });
}
