import type { CachedView, LoadCachedView } from '#storage/presentation/presentation.records.ts';

const hub = () => import('#features/jobs/hub/CachedHubPage.tsx');
const profile = () => import('#features/profile/cached/CachedProfilePage.tsx');

/** The view that renders a saved page, by the domain under which the page is kept. */
const views: Readonly<Record<string, () => Promise<{ default: CachedView }>>> = {
  home: () => import('#features/posts/cached/CachedHomePage.tsx'),
  messages: () => import('#features/chat/inbox/CachedMessagesPage.tsx'),
  work: hub,
  'company-hub': hub,
  'profile-owner': profile,
  'profile-preview-owner': profile,
};

export const loadCachedView: LoadCachedView = async (domain) => (await views[domain]!()).default;
