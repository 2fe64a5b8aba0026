import type { ComponentType } from 'react';
import type { ContextType } from '#core/identity/scope.ts';
import type { LocalImageCache } from '#core/identity/screenRuntime.ts';
import type { PresentationScope } from '../cache/cache.records.ts';
import type { ScreenSnapshot } from '../snapshots/screens.records.ts';

/** Where the saved copy of a screen is kept. */
export interface PageRequest {
  domain: string;
  key: string;
}

/** The worker or company whose screen is saved. */
export interface PageContext {
  contextType: ContextType;
  contextId: string;
}

export const isSameContext = (one: PageContext, other: PageContext) =>
  one.contextType === other.contextType && one.contextId === other.contextId;

/** A saved page that can be drawn at once: all its pictures are here and decoded. */
export interface RestoredPage {
  page: ScreenSnapshot;
  /** Addresses by the names under which the page asks for them. */
  images: ReadonlyMap<string, string>;
  expiresAt: number;
  /** Every picture came from the cache of whoever acts, which has them in memory now. */
  ownImagesReady: boolean;
  /** One of its pictures, for whoever may show the same one. */
  peekImage: LocalImageCache['peekImage'];
  dispose(): void;
}

/** A restored page, whose it is and what it was asked as. */
export interface SavedPage extends RestoredPage {
  scope: PresentationScope & PageContext;
  request: PageRequest;
  View: CachedView;
}

export interface SavedPageProps {
  saved: SavedPage;
  /** Who acted last, as the start-up index names them. */
  displayName: string;
}

export type CachedView = ComponentType<SavedPageProps>;

/** The views lie with their features, so `app/` hands them in. */
export type LoadCachedView = (domain: string) => Promise<CachedView>;

/** A page on its way from the device to the screen, until it ends or is let go. */
export interface PreparedPage {
  /** Settles, never rejects, when the page is there or will not come. */
  ready: Promise<void>;
  read(): SavedPage | null;
  dispose(): void;
}

export const pageKey = ({ domain, key }: PageRequest) => `${domain}:${key}`;
