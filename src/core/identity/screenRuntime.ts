import type { RefObject } from 'react';
import type { Acting } from './actingScope.ts';
import type { ActiveContext } from './scope.ts';
import type { UserContextValue } from './userContext.ts';

/** What a pull on the page refreshes; the screen on top registers itself in the shared slot. */
export interface ManualRefreshTarget {
  key: string;
  isCurrent(): boolean;
  refresh(options: { assertCurrent(): void }): unknown;
}

/** The screen puts its own test here; only the answer `true` keeps it mounted while hidden. */
export type ParkRef = RefObject<(() => boolean) | null>;

export interface StoredSnapshot {
  value: unknown;
  storedAt: number;
  expiresAt: number;
  presentationOnly: true;
}

export interface StoredMedia {
  bytes: Uint8Array<ArrayBuffer>;
  mimeType: string;
  storedAt: number;
  expiresAt: number;
  presentationOnly: true;
}

export interface PresentationEvent {
  readonly type: 'written' | 'removed' | 'purged' | 'retired';
  readonly domain: string | null;
  readonly key: string | null;
}

/** One account's encrypted copies of what its screens showed. No operation throws. */
export interface PresentationLease {
  read(of: { domain: string; key: string }): Promise<StoredSnapshot | StoredMedia | null>;
  write(entry: { domain: string; key: string; value: unknown; ttlMs?: number }): Promise<boolean>;
  getMedia(of: { key: string }): Promise<StoredMedia | null>;
  putMedia(entry: {
    key: string;
    bytes: Uint8Array<ArrayBuffer>;
    mimeType: string;
    ttlMs?: number;
  }): Promise<boolean>;
  remove(of: { domain: string; key: string }): Promise<boolean>;
  subscribe(listener: (event: PresentationEvent) => void): () => void;
  close(): void;
}

type ImageRevision = string | number | null;
export type LocalImageResource =
  | {
      kind: 'identity';
      contextType: string;
      contextId: string;
      assetId: string;
      revision?: ImageRevision;
    }
  | {
      kind: 'post';
      postId: string;
      authorContextType: string;
      authorContextId: string;
      assetId: string;
      revision?: ImageRevision;
    }
  | {
      kind: 'ephemeral';
      contentKind: 'reel';
      contentId: string;
      authorContextType: string;
      authorContextId: string;
      assetId: string;
      revision?: ImageRevision;
    };

export interface LocalImageResult {
  url: string;
  mimeType: string;
  /** True when `url` is an object address of this device's copy. */
  local: boolean;
  presentationOnly: boolean;
  storedAt?: number;
  expiresAt?: number;
  persisted?: boolean;
}

interface ImageRead {
  resource: LocalImageResource;
  assertCurrent?: () => void;
}

/** Private images kept on the device behind addresses that expire. */
export interface LocalImageCache {
  peekImage(resource: LocalImageResource): LocalImageResult | null;
  /** The picture as a saved page holds it, for no longer than until the backend has said yes or no. */
  borrowImage(resource: LocalImageResource): LocalImageResult | null;
  getOwnPresentation(read: ImageRead): Promise<LocalImageResult | null>;
  getSnapshotPresentation(read: ImageRead): Promise<LocalImageResult | null>;
  resolveAuthorized(
    read: ImageRead & { authorize: () => Promise<unknown>; expectedAccountId?: string },
  ): Promise<LocalImageResult>;
  invalidateImage(resource: LocalImageResource): Promise<void>;
  dispose(): void;
}

/** What the shell hands to every screen. */
export interface ScreenRuntime {
  /** Who acts: goes into every command. Stays the same object for the same account and context. */
  acting: Acting;
  accountId: string;
  /** Changes with the session: whoever comes back finds nothing that was kept before. */
  authGeneration: number;
  scope: ActiveContext;
  onConfirmedProfilePolicy: UserContextValue['onConfirmedProfilePolicy'];
  manualRefreshRef: RefObject<ManualRefreshTarget | null>;
  manualRefreshKey: string;
  presentationCache: PresentationLease | null;
  localImages: LocalImageCache | null;
  keepSessionView(): boolean;
}
