/*
 * Watches the text of a comment for an unfinished mention at its end, searches profiles for it and
 * puts the chosen one into the draft. Each change is written to the draft and remembered here as
 * `typed`; the search and the list follow from it until a pick, Escape or a blur ends it.
 */
import { type ChangeEvent, type KeyboardEvent, useId, useState } from 'react';
import { filterValidMentions, insertMention } from '#features/posts/adapter/mentions.records.ts';
import { MentionList } from '../pieces/MentionList.tsx';
import {
  type MentionSources,
  type PostMentionCandidate,
  useMentionSearch,
} from '../pieces/useMentionSearch.ts';
import type { useCommentDraft } from './useCommentDraft.ts';

/** A comment completes only the mention that ends its text. */
const openMention = /(?<=^|\s)@([\p{L}\p{M}\p{N}.'’_-]*)$/u;
const maxMentions = 20;

/** What the comment's field needs to offer profiles after an "@", and the list of them. */
export function useCommentMentions(
  { draft, write }: ReturnType<typeof useCommentDraft>,
  sources: MentionSources,
) {
  const listId = useId();
  const [typed, setTyped] = useState<{ text: string; start: number; query: string } | null>(null);
  const [highlighted, setHighlighted] = useState(0);
  // If the draft's text changes by another way than typing, the remembered position no longer fits
  // and the list closes by itself.
  const intent = typed?.text === draft.text ? typed : null;
  const isFull = draft.mentions.length >= maxMentions;
  const { status, items } = useMentionSearch(isFull ? null : intent, sources);

  function onChange({ target: { value: text } }: ChangeEvent<HTMLTextAreaElement>): void {
    write({ text, mentions: filterValidMentions(draft.mentions, text) });
    const found = sources.service && openMention.exec(text);
    setTyped(found ? { text, start: found.index, query: found[1]! } : null);
    setHighlighted(0);
  }

  function pick(candidate: PostMentionCandidate): void {
    if (!intent) return;
    // The mention ends the text, so everything from the "@" onwards is replaced.
    const place = { start: intent.start, end: draft.text.length };
    const { content, mentions } = insertMention(draft.text, place, candidate, draft.mentions);
    write({ text: content, mentions });
    setTyped(null);
  }

  function onKeyDown(event: KeyboardEvent): void {
    if (event.key === 'Escape' && intent) return setTyped(null);
    const candidate = items[highlighted];
    // With nothing to pick, Enter and the arrows keep their usual effect, as they do while an
    // input method is composing.
    if (!candidate || event.nativeEvent.isComposing) return;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    // Adding the length keeps the index from going negative: with 3 items, up from 0 gives 2.
    if (step) setHighlighted((highlighted + step + items.length) % items.length);
    else if (event.key === 'Enter') pick(candidate);
    else return;
    event.preventDefault();
  }

  return {
    input: {
      onChange,
      onKeyDown,
      onBlur: () => setTyped(null),
      'data-takes-escape': intent ? '' : undefined,
      'aria-controls': intent ? listId : undefined,
      'aria-activedescendant': items.length ? `${listId}-${highlighted}` : undefined,
    },
    list: intent && (
      <MentionList
        integrated
        id={listId}
        status={isFull ? 'limit' : status}
        {...{ items, highlighted }}
        onPick={pick}
      />
    ),
  };
}
