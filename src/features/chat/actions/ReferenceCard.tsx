/*
 * Draws the shared frame of a reference card as one large button, whose text depends on whether
 * content is present and, failing that, on the phase. It holds no state: the owner supplies the
 * phase and content and decides what a press does.
 */
import type { ReactNode } from 'react';
import type { Reference } from './useSharedReference.ts';

interface ReferenceCardProps extends Pick<Reference<unknown>, 'phase'> {
  label: string;
  buttonLabel?: string;
  caption: string;
  /** An icon or a picture. */
  start: ReactNode;
  /**
   * Takes precedence over the phase: with content present, a card that is loading or in error
   * still shows its title and text. Null brings up the waiting texts instead.
   */
  shown: { title: string; text: string | null } | null;
  /**
   * Used for these two phases only; any other phase without content shows the prompt to tap.
   */
  waiting: { loading: string; error: string };
  /**
   * Called in every phase but 'idle', where the button is disabled, so the handler must cope with
   * a press during loading or after an error.
   */
  onPress(): void;
}

/** A post or an announcement in a message. It has one height in every state, so no list jumps. */
export function ReferenceCard(props: ReferenceCardProps) {
  const { phase, shown, waiting } = props;
  return (
    <article aria-label={props.label} className="ql-chat-reference">
      <button
        type="button"
        data-message-preview-trigger
        data-retry={phase === 'error' || undefined}
        aria-label={props.buttonLabel}
        aria-busy={phase === 'loading'}
        disabled={phase === 'idle'}
        className="ql-press flex size-full items-center gap-3 rounded-md p-2.5 text-left"
        onClick={props.onPress}
      >
        <span className="flex size-16 shrink-0 items-center justify-center overflow-hidden rounded-sm bg-sky-tint text-sky-ink">
          {props.start}
        </span>
        <span className="min-w-0 grow">
          <span className="block truncate text-2xs font-semibold text-accent">{props.caption}</span>
          {shown ? (
            <>
              <span className="line-clamp-2 leading-4.5 font-semibold">{shown.title}</span>
              <span className="line-clamp-1 text-xs text-muted">{shown.text}</span>
            </>
          ) : (
            <span className="block text-xs text-muted">
              {phase === 'loading' || phase === 'error'
                ? waiting[phase]
                : 'Tocca per verificare l’anteprima.'}
            </span>
          )}
        </span>
      </button>
    </article>
  );
}
