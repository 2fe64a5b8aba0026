import { useEffect, useRef } from 'react';
import { type Location, NavigationType, useNavigationType } from 'react-router';
import { createRecentIds } from '#core/data/recentIds.ts';
import { useForParts } from '#core/hooks/useForParts.ts';
import { comparablePath } from '#core/routing/paths.ts';
import { createSettingsDrafts } from '#features/settings/page/settingsDrafts.controller.ts';

/** What the settings keep between visits, for as long as session and context stay the same. */
export function useSettingsMemory(identity: object, { key, pathname }: Location) {
  const memory = useForParts([identity], () => ({
    drafts: createSettingsDrafts(),
    visited: createRecentIds(64),
  }));
  const isHistoryMove = useNavigationType() === NavigationType.Pop;
  // Decided once for each step: the next render would find its own key among the visited.
  const settingsRestorePosition = useForParts(
    [memory, key],
    () => isHistoryMove && memory.visited.has(key),
  );
  useEffect(() => {
    if (comparablePath(pathname) === '/impostazioni') memory.visited.add(key);
  }, [memory, key, pathname]);

  const live = useRef<object>(null);
  useEffect(() => {
    live.current = memory;
    return () => {
      live.current = null;
      // React may take the same shell up again at once.
      queueMicrotask(() => live.current !== memory && memory.drafts.dispose());
    };
  }, [memory]);

  return { settingsDrafts: memory.drafts, settingsRestorePosition };
}
