import { preloadOtherScreens } from '#app/shell/otherScreens.ts';
import { afterFirstPage } from '#core/page/firstPage.ts';
import { lazyView } from '#ui/lazyView.tsx';

/** Each screen of the gate comes with its own code: whoever signs in downloads no landing page. */
export const SessionScreen = lazyView(async () => ({
  default: (await import('#app/account/SessionScreen.tsx')).SessionScreen,
}));
// Whoever signs out without a network is told there that it is not confirmed yet.
void afterFirstPage.then(SessionScreen.preload);
export const WebAppOnlyNotice = lazyView(async () => ({
  default: (await import('#app/account/WebAppOnlyNotice.tsx')).WebAppOnlyNotice,
}));
export const SpotifyReturnPage = lazyView(async () => ({
  default: (await import('#app/account/SpotifyReturnPage.tsx')).SpotifyReturnPage,
}));
export const OAuthConsentPage = lazyView(async () => ({
  default: (await import('#app/account/OAuthConsentPage.tsx')).OAuthConsentPage,
}));
export const PublicAliasEntryPage = lazyView(async () => ({
  default: (await import('#app/links/PublicAliasEntryPage.tsx')).PublicAliasEntryPage,
}));
export const WithoutProfile = lazyView(async () => ({
  default: (await import('./WithoutProfile.tsx')).WithoutProfile,
}));

export const AppShell = lazyView(async () => {
  const [{ AppShell }] = await Promise.all([
    import('#app/shell/AppShell.tsx'),
    preloadOtherScreens(),
  ]);
  return { default: AppShell };
});
