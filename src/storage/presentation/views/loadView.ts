import type { ComponentType } from 'react';
import type { SavedPageProps } from '../presentation.records.ts';
import SavedHome from './SavedHome.tsx';

type View = ComponentType<SavedPageProps>;

const hub = () => import('./SavedHub.tsx');
const profile = () => import('./SavedProfile.tsx');
const views: Readonly<Record<string, () => Promise<{ default: View }>>> = {
  home: async () => ({ default: SavedHome }),
  messages: () => import('./SavedMessages.tsx'),
  work: hub,
  'company-hub': hub,
  'profile-owner': profile,
  'profile-preview-owner': profile,
};

/** Home comes with every start; any other kind of page is drawn by code of its own. */
export async function loadView(domain: string): Promise<View> {
  return (await views[domain]!()).default;
}
