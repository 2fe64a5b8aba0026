import { isLocalBackendAddress } from '#core/routing/address.ts';
import { codeError } from '#core/data/errors.ts';

const longestAddress = 4096;
const longestCode = 2048;
const callbackParameters = new Set([
  'code',
  'sb_flow_id',
  'error',
  'error_code',
  'error_description',
]);

export const isFlowId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{8,64}$/.test(value);

/** The address as a URL when it leads to the callback address, whatever its query says. */
export function matchCallback(address: string, callbackUrl: string): URL | null {
  const url = URL.parse(address);
  const expected = URL.parse(callbackUrl);
  if (!url || !expected || address.length > longestAddress) return null;
  const same =
    url.protocol === expected.protocol &&
    url.host === expected.host &&
    url.pathname === expected.pathname;
  return same && !(url.username || url.password || url.hash) ? url : null;
}

/** The backend repeats a refusal in the fragment of the address to which it sends somebody back. */
export const matchReturn = (address: string, callbackUrl: string): URL | null =>
  matchCallback(address.replace(/#.*/s, ''), callbackUrl);

/** What a return from the provider says; anything that we did not ask for refuses it. */
export function readCallback(address: string, callbackUrl: string) {
  const query = matchReturn(address, callbackUrl)?.searchParams;
  if (!query || [...query.keys()].some((name) => !callbackParameters.has(name))) {
    throw codeError('SUPABASE_AUTH_CALLBACK_INVALID');
  }
  const flowId = single(query, 'sb_flow_id');
  const refused = query.has('error');
  const code = single(query, 'code');
  if (!isFlowId(flowId) || (!refused && (code === null || code.length > longestCode))) {
    throw codeError('SUPABASE_AUTH_CODE_MISSING');
  }
  return { flowId, code: refused ? null : code };
}

/**
 * Proves that the page we are about to open is our own backend's, for this provider and attempt,
 * with a hashed proof of who began it, and that it will come back here.
 */
export function assertAuthorizationAddress(
  address: string,
  attempt: { projectOrigin: string; provider: string; flowId: string; callbackUrl: string },
): void {
  const url = URL.parse(address);
  if (!url) throw codeError('SUPABASE_AUTH_START_FAILED');
  const ours =
    (url.protocol === 'https:' || isLocalBackendAddress(url)) &&
    url.origin === attempt.projectOrigin &&
    url.pathname === '/auth/v1/authorize' &&
    !(url.username || url.password || url.hash);
  const redirect = single(url.searchParams, 'redirect_to');
  if (!ours || redirect === null) throw codeError('SUPABASE_AUTHORIZATION_URL_REJECTED');
  const back = matchCallback(redirect, attempt.callbackUrl);
  if (!back) throw codeError('SUPABASE_AUTH_CALLBACK_INVALID');
  const proven =
    single(back.searchParams, 'sb_flow_id') === attempt.flowId &&
    single(url.searchParams, 'provider') === attempt.provider &&
    single(url.searchParams, 'code_challenge_method') === 's256' &&
    /^[A-Za-z0-9_-]{43}$/.test(single(url.searchParams, 'code_challenge') ?? '');
  if (!proven) throw codeError('SUPABASE_AUTHORIZATION_URL_REJECTED');
}

/** The value of a parameter that occurs exactly once. */
function single(query: URLSearchParams, name: string): string | null {
  const values = query.getAll(name);
  return values.length === 1 ? values[0]! : null;
}
