import { useEffect, useMemo, useState } from 'react';
import { NavigationType, useLocation, useNavigationType } from 'react-router';
import type { PagePresentation } from '#core/page/layoutContexts.ts';
import { recordNavigation, resetNavigationHistory } from '#core/routing/navigationHistory.ts';

/** Keeps the application's own history, which begins anew with every account and context. */
export function useNavigationRecord(scopeKey: string): void {
  const { key, pathname, search, hash } = useLocation();
  const action = useNavigationType();
  useEffect(() => {
    resetNavigationHistory(scopeKey);
    return () => resetNavigationHistory();
  }, [scopeKey]);
  useEffect(() => {
    recordNavigation({ key, pathname, search, hash }, action, scopeKey);
  }, [key, pathname, search, hash, action, scopeKey]);
}

type LayoutMenu = 'side' | 'create';

/** The one menu that is open. It belongs to the page it was opened on, so a navigation closes it. */
export function useLayoutMenu() {
  const location = useLocation();
  // A redirect is no step of the person: on a slow start it would close the menu just opened.
  const isRedirect = useNavigationType() === NavigationType.Replace;
  const [key, setKey] = useState(location.key);
  if (!isRedirect && key !== location.key) setKey(location.key);
  const [opened, setOpened] = useState<{ menu: LayoutMenu; key: string } | null>(null);
  const toggle = (menu: LayoutMenu) => (open: boolean) => setOpened(open ? { menu, key } : null);
  return {
    openMenu: opened?.key === key ? opened.menu : null,
    setSideOpen: toggle('side'),
    setCreateOpen: toggle('create'),
    closeMenus: () => setOpened(null),
  };
}

/** Whether the page at `presentationKey` has registered as a preview of one's own profile. */
export function usePagePresentation(presentationKey: string): [boolean, PagePresentation] {
  const [registered, setRegistered] = useState<{ key: string; token: unknown } | null>(null);
  const registry = useMemo<PagePresentation>(
    () => ({
      register(token) {
        const mine = { key: presentationKey, token };
        setRegistered(mine);
        return () => setRegistered((current) => (current === mine ? null : current));
      },
    }),
    [presentationKey],
  );
  return [registered?.key === presentationKey, registry];
}
