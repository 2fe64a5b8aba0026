import { keptForms } from '#core/data/keptForms.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { PostMention } from '#features/posts/adapter/mentions.records.ts';
import type { PostDraftState } from './draftState.records.ts';

interface Words {
  content: string;
  mentions: readonly PostMention[];
}

/** Keeps the words of a published post that is being edited; its pictures stay with the post. */
export function createEditCopy(draft: PostDraftState, owner: Acting) {
  const key = `post edit ${JSON.stringify([owner, draft.selection.postId])}`;
  const isAsPublished = () => draft.content === draft.original?.content;

  return Object.freeze({
    schedule(): void {
      if (!draft.original || isAsPublished()) return keptForms.close(key);
      const { content, metadata, original } = draft;
      const words: Words = { content, mentions: metadata.mentions ?? [] };
      keptForms.set(key, { words: { typed: words, over: original.content } });
    },
    /** Lays them over the post as it is now. Where its text has changed since, the editor says so. */
    restore(): void {
      const { words } = keptForms.get(key) ?? {};
      if (!words || !draft.original) return;
      const { content, mentions } = words.typed as Words;
      const metadata = Object.freeze({ ...draft.metadata, mentions: [...mentions] });
      const conflict = words.over !== draft.original.content && content !== draft.original.content;
      Object.assign(draft, { content, metadata, conflict });
    },
    /** It was saved or thrown away. */
    letGo: () => keptForms.close(key),
  });
}
