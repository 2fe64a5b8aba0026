/*
 * Turns the build's settings into a frozen description of one backend, or throws a code that names
 * the first setting found wrong. The checks go from presence to the project ref, then the address,
 * the optional gateway key and the public key; the address and gateway checks compare against the
 * ref, so it has to be valid first.
 */
import { isLocalBackendAddress, parseProjectAddress } from '#core/routing/address.ts';
import { type BuildEnvironment, buildEnvironment } from '#core/release/buildEnvironment.ts';
import { codeError } from '#core/data/errors.ts';
import { tokenClaims } from '#core/identity/tokenClaims.ts';
import { isProjectRef } from './secureStorage.ts';

export interface BackendConfig {
  readonly projectRef: string;
  readonly url: string;
  readonly publishableKey: string;
  readonly erasureGatewayKey?: string;
}

/** The backend that this build talks to; null when the build names none at all. */
export function readBackendConfig(env: BuildEnvironment = buildEnvironment): BackendConfig | null {
  const projectRef = env.SUPABASE_PROJECT_REF?.trim() ?? '';
  const address = env.SUPABASE_URL?.trim() ?? '';
  const publishableKey = env.SUPABASE_PUBLISHABLE_KEY?.trim() ?? '';
  const erasureGatewayKey = env.SUPABASE_ERASURE_GATEWAY_ANON_KEY?.trim() ?? '';
  // Three empty values mean a build without a backend and give null; one or two mean a mistake and
  // throw.
  const required = [projectRef, address, publishableKey];
  if (required.every((value) => !value)) return null;
  if (required.some((value) => !value)) throw codeError('SUPABASE_RUNTIME_CONFIG_INCOMPLETE');
  if (!isProjectRef(projectRef)) throw codeError('SUPABASE_PROJECT_REF_INVALID');

  const url = parseProjectAddress(address);
  // The host includes any port other than the scheme's default, so a ref followed by the right
  // domain and ":444" does not match.
  const hosted = url?.host === `${projectRef}.${env.SUPABASE_PROJECT_DOMAIN?.trim()}`;
  if (!url || !(hosted || isLocalBackendAddress(url))) throw codeError('SUPABASE_URL_INVALID');

  if (erasureGatewayKey) {
    const claims = tokenClaims(erasureGatewayKey);
    if (claims?.role !== 'anon' || claims.ref !== projectRef) {
      throw codeError('SUPABASE_ERASURE_GATEWAY_KEY_INVALID');
    }
  }
  assertPublicKey(publishableKey);
  // The origin leaves out the closing slash. An empty gateway key adds no field at all, which lets
  // callers fall back with "??".
  return Object.freeze({
    projectRef,
    url: url.origin,
    publishableKey,
    ...(erasureGatewayKey && { erasureGatewayKey }),
  });
}

/** In a page it would open every account's data to whoever reads the page. */
export const isSecretKey = (key: string) =>
  key.startsWith('sb_secret_') || tokenClaims(key)?.role === 'service_role';

/**
 * The secret check comes before the role check, so a privileged key gets its own code instead of
 * passing for a merely malformed one.
 */
function assertPublicKey(key: string): void {
  if (/^sb_publishable_[A-Za-z0-9_-]{20,}$/.test(key)) return;
  if (isSecretKey(key)) throw codeError('SUPABASE_PRIVILEGED_KEY_FORBIDDEN');
  if (tokenClaims(key)?.role !== 'anon') throw codeError('SUPABASE_PUBLIC_KEY_INVALID');
}
