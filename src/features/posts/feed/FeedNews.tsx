import { offlineText } from '#core/data/refusals.ts';
import { counted } from '#core/display/format.ts';
import { ExpandIcon } from '#ui/icons.ts';
import { RetryPill } from '#ui/states/RetryPill.tsx';

interface FeedNewsProps {
  /** Posts that arrived since the list was shown. */
  count: number;
  onShow(): void;
  isOffline: boolean;
  /** Nobody has answered yet. */
  isLate: boolean;
  /** Given when the posts are late or could not be read again. */
  onRetry?(): void;
}

/** What there is to say about the list, over its top and without moving it. */
export function FeedNews({ count, onShow, isOffline, isLate, onRetry }: FeedNewsProps) {
  const news = counted(count, 'nuovo post', 'nuovi post');
  return (
    <div role="status" className="ql-feed-news">
      {isOffline ? (
        <p className="ql-feed-pill">{offlineText}</p>
      ) : onRetry ? (
        <RetryPill onClick={onRetry}>
          {isLate ? 'Pagina non aggiornata. Riprova' : 'Feed non aggiornato. Riprova'}
        </RetryPill>
      ) : (
        count > 0 && (
          <button type="button" className="ql-press ql-feed-pill" onClick={onShow}>
            <ExpandIcon className="size-4 rotate-180" />
            {news}
          </button>
        )
      )}
    </div>
  );
}
