import { useEffect, useEffectEvent, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import type { ActiveContext, ContextType } from '#core/identity/scope.ts';
import { isDocumentVisible, isPageSeen, onWindowEvent } from '#core/page/windowEvents.ts';
import { PublishedReviewsList } from './PublishedReviewsList.tsx';
import { createProfileReviewsStore } from './reviews.controller.ts';
import type { ProfileReviewService, PublishedReviewsSnapshot } from './reviews.records.ts';

interface OwnerPublishedReviewsProps {
  service: ProfileReviewService;
  accountId: string | null | undefined;
  scope: Pick<ActiveContext, 'isReady' | 'role' | 'context_type' | 'context_id'>;
  scopeKey?: string | null;
  active?: boolean;
  /** Whether a list that was read may stay while the application is away. */
  keepSessionView?(): boolean;
  isInteractive?(): boolean;
}

/** Only the owner reads them: a company's admins and recruiters see nothing here. */
export function OwnerPublishedReviews({ accountId, scope, ...props }: OwnerPublishedReviewsProps) {
  const { isReady, role, context_type: contextType, context_id: contextId } = scope;
  if (!isReady || role !== 'owner' || !accountId || !contextType || !contextId) return null;
  return <OwnReviews {...props} {...{ accountId, contextType, contextId }} />;
}

interface OwnReviewsProps extends Omit<OwnerPublishedReviewsProps, 'scope'> {
  accountId: string;
  contextType: ContextType;
  contextId: string;
}

function OwnReviews(props: OwnReviewsProps) {
  const { service, accountId, contextType, contextId, active = true } = props;
  const [snapshot, store] = useController<
    PublishedReviewsSnapshot,
    ReturnType<typeof createProfileReviewsStore>
  >(
    () => createProfileReviewsStore({ service, accountId, contextType, contextId }),
    JSON.stringify([accountId, contextType, contextId, props.scopeKey]),
  );
  const [foreground, setForeground] = useState(isPageSeen);
  const follow = useEffectEvent((visible: boolean) => {
    const isHeld = active && snapshot.status === 'ready' && props.keepSessionView?.();
    if (!isHeld) setForeground(visible);
  });
  useEffect(() => {
    let isAppActive = true;
    const look = () => follow(isAppActive && isDocumentVisible());
    document.addEventListener('visibilitychange', look);
    const stop = onWindowEvent('vesk:native-app-state-change', (detail) => {
      isAppActive = detail?.isActive !== false;
      look();
    });
    look();
    return () => {
      document.removeEventListener('visibilitychange', look);
      stop();
    };
  }, []);

  const enabled = active && foreground;
  useEffect(() => store.setActive(enabled), [store, enabled]);
  if (!enabled) return null;

  function load(append: boolean): void {
    if (props.isInteractive?.() !== false && isDocumentVisible()) void store.load({ append });
  }
  return (
    <PublishedReviewsList
      snapshot={snapshot}
      onRetry={() => load(false)}
      onMore={() => load(true)}
    />
  );
}
