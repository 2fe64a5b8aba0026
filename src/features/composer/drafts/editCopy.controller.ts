import { type Edit, type Edits, keptForms } from '#core/data/keptForms.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import { postFieldsOf, startingSettings } from '../editor/composer.records.ts';
import { postImageLimits } from '../pieces/photo.records.ts';
import type { PostDraftState } from './draftState.records.ts';
import { freezeDraftValue, sameDraftValue } from './draftValues.records.ts';
import type { ComposerImage, PostDraftMetadata } from './postDraft.records.ts';

interface EditCopyOptions {
  /** As it was published. */
  draft: PostDraftState;
  owner: Acting;
  toImage(file: Blob, requestId: string): ComposerImage;
  onTaken(): void;
}

type Edited = Pick<PostDraftState, 'content' | 'images' | 'metadata'>;

/** What is kept, and changed elsewhere, as one. */
const membersOf = {
  words: ['content', 'mentions'],
  audience: ['privacy', 'privacyOrigin'],
  place: ['location'],
  link: ['externalLink'],
  poll: ['pollQuestion', 'pollOptions', 'pollConfirmed', 'pollEditing', 'pollConsent'],
} as const satisfies Record<string, readonly ('content' | keyof PostDraftMetadata)[]>;
type Part = keyof typeof membersOf;
const parts = Object.keys(membersOf) as Part[];

/** Less than any where an older version did not keep it. */
const reachOf = (audience: unknown) =>
  ['private', 'followers', 'public'].indexOf(audience as string);

interface Pictures {
  typed: readonly string[];
  over: readonly string[];
}
const idsOf = (images: readonly ComposerImage[]) => images.map(({ id }) => id!);

/** The device leaves out members without a value. */
const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Keeps all that was changed of a published post, until it is saved or thrown away. */
export function createEditCopy({ draft, owner, toImage, onTaken }: EditCopyOptions) {
  const key = `post edit ${JSON.stringify([owner, draft.selection.postId])}`;
  const { content, images, metadata } = draft;
  const original = draft.original!;
  const published: Edited = { content, images, metadata };
  const publishedValue: Record<Part, unknown> = {
    words: content,
    audience: original.privacy,
    place: metadata.location,
    link: metadata.externalLink,
    poll: original.poll,
  };

  function valueOf(part: Part, edited: Edited = draft) {
    const all = { privacy: original.privacy, ...edited.metadata, content: edited.content };
    return Object.fromEntries(membersOf[part].map((name) => [name, all[name]]));
  }
  const isChanged = (part: Part) => !isSame(valueOf(part), valueOf(part, published));
  const hasOtherImages = () => !isSame(idsOf(draft.images), idsOf(published.images));

  /** Those to show, in their places among those that the post has already. */
  function chosenOf({ typed, over }: Pictures, files: Edits): readonly string[] {
    const already = idsOf(draft.images);
    // An older version kept them unchanged, too.
    if (isSame(typed, over)) return already;
    const left = typed.filter((id) => files[id] || already.includes(id));
    // A new one that the device did not keep must not take away the one whose place it took.
    const all = [...new Set([...already, ...left])].slice(0, postImageLimits.count);
    return left.length === typed.length ? typed : all;
  }

  /** Whether a save may have brought them into the post, where new ones have other ids. */
  function mayHaveArrived({ typed, over }: Pictures): boolean {
    const already = idsOf(published.images);
    const areNew = (...ids: string[]) => !ids.some((id) => over.includes(id));
    return (
      typed.length === already.length &&
      typed.every((id, place) => id === already[place] || areNew(id, already[place]!))
    );
  }

  /** With the blanks gone and the link completed, as the backend has it after a save. */
  function asSent(edited: Edited): unknown {
    const settings = { ...startingSettings(original.privacy), ...edited.metadata };
    try {
      return postFieldsOf({ ...edited, settings }, owner, original);
    } catch {
      return edited;
    }
  }

  /** Lays it over the post as it is now. Where the same has changed there since, the editor says so. */
  function takeUp(): void {
    const kept = keptForms.get(key);
    if (!kept || !draft.original || draft.command || draft.lease) return;
    // Whoever comes back must agree again before votes are lost.
    const typedOf = (part: Part) => {
      const typed = kept[part]!.typed as object;
      return part === 'poll' ? { ...typed, pollConsent: null } : typed;
    };
    // What was changed before the device gave the rest back stays.
    const taken = parts.filter(
      (part) => kept[part] && !isChanged(part) && !isSame(typedOf(part), valueOf(part)),
    );
    const pictures = (kept.images ?? kept.pictures) as Pictures | undefined;
    const chosen = pictures && !hasOtherImages() ? chosenOf(pictures, kept) : idsOf(draft.images);
    const arePicturesTaken = !isSame(chosen, idsOf(draft.images));
    const isTaken = taken.length > 0 || arePicturesTaken;
    if (!isTaken && (parts.some(isChanged) || hasOtherImages())) return;

    const values = taken.map(typedOf);
    const { content, ...settings } = Object.assign({ content: draft.content }, ...values);
    const metadata = { ...draft.metadata, ...settings };
    const next: Edited = { content, images: draft.images, metadata };
    // It was saved before the application ended.
    const mayBeSaved = !arePicturesTaken || mayHaveArrived(pictures!);
    if (mayBeSaved && sameDraftValue(asSent(next), asSent(published))) return keptForms.close(key);
    if (arePicturesTaken) {
      next.images = chosen.flatMap((id) => {
        const file = kept[id]?.typed as Blob | undefined;
        return file ? toImage(file, id) : draft.images.filter((image) => image.id === id);
      });
      draft.conflict ||= !isSame(pictures!.over, idsOf(published.images));
    }
    const hasMoved = (part: Part) => !isSame(kept[part]!.over, publishedValue[part]);
    draft.conflict ||= taken.some((part) => part !== 'audience' && hasMoved(part));
    // Chosen for more readers than today's, or when the post had others; or written for fewer.
    const isUnsure = taken.includes('audience')
      ? hasMoved('audience') || reachOf(metadata.privacy) > reachOf(original.privacy)
      : reachOf(original.privacy) > reachOf(kept.readers?.over);
    if (isUnsure && !isChanged('audience')) {
      next.metadata = { ...metadata, privacyOrigin: 'auto' };
    }
    Object.assign(draft, freezeDraftValue(next));
    onTaken();
  }
  takeUp();
  // The device may give them back only after the editor was opened.
  const stop = keptForms.subscribe(takeUp);

  return Object.freeze({
    schedule(): void {
      const changed = parts.filter(isChanged);
      if (changed.length === 0 && !hasOtherImages()) return keptForms.close(key);
      // Not as `audience`: it would lie over a choice that the device gives back only later.
      const edits: Record<string, Edit> = { readers: { typed: null, over: original.privacy } };
      for (const part of changed) {
        edits[part] = { typed: valueOf(part), over: publishedValue[part] };
      }
      if (hasOtherImages()) {
        edits.images = { typed: idsOf(draft.images), over: idsOf(published.images) };
        for (const { id, file } of draft.images) if (file) edits[id!] = { typed: file, over: null };
      }
      keptForms.set(key, edits);
    },
    stop,
    /** It was saved or thrown away. */
    letGo(): void {
      stop();
      keptForms.close(key);
    },
  });
}
