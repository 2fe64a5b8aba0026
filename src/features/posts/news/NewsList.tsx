/*
 * Lists the news by topic, page after page, and lets those with the right publish or remove
 * articles. Reading goes through one long list query, keyed by the acting identity and the chosen
 * topics. Both kinds of change go through one held command, `write`, whose lock disables the
 * topics, the publish button and the remove buttons together. When a change ends with a known
 * outcome the list is read again, so what is shown comes from the service and is never patched by
 * hand.
 */
import { useState } from 'react';
import type { ParkRef, ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { rowsOf } from '#core/data/pagedQuery.ts';
import { refusedWrite } from '#core/data/refusals.ts';
import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';
import { useLongList } from '#core/hooks/useLongList.ts';
import { useParkable } from '#core/hooks/useParkable.ts';
import { Button } from '#ui/commands/Button.tsx';
import { CommandNotice } from '#ui/states/CommandNotice.tsx';
import { confirm } from '#ui/overlays/Confirm.tsx';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { useOpenForm } from '#ui/forms/useKeptForm.ts';
import { AddIcon, NewsIcon, RetryIcon } from '#ui/icons.ts';
import { LoadMore } from '#ui/lists/LoadMore.tsx';
import { SectionHeading } from '#ui/surfaces/SectionHeading.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import { type NewsArticle as Article, newsCategories } from '../adapter/replies.records.ts';
import type { NewsChange, NewsDraft, NewsWrite } from './news.records.ts';
import { ArticlesSkeleton, NewsArticle } from './NewsArticle.tsx';
import { NewsPublishForm } from './NewsPublishForm.tsx';
import type { NewsService } from './newsService.adapter.ts';
import { NewsTopics } from './NewsTopics.tsx';

export interface NewsRuntime extends ScreenRuntime {
  /**
   * Names who is acting; the page uses it as the key of the list, so a change discards the list's
   * state.
   */
  actingKey: string;
  /**
   * Null where news cannot be had; the page then shows a notice instead of the list.
   */
  service: NewsService | null;
  /**
   * Read only when the list is mounted. Later choices live in the list's own state.
   */
  initialCategories: readonly string[];
  /** This page is the one on screen, and its session stands. */
  foreground: boolean;
  canParkRef: ParkRef;
}

interface NewsListProps {
  runtime: NewsRuntime;
  service: NewsService;
}

export function NewsList({ runtime, service }: NewsListProps) {
  const { acting, initialCategories, foreground, canParkRef } = runtime;
  // Filtering the known categories, not the given ones, drops unknown names and repeats and keeps
  // one fixed order. That order matters because the array is part of the query key.
  const [categories, setCategories] = useState(() =>
    newsCategories.filter((category) => initialCategories.includes(category)),
  );
  // The form and the held command are both kept under this name, so neither turns up under another
  // account or context.
  const owner = `news ${acting.expected_account_id} ${acting.context_id}`;
  const editor = useOpenForm(owner);
  const { query, pages, hasFailed, busy, isAwaited, more } = useLongList({
    queryKey: ['news', acting, categories],
    // Each page starts at the offset the previous one named. A reading that was aborted, say by a
    // change of topic, throws at `assertCurrent` instead of going on.
    queryFn: ({ pageParam: offset, signal }) =>
      service.list(
        { ...acting, limit: 40, offset, categories },
        { assertCurrent: () => signal.throwIfAborted() },
      ),
    initialPageParam: 0,
    // Undefined tells the query that there are no more pages.
    getNextPageParam: (page) => (page.has_more ? page.next_offset : undefined),
    enabled: foreground,
    refetchOnMount: 'always',
    // The list of a topic that was left would come back with what was removed since.
    gcTime: 0,
  });
  const write = useHeldCommand({
    keptAs: owner,
    outlivesPage: true,
    // `action` only picks the method of the service, publish or unpublish, and is left out of the
    // command that is sent.
    send: ({ action, ...command }: NewsWrite & Pick<NewsChange, 'action'>) =>
      service[action](command),
    // After signing in again the same article can still be sent.
    isRefusal: refusedWrite({ except: [401] }),
    // The form closes only after a confirmed publication, so a refused draft stays there to be
    // corrected. A refusal still reloads the list, since the article may have changed meanwhile.
    // After an unknown end nothing is reloaded; the notice offers to repeat the same attempt.
    onSettled({ end }, { action }) {
      if (end === 'done' && action === 'publish') editor.close();
      if (end !== 'unknown') void query.refetch();
    },
  });
  const { isLocked } = write;
  /** Stays while another topic is read, or the form would vanish for that time. */
  const [canPublish, setCanPublish] = useState(false);
  // The first page decides. While no page is there, as after a change of topic, the last known
  // answer holds.
  const mayPublish = pages?.[0]?.can_publish ?? canPublish;
  // Setting state while rendering is allowed here because it happens only on a difference: React
  // renders again at once, and then the two agree.
  if (mayPublish !== canPublish) setCanPublish(mayPublish);
  const articles = rowsOf(pages ?? []);

  // True while a change is on its way, which outlives the page anyway, and otherwise once the list
  // has loaded and no form is open. An open form with nothing being sent makes it false.
  useParkable(canParkRef, isLocked || (query.isSuccess && !editor.isOpen));

  // Both ids are made once for each submission. `write.repeat` goes back to the held command, so
  // trying an unconfirmed publication again does not create a second article.
  function publish(article: NewsDraft): void {
    if (tellOffline()) return;
    const ids = { article_id: crypto.randomUUID(), mutation_id: crypto.randomUUID() };
    void write.give({ action: 'publish', ...acting, ...ids, expected_revision: 0, article });
  }

  // The old notice of a refused or unconfirmed change goes first, as it would say nothing about
  // the fresh list.
  function reload(): void {
    write.dismiss();
    void query.refetch();
  }

  // The revision on screen goes along as the expected one, with 0 where the article has none. The
  // connection is checked after the question, because it can be lost while the dialog is open.
  async function remove({ id, revision = 0 }: Article): Promise<void> {
    const yes = await confirm({
      title: 'Rimuovere questa notizia dall’elenco?',
      confirm: 'Rimuovi',
      tone: 'red',
    });
    if (!yes || tellOffline()) return;
    const ids = { article_id: id, mutation_id: crypto.randomUUID() };
    await write.give({ action: 'unpublish', ...acting, ...ids, expected_revision: revision });
  }

  return (
    <Page isReady={!isAwaited}>
      <PageHeader
        eyebrow="News"
        title="Notizie sul lavoro"
        text="Notizie scelte dalla redazione. Ogni articolo apre il sito della fonte."
      />

      <NewsTopics
        chosen={categories}
        disabled={isLocked}
        onChange={(chosen) => {
          // A notice about a change made under the old topics would be out of place above the new
          // list.
          write.dismiss();
          setCategories(chosen);
        }}
      />

      <SectionHeading
        id="news-articles"
        className="-mb-3"
        action={
          <>
            {canPublish && (
              <Button
                size="sm"
                icon={AddIcon}
                aria-expanded={editor.isOpen}
                disabled={isLocked}
                onClick={() => (editor.isOpen ? editor.leave() : editor.open())}
              >
                Pubblica una notizia
              </Button>
            )}
            <IconButton
              icon={RetryIcon}
              label="Aggiorna notizie"
              busy={query.isFetching}
              onClick={reload}
            />
          </>
        }
      >
        Notizie
      </SectionHeading>

      {hasFailed && (
        <ErrorBox unasked retryLabel="Aggiorna notizie" busy={busy} onRetry={reload}>
          Non è stato possibile caricare le notizie. Usa Aggiorna notizie per riprovare.
        </ErrorBox>
      )}
      {write.status === 'refused' && (
        <ErrorBox>
          La modifica non è stata salvata. Controlla i campi e aggiorna l’elenco prima di riprovare.
        </ErrorBox>
      )}
      {write.status === 'unknown' && (
        <CommandNotice retryLabel="Verifica lo stesso tentativo" onRetry={write.repeat}>
          La pubblicazione non è confermata.
        </CommandNotice>
      )}
      {editor.isOpen && canPublish && (
        <NewsPublishForm formKey={editor.key} busy={isLocked} onPublish={publish} />
      )}

      {isAwaited && <ArticlesSkeleton />}
      {pages && articles.length === 0 && (
        <Empty
          icon={NewsIcon}
          title="Nessuna notizia disponibile"
          text="Le notizie pubblicate dalla redazione compariranno qui. Puoi cambiare argomento."
        />
      )}
      {articles.length > 0 && (
        <section aria-labelledby="news-articles" className="flex flex-col gap-3">
          {articles.map((article) => (
            <NewsArticle
              key={article.id}
              article={article}
              isLocked={isLocked}
              onRemove={canPublish ? () => void remove(article) : undefined}
            />
          ))}
          {more && <LoadMore {...more}>Carica altre notizie</LoadMore>}
        </section>
      )}
    </Page>
  );
}
