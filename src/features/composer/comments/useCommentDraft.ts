import { useState } from 'react';
import type { PostMediaDraft } from '#features/posts/adapter/postCommands.records.ts';

interface CommentDraft {
  /** Another one for every change, so that only the very same comment is sent twice under it. */
  readonly clientId: string;
  readonly text: string;
  readonly replyTo: { readonly id: string; readonly name: string } | null;
  readonly image?: PostMediaDraft | null;
}

/** What was typed and not sent. It outlives a closed sheet and a page that was left. */
const kept = new Map<string, CommentDraft>();

export function useCommentDraft(key: string) {
  const [draft, setDraft] = useState(
    (): CommentDraft => kept.get(key) ?? { clientId: '', text: '', replyTo: null },
  );
  return {
    draft,
    write(change: Partial<CommentDraft>) {
      const next = { ...draft, ...change, clientId: crypto.randomUUID() };
      kept.set(key, next);
      setDraft(next);
    },
    clear() {
      kept.delete(key);
      setDraft({ clientId: '', text: '', replyTo: null });
    },
  };
}
