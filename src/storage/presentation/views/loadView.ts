import type { ComponentType } from 'react';
import type { SavedPageProps } from '../presentation.records.ts';

type View = ComponentType<SavedPageProps>;

const hub = () => import('./SavedHub.tsx');
const profile = () => import('./SavedProfile.tsx');
const views: Readonly<Record<string, () => Promise<{ default: View }>>> = {
  home: () => import('./SavedHome.tsx'),
  messages: () => import('./SavedMessages.tsx'),
  work: hub,
  'company-hub': hub,
  'profile-owner': profile,
  'profile-preview-owner': profile,
};

/** Each kind of page is drawn by code of its own: a start needs one of them. */
export async function loadView(domain: string): Promise<View> {
  return (await views[domain]!()).default;
}
