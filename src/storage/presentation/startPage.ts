import type { ActiveContext } from '#core/identity/scope.ts';
import type { PresentationStore } from '../cache/cache.records.ts';
import { type ColdPage, createColdPage } from './coldPage.ts';
import {
  isSameContext,
  type PageRequest,
  pageKey,
  type RestoredPage,
  type SavedPage,
} from './presentation.records.ts';
import { preloadImage } from './restoreCachedPage.ts';

/** What is known of the page before the application runs. */
interface StartPage {
  /** Who was signed in when the page was left. */
  readonly accountId: string;
  /** Home's posts are among what was asked ahead of the application. */
  readonly isHome: boolean;
  /** The backend has answered all that was asked ahead of the application. */
  isAnswered: boolean;
  /** Its saved copy, once the device's store is open. */
  cold: ColdPage | null;
  /** The live page has been seen, and was saved anew since: the copy is an old one. */
  isOver: boolean;
}

let current: StartPage | null = null;

export const startPage = () => current;

export function openStartPage(accountId: string, isHome: boolean): StartPage {
  current = { accountId, isHome, isAnswered: false, cold: null, isOver: false };
  return current;
}

/** The browser draws at once what it has loaded before, as long as somebody still holds it. */
const loaded: HTMLImageElement[] = [];

/**
 * Reads the saved copy of the address. It is not drawn: the live page borrows from it what it still
 * waits for, and would wait longer for pictures that were decoded meanwhile.
 */
export function readStartPage(store: PresentationStore, projectId: string): void {
  const { pathname: path, search } = location;
  const target = { accountId: current!.accountId, path, search, context: null };
  current!.cold = createColdPage(store, projectId, target, {
    loadView: async () => () => null,
    decode: async (url) => {
      loaded.push(Object.assign(new Image(), { src: url }));
    },
  });
  void current!.cold.start();
}

/** The copy for whoever draws it after all: it was read, but its pictures were not waited for. */
export async function findStartCopy(
  request: PageRequest,
  scope: SavedPage['scope'],
): Promise<RestoredPage | null> {
  const start = current;
  if (!start?.cold || start.isOver || start.accountId !== scope.accountId) return null;
  await start.cold.start();
  const saved = start.cold.read();
  if (!saved || pageKey(saved.request) !== pageKey(request)) return null;
  if (!isSameContext(saved.scope, scope)) return null;
  await Promise.all(Array.from(new Set(saved.images.values()), preloadImage));
  // The live page goes on borrowing from it.
  return { ...saved, dispose() {} };
}

/** The copy, if it is of whoever acts now. */
export function savedStartOf(accountId: string, acting: Partial<ActiveContext>): SavedPage | null {
  const saved = current?.cold?.read();
  const isOurs =
    saved?.scope.accountId === accountId &&
    saved.scope.contextType === acting.context_type &&
    saved.scope.contextId === acting.context_id;
  return isOurs ? saved : null;
}
