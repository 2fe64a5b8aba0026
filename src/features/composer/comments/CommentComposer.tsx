import { CommentComposerLayout, CommentSendButton } from './composerPieces.tsx';
import type { useCommentDraft } from './useCommentDraft.ts';

interface CommentComposerProps extends ReturnType<typeof useCommentDraft> {
  placeholder: string;
  sending: boolean;
  onSend(): void;
}

export function CommentComposer(props: CommentComposerProps) {
  const { draft, write, placeholder, sending, onSend } = props;
  const { text, replyTo } = draft;

  return (
    <CommentComposerLayout
      onSend={onSend}
      reply={
        replyTo && (
          <>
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
          </>
        )
      }
      input={{
        maxLength: 4000,
        'aria-label': 'Scrivi un commento',
        placeholder: replyTo ? `Rispondi a ${replyTo.name}...` : placeholder,
        value: text,
        readOnly: sending,
        onChange: (event) => write({ text: event.target.value }),
      }}
      actions={<CommentSendButton disabled={!text.trim()} busy={sending} />}
    />
  );
}
