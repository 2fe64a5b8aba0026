/*
 * Wraps a textarea that looks for a mention at the caret and offers profiles for it. Changes and
 * selections go through evaluate, which stores the query it finds as an intent; the intent drives
 * the search and opens the list, and a pick inserts the mention. The parent owns the text and
 * mentions, so a new caret position waits in a ref until the requested text comes back as value.
 */
import {
  type ComponentProps,
  type KeyboardEvent,
  type Ref,
  type RefObject,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { objectKey } from '#core/data/keyedRuns.ts';
import { postScopeKey } from '#core/identity/actingScope.ts';
import {
  filterValidMentions,
  findMentionQuery,
  insertMention,
  type PostMention,
} from '#features/posts/adapter/mentions.records.ts';
import { MentionList } from './MentionList.tsx';
import {
  type MentionSources,
  type PostMentionCandidate,
  useMentionSearch,
} from './useMentionSearch.ts';

export interface MentionCommand {
  /** Starts a mention at the caret. */
  open(): void;
}

interface PostMentionInputProps
  extends MentionSources,
    Omit<ComponentProps<'textarea'>, 'value' | 'onChange' | 'ref'> {
  value: string;
  mentions?: readonly PostMention[];
  /** The list always fits the text. */
  onChange(content: string, mentions: PostMention[]): void;
  /**
   * Owned by the parent, and also used here to focus the field and set its caret.
   */
  inputRef: RefObject<HTMLTextAreaElement | null>;
  canEdit(): boolean;
  commandRef?: Ref<MentionCommand>;
  integrated?: boolean;
}

/** The mention under the caret, with the text in which and the services by which it was found. */
type Intent = NonNullable<ReturnType<typeof findMentionQuery>> & { body: string; stamp: string };

/** The text of a post. An "@" anywhere in it offers profiles to mention. */
export function PostMentionInput(props: PostMentionInputProps) {
  const { service, workflow, scope = null, integrated, ...rest } = props;
  const { value, mentions = [], onChange, inputRef, canEdit, commandRef, ...native } = rest;
  const listId = useId();
  // A function rather than a value, so canEdit is asked again at each event.
  const isEditable = () => !native.disabled && !native.readOnly && canEdit();
  const canMention = Boolean(service && workflow && scope);
  // Identifies the scope and both services. An intent found under another stamp no longer counts.
  const stamp = postScopeKey(scope, [objectKey(service), objectKey(workflow)].join());

  const [last, setIntent] = useState<Intent | null>(null);
  // A stale intent is ignored while rendering instead of being cleared by an effect. If the parent
  // replaces the text, body differs from value and the list is gone in that same render.
  const intent = last?.body === value && last.stamp === stamp && isEditable() ? last : null;
  const found = useMentionSearch(intent, { service, workflow, scope });
  const [choice, setChoice] = useState<{ intent: Intent; index: number; isRefused?: true }>();
  // A choice belongs to one intent object. A new query brings a new object, so the highlight
  // returns to 0 and a refusal is lifted without any reset.
  const { index = 0, isRefused = false } = choice?.intent === intent ? choice : {};
  const items = isRefused ? [] : found.items;

  /** Where the caret goes once the text that was asked for is in the field. */
  const wanted = useRef<{ content: string; caret: number }>(null);
  // Has no dependency list, so the wanted position is consumed by the next commit whatever caused
  // it. The caret moves only if the parent accepted exactly the requested text.
  useLayoutEffect(() => {
    const place = wanted.current;
    wanted.current = null;
    if (place?.content !== value) return;
    inputRef.current?.focus({ preventScroll: true });
    inputRef.current?.setSelectionRange(place.caret, place.caret);
  });

  function evaluate(body: string, start: number, end: number): void {
    // A selected range is not a caret, so it ends the mention.
    const query = canMention && start === end ? findMentionQuery(body, start) : null;
    setIntent((before) => {
      // A selection event follows every change: it must not start the same search again.
      const isSame = before?.body === body && before.stamp === stamp;
      // Keeping the same object also keeps the highlight, since choice is matched to its intent by
      // identity.
      if (isSame && before.start === query?.start && before.query === query.query) return before;
      return query && { ...query, body, stamp };
    });
  }

  // Mentions are filtered against the new text, so those an edit has broken are dropped. The
  // intent stored here takes effect once value equals content.
  function write(content: string, caret: number, end = caret): void {
    onChange(content, filterValidMentions(mentions, content));
    evaluate(content, caret, end);
  }

  function pick(candidate: PostMentionCandidate): void {
    if (!intent || !isEditable()) return;
    try {
      // If this throws, the text stays untouched and the list shows the limit note for this
      // intent.
      const next = insertMention(value, intent, candidate, mentions);
      // Set before onChange, so it is in place when the new value is committed.
      wanted.current = next;
      onChange(next.content, next.mentions);
      setIntent(null);
    } catch {
      setChoice({ intent, index: 0, isRefused: true });
    }
  }

  useImperativeHandle(commandRef, () => ({
    open() {
      const field = inputRef.current;
      if (!field || !canMention || !isEditable()) return;
      const { selectionStart: start, selectionEnd: end } = field;
      // The caret is already in a mention: reopen its list rather than write a second "@".
      if (start === end && findMentionQuery(value, start)) {
        field.focus({ preventScroll: true });
        return evaluate(value, start, end);
      }
      const before = value.slice(0, start);
      // A space goes in after a non-space character: "ciao" becomes "ciao @" with the caret at 6,
      // and empty text becomes "@". Any selected text is replaced.
      const head = before + (/\S$/.test(before) ? ' @' : '@');
      wanted.current = { content: head + value.slice(end), caret: head.length };
      write(wanted.current.content, head.length);
    },
  }));

  function onKeyDown(event: KeyboardEvent): void {
    // During composition, Enter and the arrows belong to the input method.
    if (!intent || event.nativeEvent.isComposing) return;
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (event.key === 'Escape') {
      // Keeps Escape from also reaching handlers further up, so it closes just the list.
      event.stopPropagation();
      setIntent(null);
    } else if (step && items.length) {
      // Adding the length makes both ends wrap. With 3 items, up from 0 gives (0 - 1 + 3) % 3 = 2,
      // and down from 2 gives 6 % 3 = 0.
      setChoice({ intent, index: (index + step + items.length) % items.length });
    } else if (event.key === 'Enter' && items[index]) pick(items[index]);
    else return;
    // Reached only by keys handled above. With no items, Enter and the arrows keep their normal
    // effect in the text.
    event.preventDefault();
  }

  return (
    <div className="relative" data-takes-escape={intent ? '' : undefined}>
      <textarea
        {...native}
        {...(intent && {
          'aria-autocomplete': 'list',
          'aria-expanded': true,
          'aria-controls': listId,
          'aria-activedescendant': items[index] && `${listId}-${index}`,
        })}
        ref={inputRef}
        value={value}
        onChange={({ target }) =>
          isEditable() && write(target.value, target.selectionStart, target.selectionEnd)
        }
        onSelect={({ currentTarget: field }) =>
          isEditable() && evaluate(field.value, field.selectionStart, field.selectionEnd)
        }
        onKeyDown={onKeyDown}
        onBlur={() => setIntent(null)}
      />
      {intent && (
        <MentionList
          id={listId}
          status={isRefused ? 'limit' : found.status}
          items={items}
          highlighted={index}
          integrated={integrated}
          onPick={pick}
        />
      )}
    </div>
  );
}
