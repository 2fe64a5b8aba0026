import type { SyntheticEvent } from 'react';
import { SendIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import type { useCommentDraft } from './useCommentDraft.ts';

interface CommentComposerProps extends ReturnType<typeof useCommentDraft> {
  placeholder: string;
  sending: boolean;
  onSend(): void;
}

export function CommentComposer(props: CommentComposerProps) {
  const { draft, write, placeholder, sending, onSend } = props;
  const { text, replyTo } = draft;

  function submit(event: SyntheticEvent): void {
    event.preventDefault();
    onSend();
  }

  return (
    <form className="ql-post-inline-composer w-full" onSubmit={submit}>
      {replyTo && (
        <p className="flex items-center gap-2 text-xs text-muted">
          <span className="min-w-0 truncate">
            Rispondi a <b className="font-semibold text-text">{replyTo.name}</b>
          </span>
          <button
            type="button"
            className="ql-press ql-reach font-semibold text-accent"
            onClick={() => write({ replyTo: null })}
          >
            Annulla
          </button>
        </p>
      )}
      <div className="ql-post-inline-composer-row">
        <div className="ql-post-inline-composer-entry">
          <textarea
            rows={1}
            maxLength={4000}
            aria-label="Scrivi un commento"
            placeholder={replyTo ? `Rispondi a ${replyTo.name}...` : placeholder}
            value={text}
            readOnly={sending}
            className="field-sizing-content max-h-40 min-h-11 w-full resize-none rounded-full bg-transparent px-4 py-2.5 text-base outline-none"
            onChange={(event) => write({ text: event.target.value })}
          />
        </div>
        <IconButton
          type="submit"
          icon={SendIcon}
          label="Invia commento"
          variant={text.trim() ? 'filled' : 'soft'}
          disabled={!text.trim()}
          busy={sending}
        />
      </div>
    </form>
  );
}
