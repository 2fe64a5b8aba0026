import { keptForms } from '#core/data/keptForms.ts';
import type { Acting } from '#core/identity/actingScope.ts';
import type { PostMention } from '#features/posts/adapter/mentions.records.ts';
import type { PostDraftState } from './draftState.records.ts';

interface Words {
  content: string;
  mentions: readonly PostMention[];
}

/** Keeps the words of a published post that is being edited; its pictures stay with the post. */
export function createEditCopy(draft: PostDraftState, owner: Acting, onTaken: () => void) {
  const key = `post edit ${JSON.stringify([owner, draft.selection.postId])}`;
  const isUntouched = () =>
    draft.content === draft.original?.content && !draft.command && !draft.lease;

  /** Lays them over the post as it is now. Where its text has changed since, the editor says so. */
  function takeUp(): void {
    const { words } = keptForms.get(key) ?? {};
    if (!words || !draft.original || !isUntouched()) return;
    const { content, mentions } = words.typed as Words;
    if (content === draft.content) return;
    const metadata = Object.freeze({ ...draft.metadata, mentions: [...mentions] });
    const conflict = words.over !== draft.original.content;
    Object.assign(draft, { content, metadata, conflict });
    onTaken();
  }
  takeUp();
  // The device may give them back only after the editor was opened.
  const stop = keptForms.subscribe(takeUp);

  return Object.freeze({
    schedule(): void {
      if (!draft.original || draft.content === draft.original.content) return keptForms.close(key);
      const { content, metadata, original } = draft;
      const words: Words = { content, mentions: metadata.mentions ?? [] };
      keptForms.set(key, { words: { typed: words, over: original.content } });
    },
    stop,
    /** It was saved or thrown away. */
    letGo(): void {
      stop();
      keptForms.close(key);
    },
  });
}
