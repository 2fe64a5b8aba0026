import type { ColdPage } from './coldPage.ts';
import type { SavedPage } from './presentation.records.ts';

/** A saved page that was painted before the application was there. */
export interface EarlyPage {
  accountId: string;
  cold: ColdPage;
  /** What is on screen; null while it is still being read. */
  painted(): SavedPage | null;
  close(): void;
}

let current: EarlyPage | null = null;

export const currentEarlyPage = () => current;

export function setEarlyPage(page: EarlyPage | null): void {
  current = page;
}
