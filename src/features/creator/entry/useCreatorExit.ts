import { useLocation, useNavigate } from 'react-router';
import { pagePath } from '#core/routing/paths.ts';
import { returnPath } from './entry.records.ts';

/** Leaves a creator for the page that its address names, else for the one before. */
export function useCreatorExit(): () => void {
  const navigate = useNavigate();
  const path = returnPath(new URLSearchParams(useLocation().search));
  return () => {
    // In a tab that was opened on the creator, the entry before is another site's, or none.
    const isFirstPage =
      history.length <= 1 || (history.state as { idx?: number } | null)?.idx === 0;
    if (path || isFirstPage) void navigate(path ?? pagePath('Home'), { replace: true });
    else void navigate(-1);
  };
}
