/*
 * Wires account erasure, alias lookups, location search and OAuth consent, with their adapters
 * fetched on demand. planCapabilities takes the adapters by capability name and a second table of
 * switches; a name without a switch, like the alias ones, is open on each page. Closed services
 * are null.
 */
import { createAccountErasureSession } from '../erasure/erasureSession.ts';
import { lazyAdapter as lazy } from '../lazyAdapter.ts';
import { erasureGateway, planCapabilities, type Wiring } from './wiring.ts';

const alias = () => import('../alias.adapter.ts');
const places = () => import('../locationSearch.adapter.ts');
const erasure = () => import('../erasure/erasure.adapter.ts');
const consent = () => import('../oauthConsent.adapter.ts');

/** What the gate and the onboarding need before there is a context. */
export function accountServices({ client, options }: Wiring) {
  // Both alias capabilities share this one lazy adapter, so the module is loaded for them once.
  const aliases = lazy(alias, (m) => m.createAliasAdapter(client));
  const { resolve, given, when } = planCapabilities(
    {
      'alias.owner_checks': aliases,
      'alias.public_resolution': aliases,
      'auth.oauth_consent': lazy(consent, (m) => m.createOAuthConsentAdapter(client)),
      'privacy.account_erasure': lazy(erasure, (m) =>
        m.createAccountErasureAdapter(client, erasureGateway(options)),
      ),
    },
    {
      'auth.oauth_consent': options.oauthConsentDeployment === 'native-auth-oauth-reviewed-v1',
      'privacy.account_erasure': options.accountErasureEnabled,
    },
  );
  // The erasure session keeps its state in flowStorage under a key with the project in it:
  // projectRef `ref` gives `sb-ref-account-erasure`, so two projects on one origin do not mix.
  return {
    accountErasureService: when('privacy.account_erasure', (operations) =>
      createAccountErasureSession(operations, {
        storage: options.flowStorage,
        storageKey: `sb-${options.projectRef}-account-erasure`,
      }),
    ),
    aliasChecksService: resolve('alias.owner_checks'),
    aliasService: resolve('alias.public_resolution'),
    locationSearchService: options.locationSearchEnabled
      ? lazy(places, (m) => m.createLocationSearchFacade(m.createLocationSearchAdapter(client)))
      : null,
    oauthConsentService: given('auth.oauth_consent'),
  };
}
