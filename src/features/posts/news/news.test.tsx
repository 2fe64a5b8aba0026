/*
 * Exercises the news page through what readers and editors see, over a backend of mocked
 * functions. openNews mounts the page with scripted lists, answer hands out replies in order, and
 * written builds the confirmation that a write needs. The fixtures pair each function with its
 * entry in newsCalls, so replies have to meet the checks declared there. Most of the cases press
 * buttons by their Italian labels and then look at the screen or at the commands that were sent.
 */
import { screen, waitFor, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { queryClient } from '#core/data/queryClient.ts';
import { emptyActiveContext } from '#core/identity/scope.ts';
import { ConfirmHost } from '#ui/overlays/Confirm.tsx';
import { idOf, sampleReplies } from '../adapter/replies.fixtures.ts';
import { press, showAs } from '../card/card.fixtures.tsx';
import type { NewsAdapter } from './news.adapter.ts';
import type { NewsWrite } from './news.records.ts';
import type { NewsRuntime } from './NewsList.tsx';
import News from './NewsPage.tsx';
import { fakeNewsService } from './news.fixtures.ts';

const scope = { context_type: 'worker', context_id: 'g1' } as const;
const [article] = sampleReplies.newsPage.items;
/**
 * The scope is spread last, so that the page echoes the context in acting; the receipt check would
 * refuse it otherwise.
 */
const page = { ...sampleReplies.newsPage, ...scope };
const acting = { ...scope, expected_account_id: 'giulia' };

/** Replies in the order in which they are asked for; the last one stays. */
function answer(...replies: (object | Error)[]) {
  return vi.fn(async (_command: object) => {
    // Stops shifting at the last reply: with two of them, the third call gets the second one
    // again.
    const reply = replies.length > 1 ? replies.shift()! : replies[0]!;
    if (reply instanceof Error) throw reply;
    return { data: reply };
  });
}

/**
 * Whatever operations holds replaces the default list, which answers with the same page each time.
 */
function openNews(operations: Partial<Record<keyof NewsAdapter, unknown>>, cats: string[] = []) {
  const adapter = { list: answer(page), ...operations } as unknown as NewsAdapter;
  const service = fakeNewsService(adapter);
  const runtime = {
    service,
    acting,
    accountId: 'giulia',
    scope: { ...emptyActiveContext('giulia'), ...scope, isReady: true },
    initialCategories: cats,
    foreground: true,
    canParkRef: { current: null },
  } as Partial<NewsRuntime> as NewsRuntime;
  const shown = showAs(null);
  // Set before the page is shown, so that its first query already runs with the defaults of the
  // app's own client.
  shown.client.setDefaultOptions(queryClient.getDefaultOptions());
  shown.show(
    <>
      <News runtime={runtime} />
      <ConfirmHost />
    </>,
  );
  // Reads the mock when it is called, so the result includes the requests made up to then.
  const listed = () => vi.mocked(adapter.list).mock.calls.map(([command]) => command);
  return { ...shown, service, runtime, listed };
}

// Each case spoils one thing in a page that would otherwise pass; one bad entry is enough to turn
// the whole list down.
it.each([
  ['a hundred and one articles', { items: Array(101).fill(article) }],
  ['an address without TLS', { items: [{ ...article, url: 'http://notizie.example' }] }],
  ['an address without a named host', { items: [{ ...article, url: 'https://notizie/x' }] }],
  ['a topic nobody knows', { items: [{ ...article, category: 'sport' }] }],
  ['news for another context', { context_id: 'g2' }],
])('refuses a list with %s as a whole', async (_what, change) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  openNews({ list: answer({ ...page, ...change }) });
  await screen.findByText(/^Non è stato possibile caricare le notizie/);
  expect(screen.queryByRole('article')).toBeNull();
});

it('lists the topics that an address names, and goes on after them', async () => {
  const more = { ...page, has_more: true, next_offset: 1 };
  // Repeats the first article beside a new one: three arrive over both pages, and two are to be
  // shown.
  const next = { ...page, items: [article, { ...article, id: idOf(31), title: 'Altra' }] };
  const down = createBackendError(503);
  // The unknown topic boh is dropped, and the other two are sent as hr, pa although the address
  // has them the other way round.
  const { listed } = openNews({ list: answer(more, down, next, page) }, ['pa', 'boh', 'hr']);
  expect(await screen.findByRole('link', { name: /Leggi sul sito/ })).toMatchObject({
    rel: 'noreferrer',
    target: '_blank',
  });
  await press('Carica altre notizie');
  // A message at the top of the page would take the reader there.
  await screen.findByText('Riprova caricamento');
  expect(screen.queryByRole('alert')).toBeNull();
  await press('Riprova caricamento');
  // An article that moved to the next page meanwhile is shown once.
  await waitFor(() => expect(screen.getAllByRole('article')).toHaveLength(2));
  // Takes pa out of the choice, so the list starts again at offset 0 with hr alone.
  await press('Pubblica amministrazione');
  await waitFor(() => expect(screen.getAllByRole('article')).toHaveLength(1));
  // The arrays must also match in length, so exactly four requests were made. The second and third
  // are alike because the retry asks for the page that failed.
  expect(listed()).toMatchObject([
    { ...scope, categories: ['hr', 'pa'], offset: 0, limit: 40 },
    { ...scope, categories: ['hr', 'pa'], offset: 1, limit: 40 },
    { ...scope, categories: ['hr', 'pa'], offset: 1, limit: 40 },
    { ...scope, categories: ['hr'], offset: 0, limit: 40 },
  ]);
});

it('does not show the list that a topic had before', async () => {
  openNews({ list: answer(page, { ...page, items: [] }) });
  await screen.findByRole('article');
  await press('Welfare');
  await screen.findByText('Nessuna notizia disponibile');
  // Unselects the topic and so returns to the first choice. Its earlier page held an article,
  // which must not reappear while the new, empty reply is awaited.
  await press('Welfare');
  expect(screen.queryByRole('article')).toBeNull();
  await screen.findByText('Nessuna notizia disponibile');
});

it('keeps what is on screen when it cannot be read again', async () => {
  // The first read succeeds and later ones fail, so the article can be on screen at the end only
  // because it was kept.
  openNews({ list: answer(page, createBackendError(503)) });
  await screen.findByRole('article');
  await press('Aggiorna notizie');
  await screen.findByText(/^Non è stato possibile caricare le notizie/);
  expect(screen.getByRole('article')).toBeVisible();
});

/**
 * Confirms a write the way the checks want it: same context, same article, and a revision one
 * higher, so 0 becomes 1.
 */
const written = ({ article_id, expected_revision }: NewsWrite) => ({
  data: { success: true, ...scope, article_id, revision: expected_revision + 1 },
});

async function fillIn() {
  // getByRole throws if it finds several groups, so these tests rely on the editor being the only
  // one on the page.
  const form = within(screen.getByRole('group'));
  const type = (label: RegExp, text: string) =>
    userEvent.type(form.getByRole('textbox', { name: label }), text);
  // The spaces are there to be trimmed: the command is expected to carry just Nuovo.
  await type(/Titolo/, ' Nuovo ');
  await type(/Link/, 'https://notizie.example/x');
  await type(/^Nome/, 'Gazzetta');
  await type(/Riassunto/, 'Breve');
  await userEvent.type(form.getByLabelText(/^Data/), '2026-03-01T10:00');
  await userEvent.click(form.getByRole('checkbox'));
}

it('publishes once, however often it must ask whether it has', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  // Three answers to one intent: a 503, a confirmation with revision 2 where 1 is due, and a
  // correct one. The first two leave the outcome open.
  const publish = vi
    .fn<(command: NewsWrite) => Promise<{ data: object }>>()
    .mockRejectedValueOnce(createBackendError(503))
    .mockImplementationOnce(async (sent) => ({ data: { ...written(sent).data, revision: 2 } }))
    .mockImplementation(async (sent) => written(sent));
  const { service, runtime } = openNews({ publish, list: answer({ ...page, can_publish: true }) });
  const changes = vi.fn();
  service.subscribeChanges(changes);
  await userEvent.click(await screen.findByRole('button', { name: 'Pubblica una notizia' }));
  // An open editor makes the page answer that it can't be parked.
  expect(runtime.canParkRef.current?.()).toBe(false);
  await fillIn();
  await press('Pubblica per tutti gli utenti');
  await press('Verifica lo stesso tentativo');
  await screen.findByText('La pubblicazione non è confermata.');
  // The fields are locked while the outcome is unknown, since a repeat must not differ from what
  // was sent.
  expect(screen.getByRole('group')).toBeDisabled();
  // Subscribers hear nothing as long as the article is not confirmed.
  expect(changes).not.toHaveBeenCalled();
  await press('Verifica lo stesso tentativo');
  await waitFor(() => expect(screen.queryByRole('group')).toBeNull());

  // The repeats must equal the first command in full, mutation_id included; a fresh id would make
  // them look like new intents.
  const [sent, ...again] = publish.mock.calls.map(([command]) => command);
  expect(again).toEqual([sent, sent]);
  expect(sent).toMatchObject({ expected_revision: 0, article: { title: 'Nuovo' } });
  // The field takes local time while the command is in UTC, so both are compared as instants and
  // the test holds in any time zone.
  expect(new Date(sent!.article!.published_date)).toEqual(new Date('2026-03-01T10:00'));
  expect(changes.mock.calls).toEqual([
    [{ action: 'publish', articleId: sent!.article_id, expected_account_id: 'giulia' }],
  ]);
});

it('keeps a half-written article while other topics are read', async () => {
  const editor = { ...page, can_publish: true };
  // The empty second list must leave the editor alone; the third one withdraws can_publish, and
  // that closes it.
  openNews({ list: answer(editor, { ...editor, items: [] }, { ...page, can_publish: false }) });
  const title = () => screen.queryByRole('textbox', { name: /Titolo/ });
  await press('Pubblica una notizia');
  await userEvent.type(title()!, 'Nuovo');
  await press('Welfare');
  await screen.findByText('Nessuna notizia disponibile');
  expect(title()).toHaveValue('Nuovo');
  await press('Finanza');
  await waitFor(() => expect(title()).toBeNull());
});

it('keeps a half-written article when another one is removed, and asks before closing it', async () => {
  const editor = { ...page, can_publish: true };
  const unpublish = async (sent: NewsWrite) => written(sent);
  // The list is read again after the removal and comes back empty, which the draft in the editor
  // has to survive.
  openNews({ unpublish, list: answer(editor, { ...editor, items: [] }) });
  await press('Pubblica una notizia');
  await userEvent.type(screen.getByRole('textbox', { name: /Titolo/ }), 'Nuovo');
  // This press only opens the question; the next one confirms it.
  await press('Rimuovi dall’elenco');
  await press('Rimuovi');
  await screen.findByText('Nessuna notizia disponibile');
  expect(screen.getByRole('textbox', { name: /Titolo/ })).toHaveValue('Nuovo');
  // With the editor open the same button closes it, but the draft makes it ask first, and Scarta
  // gives the draft up.
  await press('Pubblica una notizia');
  await press('Scarta');
  await waitFor(() => expect(screen.queryByRole('group')).toBeNull());
});

it('removes an article after asking, and says when it had changed', async () => {
  // useNewsWrite counts 409 as a refusal, so the write has ended and the button must be free again
  // afterwards.
  const unpublish = vi.fn(async (_sent: NewsWrite) => Promise.reject(createBackendError(409)));
  // Revision 4 differs from what a new article would send, which shows that the number comes from
  // the listed article.
  const editor = { ...page, can_publish: true, items: [{ ...article, revision: 4 }] };
  openNews({ unpublish, list: answer(editor) });
  await userEvent.click(await screen.findByRole('button', { name: 'Rimuovi dall’elenco' }));
  expect(unpublish).not.toHaveBeenCalled();
  await userEvent.click(await screen.findByRole('button', { name: 'Rimuovi' }));
  await screen.findByText(/^La modifica non è stata salvata/);
  expect(unpublish.mock.calls[0]![0]).toMatchObject({
    article_id: article.id,
    expected_revision: 4,
  });
  expect(screen.getByRole('button', { name: 'Rimuovi dall’elenco' })).toBeEnabled();
});

it.each(['Aggiorna notizie', 'Welfare'])('takes back a refusal at a press on %s', async (name) => {
  const unpublish = answer(createBackendError(409));
  openNews({ unpublish, list: answer({ ...page, can_publish: true }) });
  await press('Rimuovi dall’elenco');
  await press('Rimuovi');
  // Holds on to the element itself, so that the last check concerns this very message.
  const refusal = await screen.findByText(/^La modifica non è stata salvata/);
  await press(name);
  expect(refusal).not.toBeInTheDocument();
});

it('does not believe a write that confirms another one', async () => {
  // Context and revision fit here; the article id alone is wrong.
  const unpublish = async (sent: NewsWrite) => written({ ...sent, article_id: idOf(99) });
  const service = fakeNewsService({ unpublish });
  const write = { ...acting, article_id: idOf(30), expected_revision: 1, mutation_id: idOf(1) };
  // The check on article_id names no code of its own, so the code given for the reply as a whole
  // comes out.
  await expect(service.unpublish(write)).rejects.toMatchObject({
    code: 'INVALID_NEWS_WRITE',
  });
});

it('says where there are no news at all', () => {
  // Nothing but the service is given, so the page has to notice that it is null before it relies
  // on the rest of the runtime.
  showAs(<News runtime={{ service: null } as NewsRuntime} />);
  expect(screen.getByRole('status')).toHaveTextContent(
    'Le notizie non sono disponibili per questo accesso.',
  );
});
