/*
 * Checks what goes through an OAuth consent page: the id in the link that opens it, the shapes of
 * the request and of the list of grants, and the address that an answer leads to. The redirectUri
 * that consentRequest lets through is what isConsentCallback later compares that address with.
 */
import { isSecureAddress } from '#core/routing/address.ts';
import {
  also,
  type Checked,
  hash,
  having,
  list,
  maybe,
  oneOf,
  text,
  wholeList,
} from '#core/data/exact.ts';

export const oauthScopeLabels = {
  openid: 'Riconoscere il tuo account',
  email: 'Leggere il tuo indirizzo email',
  profile: 'Leggere il nome del tuo account',
};

/**
 * The order counts: URL.parse gives null for text that is no URL, and url is read only after
 * isSecureAddress accepts the address.
 */
const redirectAddress = also(text(), (address) => {
  const url = URL.parse(address);
  return isSecureAddress(address) && !url!.search && !address.includes('#');
});

export const consentRequest = having({
  authorizationId: text(),
  requestFingerprint: hash,
  client: having({ id: text(1), name: text() }),
  scopes: wholeList(oneOf('openid', 'email', 'profile')),
  redirectUri: redirectAddress,
});
export type OAuthConsentRequest = Checked<typeof consentRequest>;

export const consentGrants = list(having({ client: having({ id: text(1), name: maybe(text()) }) }));
export type OAuthGrant = Checked<typeof consentGrants>[number];

/** The id that another application sent the person with; any other query is no link of ours. */
export function parseAuthorizationId(search: string): string | null {
  // An empty query falls back to the empty pair, so name is undefined and the answer is null.
  const [[name, id] = [], ...others] = new URLSearchParams(search);
  const isWhole = others.length === 0 && name === 'authorization_id';
  return isWhole && id && /^[\w-]{20,160}$/.test(id) ? id : null;
}

const callbackFields = {
  approve: ['code', 'state', 'iss'],
  deny: ['error', 'error_description', 'state', 'iss'],
};

/** Whether the address is the one that the application registered, with an answer and nothing else. */
export function isConsentCallback(
  address: string,
  { redirectUri }: OAuthConsentRequest,
  decision: 'approve' | 'deny',
): boolean {
  if (!isSecureAddress(address) || address.includes('#')) return false;
  const { origin, pathname, searchParams } = new URL(address);
  const registered = new URL(redirectUri);
  // A repeated name is listed once per occurrence: "code=a&code=b" gives two fields but a set of
  // one, and is refused.
  const fields = [...searchParams.keys()];
  return (
    origin === registered.origin &&
    pathname === registered.pathname &&
    new Set(fields).size === fields.length &&
    fields.every((field) => callbackFields[decision].includes(field)) &&
    (decision === 'approve'
      ? Boolean(searchParams.get('code'))
      : searchParams.get('error') === 'access_denied')
  );
}
