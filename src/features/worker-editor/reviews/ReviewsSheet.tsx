/*
 * Fills the reviews sheet with the received and the written reviews as two tabs, or with the
 * received ones alone when there is no publication service. The written list is drawn from the
 * snapshots of a store, which the panel tells whether it is in view. Changing the tab therefore
 * also starts or retires the work of that store.
 */
import { useEffect, useState } from 'react';
import { useController } from '#core/hooks/useController.ts';
import type { ScreenRuntime } from '#core/identity/screenRuntime.ts';
import { ProfileNetworkSheet } from '#features/profile/network/ProfileNetworkSheet.tsx';
import { OwnerPublishedReviews } from './OwnerPublishedReviews.tsx';
import type { ProfileReviewService } from '#features/profile/reviews/reviews.records.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { TabPanel, Tabs } from '#ui/choices/Tabs.tsx';
import { AuthoredReviewsList } from './AuthoredReviewsList.tsx';
import {
  createReviewPublicationStore,
  type ReviewPublicationStore,
} from './publication.controller.ts';
import type {
  AuthoredReviewsSnapshot,
  ReviewPublicationService,
} from '#features/profile/reviews/publication.records.ts';

interface ReviewsSheetProps extends Pick<ScreenRuntime, 'acting' | 'scope'> {
  open: boolean;
  onClose(): void;
  service: ProfileReviewService;
  /** Without it there are only the received reviews. */
  publicationService: ReviewPublicationService | null;
  /** Changes with the session and the context: both lists then start afresh. */
  scopeKey: string;
  /** The page is on screen and its session confirmed. */
  active: boolean;
}

/** The reviews about the acting worker or company, and those that it wrote. */
export default function ReviewsSheet(props: ReviewsSheetProps) {
  return (
    <ProfileNetworkSheet open={props.open} onOpenChange={props.onClose} metric="reviews">
      <ReviewsSheetContent {...props} />
    </ProfileNetworkSheet>
  );
}

function ReviewsSheetContent({ publicationService, ...props }: ReviewsSheetProps) {
  const [tab, setTab] = useState<'received' | 'authored'>('received');
  // Built once for both layouts, so the received reviews get the same props with or without tabs.
  const received = <OwnerPublishedReviews {...props} />;
  if (!publicationService) return <div className="p-4">{received}</div>;
  // While the page is away the tab cannot be changed, so the chosen list is the one found on
  // return.
  const disabled = !props.active;
  return (
    <Tabs
      label="Le tue recensioni"
      value={tab}
      onValueChange={setTab}
      items={[
        { value: 'received', label: 'Ricevute', disabled },
        { value: 'authored', label: 'Scritte da te', disabled },
      ]}
    >
      <TabPanel keep value="received" className="p-4">
        {received}
      </TabPanel>
      <TabPanel keep value="authored" className="p-4">
        <AuthoredReviewsPanel
          {...props}
          service={publicationService}
          active={props.active && props.scope.isReady && tab === 'authored'}
        />
      </TabPanel>
    </Tabs>
  );
}

interface PanelProps extends Pick<ReviewsSheetProps, 'acting' | 'scopeKey' | 'active'> {
  service: ReviewPublicationService;
}

/**
 * `active` is narrower here than in the sheet: it is true only while the page is active, the scope
 * is ready and the written tab is chosen.
 */
function AuthoredReviewsPanel({ service, acting, scopeKey, active }: PanelProps) {
  // A store keeps the author it was made with, so scopeKey has to change whenever `acting` does.
  const [snapshot, store] = useController<AuthoredReviewsSnapshot, ReviewPublicationStore>(
    () => createReviewPublicationStore(service, acting),
    scopeKey,
  );
  // A new store begins inactive, so it has to be told again even if `active` is the same; that is
  // why the store is a dependency.
  useEffect(() => store.setActive(active), [store, active]);
  // The promises are not awaited because results arrive through the snapshot. When tellOffline
  // returns true, the choice is not passed on to the store.
  return (
    <AuthoredReviewsList
      snapshot={snapshot}
      interactive={active}
      onRetry={() => void store.load()}
      onMore={() => void store.load({ append: true })}
      onChoose={(id, selected) => tellOffline() || void store.choose(id, selected)}
    />
  );
}
