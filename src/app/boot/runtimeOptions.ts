import type { SpotifyReturn } from '#features/music/return/return.records.ts';
import { migrationContract } from '#core/release/buildEnvironment.ts';
import type { ApplicationRuntimeOptions } from './applicationRuntime.ts';
import type { WebOAuthReturn } from './returnAddresses.ts';

interface Returns {
  webOAuth: WebOAuthReturn | null;
  spotifyReturn: SpotifyReturn | null;
}

/** What this build offers. A feature is on only when its switch is exactly `true`. */
export function runtimeOptions(returns: Returns): ApplicationRuntimeOptions {
  return {
    agreementsEnabled: true,
    newsEditorialEnabled: true,
    premiumEnabled: true,
    companyIntelligenceEnabled: true,
    marketIntelligenceEnabled: true,
    reviewModerationEnabled: true,
    adminAccountResetEnabled: true,
    spotifyOAuthEnabled: true,
    spotifyActivityEnabled: true,
    spotifyServerPlaybackEnabled: true,
    postActivityEnabled: true,
    locationSearchEnabled: true,
    profileReviewsEnabled: true,
    companyRealityEnabled: true,
    companyPublicContentEnabled: true,
    reviewPublicationEnabled: true,
    adminMonitorEnabled: true,
    googleCalendarEnabled: true,
    cnelEconomicsEnabled: true,
    ephemeralEnabled: true,
    ephemeralContractAccepted: true,
    ephemeralErasureCovered: true,
    reelThumbnailReplacementDeployment: 'owner-thumbnail-replacement-reviewed-v1',
    oauthConsentDeployment: null,
    chatMessageActionsDeployment: migrationContract,
    ...returns,
    navigateToLogin: () => location.assign('/dev-access'),
  };
}
