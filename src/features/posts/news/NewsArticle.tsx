/*
 * Draws one news article as a card, and the placeholder cards that stand in while a list loads.
 * The article is shown as it was given, apart from its category, which becomes a label, and its
 * date, which is formatted for reading. The card changes nothing itself: removal is handed to the
 * caller, and the full text is left to the source's site.
 */
import { Button } from '#ui/commands/Button.tsx';
import { Card } from '#ui/surfaces/Card.tsx';
import { formatDate } from '#core/display/format.ts';
import { DeleteIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import type { NewsArticle as Article } from '../adapter/replies.records.ts';
import { newsLabelOf } from './news.records.ts';

interface NewsArticleProps {
  article: Article;
  /**
   * Locks only the remove button, while another change is on its way. The link to the source stays
   * usable.
   */
  isLocked: boolean;
  /** Only for the editorial team. */
  onRemove?: () => void;
}

/**
 * Without `onRemove` there is no button at all, rather than a disabled one. Line breaks typed into
 * the summary are kept.
 */
export function NewsArticle({ article, isLocked, onRemove }: NewsArticleProps) {
  return (
    <Card as="article" className="flex flex-col gap-2">
      <div className="flex items-center gap-2">
        <p className="grow text-xs text-muted">
          {newsLabelOf(article.category)} · {article.source}
        </p>
        {onRemove && (
          <IconButton
            icon={DeleteIcon}
            label="Rimuovi dall’elenco"
            tone="red"
            disabled={isLocked}
            className="-my-3 -mr-3"
            onClick={onRemove}
          />
        )}
      </div>
      <h3 className="text-base font-semibold text-balance">{article.title}</h3>
      <p className="text-pretty whitespace-pre-line">{article.summary}</p>
      <time dateTime={article.published_date} className="text-xs text-muted">
        {formatDate(article.published_date, 'dateTime')}
      </time>
      <Button variant="plain" href={article.url} className="-mb-2 -ml-5 self-start">
        Leggi sul sito della fonte ↗
      </Button>
    </Card>
  );
}

/** The shapes of articles to come. */
export function ArticlesSkeleton() {
  // The number of cards is fixed and says nothing about how many articles will come.
  return (
    <Loading label="Caricamento notizie…" className="flex flex-col gap-3">
      {[0, 1, 2].map((row) => (
        <Card key={row} className="flex flex-col gap-3">
          <Skeleton className="h-3 w-32" />
          <Skeleton className="h-5 w-3/4" />
          <Skeleton className="h-3.5 w-full" />
          <Skeleton className="h-3.5 w-2/3" />
          <Skeleton className="mt-2 h-4 w-44" />
        </Card>
      ))}
    </Loading>
  );
}
