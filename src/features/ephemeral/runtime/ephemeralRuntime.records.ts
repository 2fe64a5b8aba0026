import type { ComponentType } from 'react';
import type { NotificationEvents } from '#backend/hintChannels.records.ts';
import type { ProfileTarget } from '#core/routing/paths.ts';
import type { ContextRole, ScopeBinding } from '#core/identity/scope.ts';
import type { Snapshot } from '#core/data/snapshot.ts';
import type {
  ConnectionRequests,
  Target,
} from '#features/network/connections/connection.records.ts';
import type { NetworkService } from '#features/network/connections/networkStore.records.ts';
import type { ContentRow, MediaItem, Story } from '../adapter/content.records.ts';
import type { EphemeralListOwner } from '../lists/ephemeralLists.records.ts';
import type { EphemeralRecord } from '../stories/storyGroups.records.ts';

export interface FlashReelRecord extends EphemeralRecord {
  id: string;
  author?: ContentRow['author'];
  can_edit?: boolean | null;
  category?: string | null;
  /** A video on the device, for a Reel that has no files yet. */
  media?: { src?: string | null };
  privacy?: string | null;
  state?: string | null;
  title?: string | null;
  main_skill?: string | null;
  price_label?: string | null;
  /** The video, then its cover. */
  media_ids?: readonly string[] | null;
  revision?: number | null;
  viewer_has_liked?: boolean | null;
  liked_by_current_viewer?: boolean | null;
  likes_count?: number | null;
  comments_count?: number | null;
}

/** What a post's card needs of the Reels. Its operations fail once the runtime is no longer the page's. */
export interface AuthorReelService {
  getAuthorReelAvailability(command: { targets: readonly ProfileTarget[] }): Promise<unknown>;
  getVisibleFlashReels(command: Target & { limit: number; cursor?: string }): Promise<unknown>;
  toggleFlashReelLike(command: { flashReelId: string; liked?: boolean }): Promise<unknown>;
}

export interface FlashReelViewerProps {
  open: boolean;
  reels: readonly FlashReelRecord[];
  startId?: string;
  loading?: boolean;
  emptyMessage?: string;
  authorName?: string | null;
  hasMore?: boolean;
  loadingMore?: boolean;
  pageError?: boolean;
  onLoadMore?(): void;
  pendingLikeIds?: readonly string[];
  onToggleLike?(reel: FlashReelRecord): void;
  onCommentCountChange?(reelId: string, count: number): void;
  onArchiveReel?(reel: FlashReelRecord): void;
  onDeleteReel?(reel: FlashReelRecord): void;
  onRegenerateCover?(reel: FlashReelRecord): void;
  onClose(): void;
}

export interface StoryViewerProps {
  open: boolean;
  /** Several authors in turn; without them `stories` are played. */
  storyGroups?: readonly { stories: readonly Story[] }[];
  stories?: readonly Story[];
  initialGroupIndex?: number;
  initialIndex?: number;
  /** Without these three no view is counted and no like offered. */
  currentUser?: { id: string };
  viewerActorType?: ProfileTarget['context_type'];
  viewerActorId?: string;
  onStoryViewed?(storyId: string): void;
  onOpenChange(open: boolean): void;
}

export interface StoryMediaProps {
  story: MediaItem & { filter_id?: string };
  kind?: 'story' | 'reel';
  /** A Reel's cover in place of its video. */
  thumbnail?: boolean;
  /** The saved Home's name for the picture that stands here until this one is there. */
  asLeft?: string;
  className?: string;
  alt?: string;
}

/** The screens of stories and Flash Reels. */
export interface EphemeralScreens {
  /** The strips at the top of Home, with the only Reels that they may show. */
  HomeEphemeralSections: ComponentType<{ homePreviewIds: readonly string[] }>;
  FlashReelViewer: ComponentType<FlashReelViewerProps>;
  StoryViewer: ComponentType<StoryViewerProps>;
  StoryMedia: ComponentType<StoryMediaProps>;
}

export interface EphemeralMedia extends EphemeralScreens {
  reelUiService: AuthorReelService;
}

/** Something that is open over the feed for the author of a post. */
export type AuthorView =
  | { readonly kind: 'opening' | 'connection-error' | 'chat-error' | 'chat-silent' | 'reels' }
  | { readonly kind: 'stories'; readonly stories: readonly Story[] };

/** There is one for the whole page, so whatever opens closes what was open on another card. */
export interface AuthorOverlay {
  /** The card that it belongs to. */
  readonly owner: object | null;
  readonly view: AuthorView | null;
}

/** What cards and strips do with authors, as one account and context; another one gets another. */
export interface EphemeralRuntime extends EphemeralListOwner {
  binding: ScopeBinding<ProfileTarget & { isReady: true; role?: ContextRole | null }>;
  /** The person sees the page, so there is something to read for. */
  foreground: boolean;
  /** In the foreground, and requests are let through. */
  mediaEnabled: boolean;
  /** Changes at every return to the foreground: addresses of files are then requested again. */
  mediaEpoch: string;
  networkService: NetworkService;
  notificationService: NotificationEvents;
  connectionRequests: ConnectionRequests;
  overlay: Snapshot<AuthorOverlay>;
  /** Null where there are no stories and no Reels. */
  media: EphemeralMedia | null;
}
