/*
 * Plays one stay in the background and checks that the stories are concealed at once and come back
 * afterwards. The same DOM node returns if the lists were proved unchanged, and a new one if not.
 */
import { act, render, screen } from '@testing-library/react';
import { use, useEffect } from 'react';
import { expect, it, vi } from 'vitest';
import { ActivityReaderRegistryContext } from '#features/ephemeral/lists/useActivityListReader.ts';
import type { EphemeralRuntime } from '#features/ephemeral/runtime/ephemeralRuntime.records.ts';
import { EphemeralRuntimeContext } from '#features/ephemeral/runtime/useEphemeralRuntime.ts';
import { RetainedStories } from './RetainedStories.tsx';

/**
 * Stands in for the real lists: it registers all three keys with the registry, each idle and
 * valid, and `prove` answers with the row's `isSame`.
 */
function Lists({ isSame }: { isSame: boolean }) {
  const registry = use(ActivityReaderRegistryContext)!;
  useEffect(() => {
    const leaf = { revision: () => 1, isIdle: () => true, validNow: () => true };
    for (const key of ['stories', 'highlights', 'reels'] as const) {
      registry.register({ ...leaf, key, prove: async () => isSame });
    }
  }, [registry, isSame]);
  return <p>Vetrine</p>;
}

it.each([true, false])(
  'conceals the stories until they were read again (same: %s)',
  async (isSame) => {
    // Holds just what the component reads from the runtime, hence the cast through `unknown`
    // below.
    const creator = { getResumeStatus: () => ({ idle: true }) };
    // `keepSessionView` answers false, as otherwise leaving the page would conceal nothing.
    const view = (mediaEnabled: boolean) => (
      <EphemeralRuntimeContext value={{ creator, mediaEnabled } as unknown as EphemeralRuntime}>
        <RetainedStories keepSessionView={() => false}>
          <Lists isSame={isSame} />
        </RetainedStories>
      </EphemeralRuntimeContext>
    );
    const { rerender } = render(view(true));
    const before = screen.getByText('Vetrine');

    // The page is hidden before the event is sent, because the listener reads the visibility at
    // that moment.
    const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
    act(() => void document.dispatchEvent(new Event('visibilitychange')));
    rerender(view(false));
    expect(before.closest('[inert]')).not.toBeNull();

    visibility.mockRestore();
    // The async `act` lets the promises of the revalidation settle before the result is looked at.
    await act(async () => rerender(view(true)));
    const after = screen.getByText('Vetrine');
    expect(after.closest('[inert]')).toBeNull();
    // Comparing nodes tells a revealed tree from a rebuilt one, which the text alone could not.
    expect(after === before).toBe(isSame);
  },
);
