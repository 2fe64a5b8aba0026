/*
 * Exercises the navigation operations without a page, over mocked navigation and a real query
 * client. Each test builds them through open and overrides only the inputs it is about. The round
 * trip takes the history state that one set of operations wrote and gives it to a second set, as
 * the router does between two pages.
 */
import { QueryClient } from '@tanstack/react-query';
import { describe, expect, it, vi } from 'vitest';
import { workerActiveContext } from '#core/identity/identity.ts';
import { createPostDetailNavigation } from './postDetailNavigation.ts';

/**
 * In upper case, so that the target address proves that the id is lowered before it goes into a
 * link.
 */
const id = '4B9A1A52-6F0E-4A55-9B0A-0F1F5F6C7D8E';
const target = `/Post?id=${id.toLowerCase()}`;
const scope = workerActiveContext('giulia', { id: 'w1' }, 'owner');

/**
 * The changes are spread last and win over the defaults, which describe the owner of worker w1 on
 * /Home, scrolled to 1200.
 */
function open(change: Partial<Parameters<typeof createPostDetailNavigation>[0]> = {}) {
  const navigate = vi.fn();
  const onProfile = vi.fn();
  const queryClient = new QueryClient();
  const operations = createPostDetailNavigation({
    accountId: 'giulia',
    authGeneration: 1,
    scope,
    path: '/Home',
    returnState: null,
    isCurrent: () => true,
    navigate,
    onProfile,
    queryClient,
    getScrollY: () => 1200,
    ownedWorkerId: 'w1',
    ...change,
  });
  return { navigate, onProfile, queryClient, ...operations };
}

describe('from a page to a post and back', () => {
  it('returns to the same place', () => {
    const home = open();
    home.onOpenSupabaseDetail({ id });
    const [address, { state }] = home.navigate.mock.lastCall!;
    expect(address).toBe(target);
    const post = open({ path: target, returnState: state });
    post.onClose();
    // Both pages share account, generation and scope, so their origin keys are equal and the
    // recorded 1200 comes back as returnScrollY.
    const place = { postOrigin: home.origin, returnScrollY: 1200 };
    expect(post.navigate).toHaveBeenCalledWith('/Home', { replace: true, state: place });

    // A new sign-in changes the origin key: the way back to /Home still holds, but the scroll
    // position is dropped.
    const afterSignIn = open({ path: target, returnState: state, authGeneration: 2 });
    afterSignIn.onClose();
    const withoutPlace = { replace: true, state: undefined };
    expect(afterSignIn.navigate).toHaveBeenCalledWith('/Home', withoutPlace);
  });

  it('stays where it is for the same post, an unclaimed tap or a page that is gone', () => {
    // One case for each guard: the target equals the current path, the claim is refused, or isLive
    // is false.
    for (const change of [
      { path: target },
      { claimNavigation: () => false },
      { isCurrent: () => false },
    ]) {
      const page = open(change);
      page.onOpenSupabaseDetail({ id });
      expect(page.navigate).not.toHaveBeenCalled();
    }
  });

  it('opens one’s own card as the owner’s page, and any other as a visitor', () => {
    const page = open({ path: '/Post?id=1' });
    page.onOpenSupabaseProfile({ context_type: 'worker', context_id: 'w1' });
    expect(page.navigate).toHaveBeenCalledWith('/ProfiloLavoratore', {
      state: { returnTo: '/Post?id=1' },
    });
    page.onOpenSupabaseProfile({ context_type: 'worker', context_id: 'w2' });
    expect(page.onProfile).toHaveBeenCalledWith('/ProfiloLavoratore?workerId=w2');
  });

  it('marks stale only what shows the changed post in this context', () => {
    const page = open();
    // The first three keys belong to worker w1 and may show the post. The fourth holds another
    // post and the fifth another context, so both must stay fresh.
    const keys = [
      ['feed', 'giulia', 'worker', 'w1', 'community'],
      ['post-detail', id, 'giulia', 'worker', 'w1'],
      ['post-collection', 'saved', 'giulia', 'worker', 'w1', 0],
      ['post-detail', 'other', 'giulia', 'worker', 'w1'],
      ['feed', 'giulia', 'company', 'c1', 'community'],
    ];
    for (const key of keys) page.queryClient.setQueryData(key, {});
    page.onSupabaseUpdated({ id });
    const stale = keys.map((key) => page.queryClient.getQueryState(key)?.isInvalidated);
    expect(stale).toEqual([true, true, true, false, false]);
  });
});
