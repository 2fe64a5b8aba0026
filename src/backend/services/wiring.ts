import type { SpotifyReturn } from '#features/music/return/return.records.ts';
import type { PrivateVault } from '#storage/drafts/draft.records.ts';
import type { BackendClient, SessionStorage } from '../client.records.ts';
import type { NotificationEvents } from '../hintChannels.records.ts';
import type { CapabilityName, OperationOf } from '../manifest.ts';
import { createCapabilityResolver, type Resolved } from '../plan.ts';

type FeatureSwitch =
  | 'accountErasureEnabled'
  | 'adminAccountResetEnabled'
  | 'adminMonitorEnabled'
  | 'agreementsEnabled'
  | 'cnelEconomicsEnabled'
  | 'companyIntelligenceEnabled'
  | 'companyPublicContentEnabled'
  | 'companyRealityEnabled'
  | 'ephemeralContractAccepted'
  | 'ephemeralEnabled'
  | 'ephemeralErasureCovered'
  | 'googleCalendarEnabled'
  | 'locationSearchEnabled'
  | 'marketIntelligenceEnabled'
  | 'newsEditorialEnabled'
  | 'postActivityEnabled'
  | 'premiumEnabled'
  | 'profileReviewsEnabled'
  | 'reviewModerationEnabled'
  | 'reviewPublicationEnabled'
  | 'spotifyActivityEnabled'
  | 'spotifyOAuthEnabled'
  | 'spotifyServerPlaybackEnabled';

/** What a build offers: switches that are on, and markers of what the backend has deployed. */
export interface FeatureOptions extends Partial<Record<FeatureSwitch, boolean>> {
  chatMessageActionsDeployment?: unknown;
  oauthConsentDeployment?: string | null;
  reelThumbnailReplacementDeployment?: string | null;
  /** How the music service sent the person back to this page, if it did. */
  spotifyReturn?: SpotifyReturn | null;
  spotifyStorage?: Storage;
  /** Takes the place of the one that is loaded when first used. */
  postDraftVault?: PrivateVault;
}

export interface ServiceOptions extends FeatureOptions {
  projectRef: string;
  /** Opens the erasure gateway, which also answers a device that is signed out. */
  erasureGatewayKey: string;
  forgetErasedSession(of: { expectedAccountId: string }): Promise<void>;
  /** Holds the journal of an account's erasure, which must survive a restart. */
  flowStorage: SessionStorage;
}

/** What every feature makes its services from. */
export interface Wiring {
  client: BackendClient;
  options: ServiceOptions;
  /** The one channel of notification hints, which many services hand on. */
  live: NotificationEvents;
}

/** Every adapter has the operations of what it serves: the compiler proves it, row by row. */
type AdapterTable = {
  readonly [C in CapabilityName]?: Readonly<Record<OperationOf<C>, (...args: never[]) => unknown>>;
};

/** Who serves which capability. `gates` names those that start-up may leave closed. */
export function planCapabilities<A extends AdapterTable>(
  adapters: A,
  gates: Partial<Record<keyof A, boolean | undefined>> = {},
) {
  type Planned = keyof A & CapabilityName;
  const isOpen = (name: string) => !(name in gates) || gates[name as Planned] === true;
  const open = Object.keys(adapters).filter(isOpen);
  const resolver = createCapabilityResolver({
    plan: Object.fromEntries(open.map((name) => [name, 'supabase'])),
    adapters: { supabase: adapters },
  });
  const resolve = <C extends Planned>(name: C) => resolver.resolve(name);
  return {
    resolve,
    /** Null where the capability is closed. */
    given: <C extends Planned>(name: C) => (isOpen(name) ? resolve(name) : null),
    when: <C extends Planned, S>(name: C, make: (operations: Resolved<A, C>) => S) =>
      isOpen(name) ? make(resolve(name)) : null,
  };
}

/** How the erasure gateway is reached, for one's own account and for an administrator's reset. */
export const erasureGateway = (options: ServiceOptions) => ({
  projectRef: options.projectRef,
  gatewayAnonKey: options.erasureGatewayKey,
  forgetErasedSession: options.forgetErasedSession,
});
