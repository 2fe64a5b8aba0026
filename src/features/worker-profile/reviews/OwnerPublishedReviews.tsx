/*
 * Shows owners the reviews published on their own profile, joining a reviews store to the list
 * that draws it. The outer component settles whether there is anyone to read for; the inner one
 * holds the store, tells it when the page is in view and sends retries and next-page requests back
 * to it.
 */
import { useEffect } from 'react';
import { useController } from '#core/hooks/useController.ts';
import type { ActiveContext, ContextType } from '#core/identity/scope.ts';
import { PublishedReviewsList } from './PublishedReviewsList.tsx';
import { createProfileReviewsStore } from './reviews.controller.ts';
import type { ProfileReviewService, PublishedReviewsSnapshot } from './reviews.records.ts';

interface OwnerPublishedReviewsProps {
  service: ProfileReviewService;
  accountId: string | null | undefined;
  scope: Pick<ActiveContext, 'isReady' | 'role' | 'context_type' | 'context_id'>;
  scopeKey?: string | null;
  /** False while the page is away: nothing is read then, and the list stays as it is. */
  active?: boolean;
}

/** Only the owner reads them: a company's admins and recruiters see nothing here. */
export function OwnerPublishedReviews({ accountId, scope, ...props }: OwnerPublishedReviewsProps) {
  const { isReady, role, context_type: contextType, context_id: contextId } = scope;
  // Stopping here, before OwnReviews mounts, means that no store is made, and gives the inner
  // component ids that are never null.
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
  // A store starts inactive and its load does nothing until then, so this call is what sets off
  // the first read.
  useEffect(() => store.setActive(active), [store, active]);
  return (
    <PublishedReviewsList
      snapshot={snapshot}
      onRetry={() => void store.load()}
      onMore={() => void store.load({ append: true })}
    />
  );
}
