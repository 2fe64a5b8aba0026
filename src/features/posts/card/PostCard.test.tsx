/*
 * Tests the post card as a whole, through the buttons, menus and dialogs that a person would use.
 * Each test builds its props with propsOf, renders through showAs in a chosen identity, and then
 * checks the screen, the calls to fake services or the query cache. The cases cover who is offered
 * which action, deletion with lost or late replies, a page that is hidden meanwhile, and the
 * differences between a post and a repost.
 */
import { act, screen, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import type { ContextType } from '#core/identity/scope.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { idOf, samplePost } from '../adapter/replies.fixtures.ts';
import { feedQueryKey } from '../feed/feedQueries.adapter.ts';
import { type PostServices, PostServicesContext } from '../services/PostServicesContext.tsx';
import {
  choose,
  doneReply,
  fakePosts,
  hidePage,
  hideReply,
  press,
  reportReply,
  showAs,
} from './card.fixtures.tsx';
import { PostCard } from './PostCard.tsx';
import type { PostCardProps } from './usePostCard.ts';

const own = { ...samplePost, media: [], poll: null, can_edit: true, author_context_id: 'g1' };
/**
 * Only the rights and the author's context change, so foreign keeps the id of own. The test of the
 * cached lists depends on that.
 */
const foreign = { ...own, can_edit: false, author_context_id: idOf(1) };
const original_post = { ...foreign, id: idOf(7), is_saved: false };
/**
 * Neither the repost nor its original is saved, so the button offers to save, unlike in the usual
 * menu below.
 */
const repost = { ...foreign, is_repost: true, content: '', is_saved: false, original_post };
const scope = { accountId: 'giulia', contextType: 'worker', contextId: 'g1' } as const;

/**
 * The change is spread last and so replaces a default, even with undefined: that is how a case
 * takes onSupabaseDeleted away.
 */
function propsOf(change: Partial<PostCardProps> = {}): PostCardProps {
  return {
    post: own,
    currentUser: { id: 'giulia' },
    postService: fakePosts<PostService>({
      getComments: { items: [], has_more: false },
      hidePost: hideReply,
      reportPost: reportReply,
    }),
    postWorkflow: fakePosts<PostWorkflow>({ delete: doneReply }),
    onOpenSupabaseDetail: vi.fn(),
    onOpenSupabaseProfile: vi.fn(),
    onSupabaseDeleted: vi.fn(),
    ...change,
  };
}

/**
 * The order matters: the dock does not make its menu button before the extras have been opened
 * once.
 */
async function openMenu(): Promise<void> {
  await press('Altre azioni del post');
  await press('Azioni post');
}

/**
 * In menu order, because the cases compare whole lists and one of them cuts this list by position.
 */
const usual = ['Copia link', 'Rimuovi dai salvati', 'Nascondi'];
// Each row has who looks, changed props, the identity for showAs and the expected entries.
// Deleting needs both the right to edit and a handler for it; a company's viewer loses 'Nascondi',
// the third of the usual entries.
it.each<[string, Partial<PostCardProps>, Parameters<typeof showAs>[1], string[]]>([
  ['its author', {}, {}, ['Elimina', ...usual]],
  ['its author, where nothing is deleted', { onSupabaseDeleted: undefined }, {}, usual],
  ['somebody else', { post: foreign }, {}, [...usual, 'Segnala post']],
  [
    'the author of what somebody reposts',
    { post: { ...repost, original_post: { ...own, id: idOf(7) } } },
    {},
    usual,
  ],
  [
    'a company with the id of the author',
    { post: { ...own, can_edit: false } },
    { type: 'company' },
    [...usual, 'Segnala post'],
  ],
  [
    'somebody who only reads for a company',
    { post: foreign },
    { type: 'company', role: 'viewer' },
    [...usual.slice(0, 2), 'Segnala post'],
  ],
])('offers %s what they may do', async (_who, props, context, entries) => {
  showAs(<PostCard {...propsOf(props)} />, context);
  await openMenu();
  const shown = await screen.findAllByRole('menuitem');
  // Compares the full list, so an extra entry or another order fails too.
  expect(shown.map(({ textContent }) => textContent)).toEqual(entries);
});

it('offers a visitor nothing, and a post on its way no menu', async () => {
  const { show } = showAs(<PostCard {...propsOf({ forceVisitor: true })} />);
  expect(screen.getByText('Sara Conti')).toBeVisible();
  const names = screen.getAllByRole('button').map((button) => button.getAttribute('aria-label'));
  // The sign of the audience is the one button left; the author and the post cannot be opened
  // either.
  expect(names).toEqual(['Pubblico del Post: Tutti']);
  // The new key mounts a fresh card, so no state of the visitor's card carries over.
  show(<PostCard key="sent" {...propsOf({ post: { ...own, _optimistic: true } })} />);
  expect(screen.getByRole('status')).toHaveTextContent('Invio in corso...');
  // The dock still opens, but there is no menu button inside it.
  await press('Altre azioni del post');
  expect(screen.queryByRole('button', { name: 'Azioni post' })).toBeNull();
  expect(screen.queryByRole('button', { name: /Apri post/ })).toBeNull();
});

it('opens the post, its author and whom it mentions', async () => {
  const props = propsOf();
  showAs(<PostCard {...props} />);
  await press('Apri post di Sara Conti');
  expect(props.onOpenSupabaseDetail).toHaveBeenCalledWith(own);
  await press('Apri profilo di Sara Conti');
  const sara = { context_type: 'worker', context_id: own._author!.context_id };
  expect(props.onOpenSupabaseProfile).toHaveBeenLastCalledWith(sara);
  await act(async () => screen.getByRole('link', { name: '@luca.bianchi' }).click());
  const luca = { context_type: 'worker', context_id: idOf(3) };
  expect(props.onOpenSupabaseProfile).toHaveBeenLastCalledWith(luca);
});

it('does not open a post while it asks whether to delete it', async () => {
  // Has no original, so the card can be opened only as the repost itself.
  const props = propsOf({ post: { ...own, is_repost: true, original_post: null } });
  showAs(<PostCard {...props} />);
  await openMenu();
  await choose('Elimina');
  // The question keeps the card busy and takes its opening button away; 'Annulla' brings it back.
  expect(screen.queryByRole('button', { name: /Apri post/ })).toBeNull();
  await press('Annulla');
  await press('Apri post di Sara Conti');
  expect(props.onOpenSupabaseDetail).toHaveBeenCalledOnce();
});

it('sends the same deletion again after a lost reply, once by itself', async () => {
  // One answer per request: the first confirmation uses up both 503s, as the card repeats the
  // request once by itself, and the second confirmation gets the 404.
  const answers = [createBackendError(503), createBackendError(503), createBackendError(404)];
  const remove = vi.fn(async () => {
    throw answers.shift()!;
  });
  const props = propsOf({ postWorkflow: fakePosts<PostWorkflow>({ delete: remove }) });
  showAs(<PostCard {...props} />);
  await openMenu();
  await choose('Elimina');
  // Choosing the entry just asks; nothing is sent before 'Sì'. Focus starts on 'Annulla', so a
  // hasty Enter deletes nothing.
  expect(remove).not.toHaveBeenCalled();
  expect(screen.getByRole('button', { name: 'Annulla' })).toHaveFocus();
  await press('Sì');
  expect(await screen.findByRole('alert')).toHaveTextContent('Errore eliminazione');
  // The dock is still open after the failure, so the menu button can be pressed directly.
  await press('Azioni post');
  await choose('Elimina');
  await press('Sì');
  // It had arrived the first time.
  await waitFor(() => expect(screen.queryByRole('article')).toBeNull());
  // A 404 counts as success here: the post is gone, whichever request removed it.
  expect(props.onSupabaseDeleted).toHaveBeenCalledWith(own.id);
  const command = {
    post_id: own.id,
    expected_revision: 3,
    context_type: 'worker',
    context_id: 'g1',
    expected_account_id: 'giulia',
  };
  // All three requests carry the same command, including the revision, so a repeat cannot turn
  // into another deletion.
  expect(remove.mock.calls).toEqual([[command], [command], [command]]);
});

it('takes a deleted post out of the lists, also when the page was left meanwhile', async () => {
  // Replaced by the promise's resolve, which lets the test hold the reply back until the card is
  // gone.
  let confirm = (_reply: object) => {};
  const reply = new Promise<object>((resolve) => {
    confirm = resolve;
  });
  const props = propsOf({ postWorkflow: fakePosts<PostWorkflow>({ delete: () => reply }) });
  const { client, unmount } = showAs(<PostCard {...props} />);
  const key = feedQueryKey(scope, 'community');
  // Both items have the same id, so the deletion has to leave this page of the list empty.
  client.setQueryData(key, {
    pages: [{ items: [own, foreign], has_more: false }],
    pageParams: [0],
  });
  await openMenu();
  await choose('Elimina');
  await press('Sì');
  // The page is hidden and the card unmounted while the request is still open; the reply comes
  // after both.
  await hidePage();
  unmount();
  await act(async () => confirm(doneReply));
  // The cache is cleaned even without the card, and marked stale so that it is read again.
  expect(client.getQueryState(key)).toMatchObject({
    isInvalidated: true,
    data: { pages: [{ items: [] }] },
  });
  // The callback belongs to the page that was left, so it must stay silent.
  expect(props.onSupabaseDeleted).not.toHaveBeenCalled();
});

it('closes what is open when the page is hidden, and then does nothing', async () => {
  const props = propsOf();
  // The fake post service also answers getComments and can serve as the comment service; without
  // one the dock has no comment button.
  showAs(<PostCard {...props} commentService={props.postService} />);
  await openMenu();
  await choose('Elimina');
  await hidePage();
  expect(screen.queryByText('Eliminare questo post?')).toBeNull();
  // Pressed while the page is still hidden, so no menu may appear. The same press works once
  // hidePage(false) has shown the page again.
  await press('Azioni post');
  expect(screen.queryByRole('menu')).toBeNull();
  await hidePage(false);
  await press('Azioni post');
  expect(screen.getByRole('menu')).toBeVisible();
  await hidePage();
  await waitFor(() => expect(screen.queryByRole('menu')).toBeNull());
  await hidePage(false);
  await press('Apri commenti (1)');
  expect(await screen.findByRole('dialog', { name: 'Commenti' })).toBeVisible();
  // Only the comments stay: a phone's camera hides the page to take their photo.
  await hidePage();
  expect(screen.getByRole('dialog', { name: 'Commenti' })).toBeVisible();
});

it('hides and reports a post', async () => {
  const props = propsOf({ post: foreign });
  showAs(<PostCard {...props} />);
  await openMenu();
  await choose('Segnala post');
  expect(screen.getByRole('status')).toHaveTextContent('Segnalazione inviata.');
  await press('Azioni post');
  // The entry stays in the menu but is marked disabled, so the same post is not reported twice.
  expect(screen.getByRole('menuitem', { name: 'Segnalazione inviata' })).toHaveAttribute(
    'aria-disabled',
  );
  await choose('Nascondi');
  expect(screen.queryByRole('article')).toBeNull();
});

// A bare repost stands for its original, so commands carry the original's id; with words of its
// own it is a post in its own right.
it.each([
  ['without words: its original', null, original_post.id],
  ['with words of its own: the repost', 'Da leggere', repost.id],
])('saves and reports of a repost %s', async (_what, repost_text, id) => {
  const toggleSavePost = vi.fn().mockResolvedValue({ saved: true });
  const reportPost = vi.fn().mockResolvedValue({ success: true, already_reported: false });
  const postService = { ...propsOf().postService, toggleSavePost, reportPost } as never;
  showAs(<PostCard {...propsOf({ post: { ...repost, repost_text }, postService })} />);
  await openMenu();
  await choose('Segnala post');
  await press('Salva post');
  // Both commands must agree on the id, though they start from different places, the menu and the
  // dock.
  for (const command of [reportPost, toggleSavePost]) {
    await waitFor(() => expect(command.mock.lastCall![0]).toMatchObject({ post_id: id }));
  }
});

it('reads the picture of an author once, and only where their posts bring none', async () => {
  // The reply holds a picture id and no name, so the names on the cards cannot come from it.
  const getPublicProfile = vi.fn(async () => ({ profile: { profile_image_asset_id: idOf(60) } }));
  const services = { workerProfileService: { getPublicProfile } } as unknown as PostServices;
  // Lacks _author, so its picture has to be asked for; own brings its author along and causes no
  // request.
  const bare = { ...own, id: idOf(62), _author: undefined, author_context_id: 'ada' };
  showAs(
    <PostServicesContext value={services}>
      {[own, bare, { ...bare, id: idOf(61) }].map((post) => (
        <PostCard key={post.id} {...propsOf({ post })} />
      ))}
    </PostServicesContext>,
  );
  expect(await screen.findAllByText('Sara Conti')).toHaveLength(3);
  // Two cards share this author but make one request between them, sent in the viewer's context.
  expect(getPublicProfile).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ context_id: 'ada', viewer_context_id: 'g1' }),
  );
});

it('edits the audience of a repost, since its words are not its own', async () => {
  const editors = { openEdit: vi.fn(), openAudience: vi.fn() };
  // The editors are loaded through the drafts service, so the test sees which of the two the menu
  // opens.
  const services = { drafts: { load: async () => editors } } as unknown as PostServices;
  const post = { ...own, is_repost: true, original_post: null };
  showAs(
    <PostServicesContext value={services}>
      <PostCard {...propsOf({ post, enableSupabaseEdit: true })} />
    </PostServicesContext>,
  );
  await openMenu();
  await choose('Modifica');
  expect(editors.openAudience).toHaveBeenCalledWith(post.id);
  expect(editors.openEdit).not.toHaveBeenCalled();
});

it('shows what is left of a repost', () => {
  // Shadows the repost above: this one belongs to the viewer and has lost its original.
  const repost = { ...own, is_repost: true, repost_text: 'Da leggere', original_post: null };
  const { show } = showAs(<PostCard {...propsOf({ post: repost })} />);
  expect(screen.getByText('Da leggere')).toBeVisible();
  expect(screen.getByText('Post originale non disponibile.')).toBeVisible();
  // The same card now gets an original with its own id, and then no article is shown at all.
  show(<PostCard {...propsOf({ post: { ...repost, original_post: own } })} />);
  expect(screen.queryByRole('article')).toBeNull();
});

// A professional label shows only on a repost by a worker: without a label it falls back to
// 'Lavoratore', a company stays 'Azienda', and a plain post ignores the label.
it.each<[boolean, ContextType, string | null, string]>([
  [true, 'worker', 'Artigiana', 'Artigiana'],
  [true, 'worker', null, 'Lavoratore'],
  [true, 'company', 'Artigiana', 'Azienda'],
  [false, 'worker', 'Artigiana', 'Lavoratore'],
])(
  'repost %s: calls a %s labelled %s "%s"',
  (is_repost, context_type, professional_label, role) => {
    const _author = { ...own._author!, context_type, professional_label };
    showAs(<PostCard {...propsOf({ post: { ...own, is_repost, _author } })} />);
    // The separator is part of the expected text, so the role has to stand directly before the
    // date.
    expect(screen.getByRole('time').parentElement).toHaveTextContent(`${role} · `);
  },
);
