import { lazy } from 'react';

/** Each screen of the gate comes with its own code: whoever signs in downloads no landing page. */
export const SessionScreen = lazy(async () => ({
  default: (await import('#app/account/SessionScreen.tsx')).SessionScreen,
}));
export const WebAppOnlyNotice = lazy(async () => ({
  default: (await import('#app/account/WebAppOnlyNotice.tsx')).WebAppOnlyNotice,
}));
export const SpotifyReturnPage = lazy(async () => ({
  default: (await import('#app/account/SpotifyReturnPage.tsx')).SpotifyReturnPage,
}));
export const OAuthConsentPage = lazy(async () => ({
  default: (await import('#app/account/OAuthConsentPage.tsx')).OAuthConsentPage,
}));
export const PublicAliasEntryPage = lazy(async () => ({
  default: (await import('#app/links/PublicAliasEntryPage.tsx')).PublicAliasEntryPage,
}));
export const OnboardingEntry = lazy(async () => ({
  default: (await import('./OnboardingEntry.tsx')).OnboardingEntry,
}));
export const ProfileTrouble = lazy(async () => ({
  default: (await import('./ProfileTrouble.tsx')).ProfileTrouble,
}));

export const loadAppShell = async () => ({
  default: (await import('#app/shell/AppShell.tsx')).AppShell,
});
export const AppShell = lazy(loadAppShell);
