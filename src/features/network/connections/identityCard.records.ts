import {
  type Checked,
  contextType,
  exact,
  flag,
  ifGiven,
  maybe,
  nullable,
  text,
  uuidString,
} from '#core/data/exact.ts';
import { isContextIdText } from '#core/data/guards.ts';
import { isContextType } from '#core/identity/scope.ts';

const words = maybe(text());
const conceals = ifGiven(nullable(flag));

export const identityCardMembers = {
  context_type: maybe(contextType),
  context_id: words,
  id: words,
  type: words,
  name: words,
  alias: words,
  avatar: words,
  avatar_asset_id: maybe(uuidString),
  avatar_variant: words,
  label: words,
  job_title: words,
  subtitle: words,
  profile_path: words,
  private_label: words,
  identity_mode: words,
  // Left out because it is odd, one of these would show whom it conceals.
  identity_limited: conceals,
  is_private: conceals,
  is_anonymous: conceals,
  is_team_member: maybe(flag),
};

/** The other party, as far as the acting context may know it. */
export const networkIdentityCard = exact(identityCardMembers);
export type NetworkIdentityCard = Checked<typeof networkIdentityCard>;

interface WithOther {
  other_context_type: unknown;
  other_context_id: unknown;
  other: NetworkIdentityCard | null | undefined;
}

const concealingModes = new Set<unknown>(['anonymous', 'private', 'masked', 'hidden']);
const pages = { worker: '/ProfiloLavoratore?workerId=', company: '/ProfiloAzienda?companyId=' };

/** Null where the other party must be neither named nor opened. */
export function connectionProfilePath(row: WithOther): string | null {
  const { other_context_type: type, other_context_id: id, other } = row;
  if (!other?.name || !isContextType(type) || !isContextIdText(id)) return null;
  const isConcealed =
    other.is_private ||
    other.is_anonymous ||
    other.identity_limited ||
    other.private_label ||
    concealingModes.has(other.identity_mode);
  const isSameParty =
    (other.context_type ?? type) === type && (other.context_id ?? other.id) === id;
  return isSameParty && !isConcealed ? pages[type] + encodeURIComponent(id) : null;
}

/** The same for a card that stands alone, as in a public list or on the Radar. */
export const cardProfilePath = (card: NetworkIdentityCard) =>
  connectionProfilePath({
    other_context_type: card.context_type ?? card.type,
    other_context_id: card.context_id ?? card.id,
    other: card,
  });
