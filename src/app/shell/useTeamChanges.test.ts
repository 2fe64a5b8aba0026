/*
 * Counts how often the hook reads the contexts while notices come, the application restarts and
 * the connection fails, with the remembered notice kept in localStorage between mounts.
 */
import { renderHook } from '@testing-library/react';
import { beforeEach, expect, it, vi } from 'vitest';
import type { InboxItem } from '#core/routing/notificationLinks.ts';
import { useTeamChanges } from './useTeamChanges.ts';

beforeEach(() => localStorage.clear());

const notice = (id: string) => ({ id, type: 'company_team', is_read: false }) as InboxItem;

it('reads the contexts once for each notice, however often the application starts', () => {
  const refresh = vi.fn();
  const start = (first: { id: string; connectionError?: boolean }) =>
    renderHook(
      ({ id, connectionError = false }: typeof first) =>
        useTeamChanges({
          accountId: 'sara',
          inbox: {
            data: { items: [notice(id)], unreadCount: 1, hasUnreadMessages: false },
            connectionError,
          },
          actsForCompany: true,
          refresh,
        }),
      { initialProps: first },
    );
  // The first mount stores `a` and reads; the second finds `a` stored and stays quiet, so the
  // count is one.
  start({ id: 'a' }).unmount();
  const { rerender } = start({ id: 'a' });
  expect(refresh).toHaveBeenCalledTimes(1);
  rerender({ id: 'b' });
  expect(refresh).toHaveBeenCalledTimes(2);
  // Only the change to cut off reads, which makes three; coming back with `b` already stored adds
  // nothing.
  rerender({ id: 'b', connectionError: true });
  rerender({ id: 'b' });
  expect(refresh).toHaveBeenCalledTimes(3);
});
