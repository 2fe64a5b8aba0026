import { useInfiniteQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import { Button } from '#ui/Button.tsx';
import { Card } from '#ui/Card.tsx';
import { Carousel } from '#ui/Carousel.tsx';
import { Chip } from '#ui/Chip.tsx';
import { CommandNotice } from '#ui/CommandNotice.tsx';
import { confirm } from '#ui/Confirm.tsx';
import { Empty } from '#ui/Empty.tsx';
import { ErrorBox } from '#ui/ErrorBox.tsx';
import { formatDate } from '#ui/format.ts';
import { AddIcon, DeleteIcon, NewsIcon, RetryIcon } from '#ui/icons.ts';
import { IconButton } from '#ui/IconButton.tsx';
import { Loading } from '#ui/Loading.tsx';
import { LoadMore } from '#ui/LoadMore.tsx';
import { SectionHeading } from '#ui/SectionHeading.tsx';
import { Skeleton } from '#ui/Skeleton.tsx';
import { type NewsArticle, newsCategories } from '../adapter/replies.records.ts';
import { type NewsActor, newsLabelOf } from './news.records.ts';
import type { NewsRuntime } from './NewsPage.tsx';
import { NewsPublishForm } from './NewsPublishForm.tsx';
import type { NewsService } from './newsService.adapter.ts';
import { useNewsWrite } from './useNewsWrite.ts';

interface NewsListProps {
  runtime: NewsRuntime;
  service: NewsService;
}

/** An address can choose a topic that lies outside the strip. */
function bringIntoSight(topic: HTMLElement | null): void {
  topic?.scrollIntoView({ inline: 'center', block: 'nearest' });
}

export function NewsList({ runtime, service }: NewsListProps) {
  const { accountId, scope, initialCategories, foreground, canParkRef } = runtime;
  const actor = { context_type: scope.context_type, context_id: scope.context_id } as NewsActor;
  const [categories, setCategories] = useState(() =>
    newsCategories.filter((category) => initialCategories.includes(category)),
  );
  const [isWriting, setIsWriting] = useState(false);
  const list = useInfiniteQuery({
    queryKey: ['news', accountId, actor.context_type, actor.context_id, categories],
    queryFn: ({ pageParam: offset, signal }) =>
      service.list(
        { ...actor, limit: 40, offset, categories },
        { expectedAccountId: accountId, assertCurrent: () => signal.throwIfAborted() },
      ),
    initialPageParam: 0,
    getNextPageParam: (page) => (page.has_more ? page.next_offset : undefined),
    enabled: foreground,
    refetchOnMount: 'always',
    networkMode: 'always',
    retry: false,
  });
  const { state, write, verify } = useNewsWrite({
    service,
    accountId,
    actor,
    onSettled(isDone) {
      if (isDone) setIsWriting(false);
      void list.refetch();
    },
  });
  const isLocked = state === 'sending' || state === 'unknown';
  const canPublish = list.data?.pages[0]?.can_publish === true;
  const articles = new Map(
    list.data?.pages.flatMap(({ items }) => items.map((item) => [item.id, item])),
  );

  const canPark = isLocked || (list.isSuccess && !isWriting);
  useEffect(() => {
    canParkRef.current = () => canPark;
    return () => {
      canParkRef.current = null;
    };
  }, [canParkRef, canPark]);

  async function remove({ id, revision = 0 }: NewsArticle): Promise<void> {
    const yes = await confirm({
      title: 'Rimuovere questa notizia dall’elenco?',
      confirm: 'Rimuovi',
      tone: 'red',
    });
    if (yes) await write({ action: 'unpublish', article_id: id, expected_revision: revision });
  }

  const firstSelected = newsCategories.find((category) => categories.includes(category));
  const isReady = !list.isPending || undefined;
  return (
    <div
      data-persistent-page-ready={isReady}
      data-ui-navigation-ready={isReady}
      className="mx-auto flex max-w-[680px] flex-col gap-6"
    >
      <header>
        <p className="font-semibold text-accent">News</p>
        <h1 className="text-2xl font-bold text-balance">Notizie sul lavoro</h1>
        <p className="mt-1 text-pretty text-muted">
          Notizie scelte dalla redazione. Ogni articolo apre il sito della fonte.
        </p>
      </header>

      <div className="flex flex-col gap-3">
        <SectionHeading>Argomenti</SectionHeading>
        <Carousel label="Argomenti" className="-mx-3 gap-2 px-3 py-1 sm:mx-0 sm:px-0">
          {newsCategories.map((category) => {
            const isSelected = categories.includes(category);
            return (
              <Chip
                key={category}
                ref={category === firstSelected ? bringIntoSight : undefined}
                selected={isSelected}
                disabled={isLocked}
                onClick={() =>
                  setCategories(
                    isSelected
                      ? categories.filter((other) => other !== category)
                      : [...categories, category],
                  )
                }
              >
                {newsLabelOf(category)}
              </Chip>
            );
          })}
        </Carousel>
      </div>

      <div className="flex flex-wrap gap-2">
        <Button
          size="sm"
          icon={RetryIcon}
          busy={list.isFetching}
          onClick={() => void list.refetch()}
        >
          Aggiorna notizie
        </Button>
        {canPublish && (
          <Button
            size="sm"
            icon={AddIcon}
            aria-expanded={isWriting}
            disabled={isLocked}
            onClick={() => setIsWriting(!isWriting)}
          >
            Pubblica una notizia
          </Button>
        )}
      </div>

      {list.isError && (
        <ErrorBox>
          {navigator.onLine
            ? 'Non è stato possibile caricare le notizie. Usa Aggiorna notizie per riprovare.'
            : 'Sei offline. Riprova quando torni online.'}
        </ErrorBox>
      )}
      {state === 'refused' && (
        <ErrorBox>
          La modifica non è stata salvata. Controlla i campi e aggiorna l’elenco prima di riprovare.
        </ErrorBox>
      )}
      {state === 'unknown' && (
        <CommandNotice retryLabel="Verifica lo stesso tentativo" onRetry={() => void verify()}>
          La pubblicazione non è confermata.
        </CommandNotice>
      )}
      {isWriting && canPublish && (
        <NewsPublishForm
          disabled={isLocked}
          onPublish={(article) => void write({ action: 'publish', article })}
        />
      )}

      {list.isPending && <ArticlesSkeleton />}
      {list.data && articles.size === 0 && (
        <Empty
          icon={NewsIcon}
          title="Nessuna notizia disponibile"
          text="Le notizie pubblicate dalla redazione compariranno qui. Puoi cambiare argomento."
        />
      )}
      {articles.size > 0 && (
        <section aria-labelledby="news-articles" className="flex flex-col gap-3">
          <SectionHeading id="news-articles">Notizie</SectionHeading>
          {[...articles.values()].map((article) => (
            <Article
              key={article.id}
              article={article}
              isLocked={isLocked}
              onRemove={canPublish ? () => void remove(article) : undefined}
            />
          ))}
          {list.hasNextPage && (
            <LoadMore
              busy={list.isFetchingNextPage}
              failed={list.isFetchNextPageError}
              onLoad={() => void list.fetchNextPage()}
            >
              Carica altre notizie
            </LoadMore>
          )}
        </section>
      )}
    </div>
  );
}

interface ArticleProps {
  article: NewsArticle;
  isLocked: boolean;
  /** Only for the editorial team. */
  onRemove?: () => void;
}

function Article({ article, isLocked, onRemove }: ArticleProps) {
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

function ArticlesSkeleton() {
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
