import type { ColdPage } from './coldPage.ts';
import type { SavedPage } from './presentation.records.ts';

/** A saved page that is on screen before the application is there. */
export interface EarlyPage {
  accountId: string;
  cold: ColdPage;
  painted: SavedPage;
  /** Takes it off the screen. */
  close(): void;
}

let current: EarlyPage | null = null;

export const currentEarlyPage = () => current;

export function setEarlyPage(page: EarlyPage | null): void {
  current = page;
}
