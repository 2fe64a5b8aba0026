/*
 * Runs `useChatRouteNavigation` inside a real `MemoryRouter` and checks where its steps lead.
 * `open` mounts a small page that calls the hook and writes its latest result and the router's
 * location into `seen`. The tests act through `go`, which passes the current result to a callback,
 * or through `switchTo`, which swaps the scope while the router stays mounted. Then they read the
 * address, the profile target or the resolved conversation request from `seen`.
 */
import { act, render } from '@testing-library/react';
import { MemoryRouter, useLocation } from 'react-router';
import { expect, it } from 'vitest';
import type { ScopeRef } from '#core/identity/scope.ts';
import { recordNavigation, resetNavigationHistory } from './navigationHistory.ts';
import { type ChatRouteNavigation, useChatRouteNavigation } from './useChatRouteNavigation.ts';

const worker = { isReady: true, context_type: 'worker', context_id: 'w1' } as const;
const company = { isReady: true, context_type: 'company', context_id: 'c1' } as const;

function open(address: string | { pathname: string; search: string; state: unknown }) {
  // `at` starts empty, so the first render already counts as a step: tests compare `steps` with an
  // earlier reading, not with zero.
  const seen = { chat: {} as ChatRouteNavigation, at: '', steps: 0 };
  function Page({ scope }: { scope: ScopeRef }) {
    seen.chat = useChatRouteNavigation({ accountId: 'giulia', scope });
    const { pathname, search, key } = useLocation();
    // The key is part of the comparison because navigating to the same address gives a new key,
    // and that must count as a step too.
    if (seen.at !== pathname + search + key) seen.steps += 1;
    seen.at = pathname + search + key;
    return null;
  }
  // `MemoryRouter` reads `initialEntries` on its first render, so a rerender through `switchTo`
  // changes the scope and leaves the location alone.
  const tree = (scope: ScopeRef) => (
    <MemoryRouter initialEntries={[address]}>
      <Page scope={scope} />
    </MemoryRouter>
  );
  const view = render(tree(worker));
  return {
    seen,
    switchTo: (scope: ScopeRef) => view.rerender(tree(scope)),
    go: (step: (chat: ChatRouteNavigation) => void) => act(async () => step(seen.chat)),
  };
}

it('goes from a profile into a conversation and back', async () => {
  const { seen, go } = open('/ProfiloLavoratore?workerId=w9');
  expect(seen.chat.profileTarget).toEqual({ context_type: 'worker', context_id: 'w9' });
  await go((chat) => chat.openFromProfile('k1'));
  expect(seen.chat.request).toMatchObject({ conversationId: 'k1', blocked: false });
  // Choosing the conversation that is already open, with the same origin in its state, must add no
  // entry: otherwise closing would need more than one step back.
  const { steps } = seen;
  await go((chat) => chat.onSelected('k1'));
  expect(seen.steps).toBe(steps);
  await go((chat) => chat.onClose());
  expect(seen.at).toContain('/ProfiloLavoratore?workerId=w9');
});

it('takes one step back from a conversation, also for a double tap', async () => {
  const { seen, go } = open('/Messaggi');
  await go((chat) => chat.onProfile('/ProfiloLavoratore?workerId=w9'));
  recordNavigation({ key: 'profile', pathname: '/ProfiloLavoratore', search: '?workerId=w9' });
  await go((chat) => chat.openFromProfile('k1'));
  recordNavigation({ key: 'chat', pathname: '/Messaggi', search: '?conversationId=k1' });
  // Both calls use the same result before another page is drawn, so the hook's check of the place
  // lets both through. The entries are list, profile and conversation: two steps back would end at
  // `/Messaggi`.
  await go((chat) => {
    chat.onClose();
    chat.onClose();
  });
  resetNavigationHistory();
  expect(seen.at).toContain('/ProfiloLavoratore?workerId=w9');
});

it('follows only profile addresses, and only from the page it was made for', async () => {
  const { seen, go } = open('/Messaggi');
  await go((chat) => chat.onProfile('/Impostazioni'));
  expect(seen.at).toContain('/Messaggi');
  // Kept from before the navigation, this result still carries the old place. Its
  // `onSelected('k2')` must therefore do nothing, and `k1` stays open.
  const { chat: earlier } = seen;
  await go((chat) => chat.onSelected('k1'));
  await go(() => earlier.onSelected('k2'));
  expect(seen.chat.request?.conversationId).toBe('k1');
});

it('blocks a conversation after a switch of context, even back again', () => {
  const { seen, switchTo } = open('/Messaggi?conversationId=k1');
  expect(seen.chat.request?.conversationId).toBe('k1');
  switchTo(company);
  expect(seen.chat.request).toMatchObject({ conversationId: null, blocked: true });
  switchTo(worker);
  expect(seen.chat.request?.blocked).toBe(true);
});

// The foreign origin in the state counts against a conversation; with none in the address there is
// nothing to block.
it('refuses nothing where the last conversation was closed before the switch', () => {
  const state = { chatOrigin: 'another context' };
  const { seen, switchTo } = open({ pathname: '/Messaggi', search: '', state });
  expect(seen.chat.request?.blocked).toBe(false);
  switchTo(company);
  expect(seen.chat.request?.blocked).toBe(false);
});

// The first three fail by their address: a repeated id, a second parameter beside it, an id with
// an encoded slash. In the last two the address is sound, but the entry's state names another
// conversation or another context.
it.each([
  ['?conversationId=k1&conversationId=k2', null],
  ['?conversationId=k1&dmAlias=marco', null],
  ['?conversationId=k%2F1', null],
  ['?conversationId=k1', { conversationId: 'k2' }],
  ['?conversationId=k1', { chatOrigin: 'another context' }],
])('blocks %s with %j', (search, state) => {
  const { seen } = open({ pathname: '/Messaggi', search, state });
  expect(seen.chat.request?.blocked).toBe(true);
});
