/*
 * Runs the pipeline hook against a fake service, going from page 2 of the list to one talent and
 * back, to show that the place in the list is kept.
 */
import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { actingOf } from '#core/identity/actingScope.ts';
import type { ActiveContext } from '#core/identity/scope.ts';
import type { PipelineService } from './pipelineCommands.records.ts';
import { useTalentPipeline } from './useTalentPipeline.ts';

it('comes back from a talent to the page of the list they stand on', async () => {
  // The fake list has two pages: without a cursor it offers a next one, with a cursor it is the
  // end.
  const read = vi.fn(async ({ cursor }: { cursor?: object | null }) => ({
    items: [],
    hasMore: !cursor,
    nextCursor: cursor ? null : { id: 'last' },
  }));
  const service = { manageCompanyTalentPipeline: read } as unknown as PipelineService;
  const scope = { isReady: true, context_type: 'company', context_id: 'c' } as ActiveContext;
  const who = { acting: actingOf({ accountId: 'a', scope }), accountId: 'a', scope };
  const { result, rerender } = renderHook(
    ({ workerId }: { workerId: string | null }) =>
      useTalentPipeline({ ...who, service, path: 'career', open: true, workerId }),
    { initialProps: { workerId: null } as { workerId: string | null } },
  );
  // Awaited after each step, so that the next one starts from a finished read.
  const isRead = () => waitFor(() => expect(result.current.phase).toBe('ready'));
  await isRead();
  act(() => result.current.turnTo(2));
  await isRead();
  rerender({ workerId: 'sara' });
  await isRead();
  rerender({ workerId: null });
  await isRead();

  expect(result.current.page).toBe(2);
  // The read for a talent sends no cursor, so finding it in the last call shows that page 2 itself
  // was read again.
  expect(read.mock.lastCall![0]).toMatchObject({ cursor: { id: 'last' } });
});
