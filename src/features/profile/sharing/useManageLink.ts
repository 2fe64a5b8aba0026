import { useLinked } from '#core/hooks/useLinked.ts';
import type { ManagedPanel } from '#core/routing/paths.ts';

/** `?manage=visibility` opens the privacy panel over one's own page. Null where it can't be had. */
export function useManageLink(
  canOpen: boolean,
  panels: Partial<Record<ManagedPanel, (() => void) | null>>,
): void {
  useLinked('manage', canOpen, (panel) => panels[panel as ManagedPanel]?.());
}
