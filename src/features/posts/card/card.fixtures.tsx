/*
 * Gives the tests of cards their surroundings: fake services, an account that acts through a
 * context, and a person who clicks or hides the page. `fakePosts` sends each raw reply through the
 * reader of its call, so a test writes what the backend answers and the component gets what the
 * reader makes of it. `showAs` renders with a query client of its own and returns the means to
 * redraw or unmount that tree.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { MemoryRouter } from 'react-router';
import { vi } from 'vitest';
import type { Row } from '#backend/call.records.ts';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { type ContextRole, type ContextType, emptyActiveContext } from '#core/identity/scope.ts';
import { UserContext, type UserContextValue } from '#core/identity/userContext.ts';
import type { PostWorkflow } from '#features/composer/workflow/postWorkflow.records.ts';
import { postCalls, postMediaCalls } from '../adapter/postCalls.records.ts';
import type { PostService } from '../adapter/postService.records.ts';
import { sampleReplies } from '../adapter/replies.fixtures.ts';

type Replies = Partial<Record<keyof PostService | keyof PostWorkflow, unknown>>;

/**
 * Keyed by the method's name on the service. The three entries below the spread are methods whose
 * call goes by another name.
 */
const rows: Record<string, Row | undefined> = {
  ...postCalls,
  getPostUrl: postMediaCalls.getPostMediaUrl,
  getCommentUrl: postMediaCalls.getPostCommentMediaUrl,
  delete: postCalls.deletePost,
};

/** A service whose backend answers what is given, or by a function of the command. */
export function fakePosts<S extends PostService | PostWorkflow>(replies: Replies = {}) {
  // Only the methods named in `replies` exist on the fake, whatever the cast below says: calling
  // another one throws a TypeError.
  const operations = Object.entries(replies).map(([name, reply]) => [
    name,
    vi.fn(async (command: object) => {
      // A reply function that throws rejects the call before anything is read, which is how a test
      // plays a failing backend.
      const data = typeof reply === 'function' ? await reply(command) : reply;
      const row = rows[name];
      return row && 'read' in row ? row.read(data, command as never) : data;
    }),
  ]);
  return Object.fromEntries(operations) as { [K in keyof S]-?: ReturnType<typeof vi.fn> } & S;
}

/** Shows something to an account that acts through a context. */
export function showAs(
  children: ReactNode,
  {
    type = 'worker',
    id = 'g1',
    role = 'owner',
  }: { type?: ContextType; id?: string; role?: ContextRole } = {},
) {
  const seen = fakeScreen();
  HTMLElement.prototype.scrollIntoView = () => {};
  // By default a failed query is tried three more times with growing pauses, and a test would wait
  // long for its error.
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } });
  const activeContext = {
    ...emptyActiveContext('giulia'),
    isReady: true,
    type,
    context_type: type,
    context_id: id,
    role,
  };
  const user: Partial<UserContextValue> = { user: { id: 'giulia' }, activeContext };
  const wrap = (shown: ReactNode) => (
    <QueryClientProvider client={client}>
      <MemoryRouter>
        <UserContext value={user as UserContextValue}>{shown}</UserContext>
      </MemoryRouter>
    </QueryClientProvider>
  );
  const { rerender, unmount } = render(wrap(children));
  // `show` keeps the client and the providers, so the cache and the state of components that stay
  // mounted outlast the redraw.
  return { client, seen, unmount, show: (next: ReactNode) => rerender(wrap(next)) };
}

/**
 * Waits for the button, so it may still be on its way when this is called; two buttons that match
 * make it fail.
 */
export const press = async (name: string | RegExp) =>
  userEvent.click(await screen.findByRole('button', { name }));

export const choose = async (name: string) =>
  userEvent.click(await screen.findByRole('menuitem', { name }));

export async function hidePage(hidden = true): Promise<void> {
  const state = hidden ? 'hidden' : 'visible';
  // Comes before the event, so that a listener which reads the state on hearing it finds the new
  // one.
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(state);
  await act(async () => {
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  });
}

export const { doneReply, hideReply, reportReply, mediaAddress } = sampleReplies;
