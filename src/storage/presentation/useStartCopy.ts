import { useSyncExternalStore } from 'react';
import type { SavedPage } from './presentation.records.ts';
import { startPage } from './startPage.ts';

const never = () => () => {};
const nothing = () => null;

/** The saved copy with which this page began, as soon as it has been read. */
export function useStartCopy(): SavedPage | null {
  const cold = startPage()?.cold;
  return useSyncExternalStore(cold?.subscribe ?? never, cold?.read ?? nothing);
}
