/*
 * Turns worker and company records into the active context, and a context or similar record into
 * the identity that signs actions. Both context builders start from `emptyActiveContext`, so the
 * fields of the other kind stay null, and they write one id under several names.
 * `toActiveIdentity` reads whichever of those names is filled. The remaining helpers pick a logo,
 * merge lists by id and unwrap replies; nothing here keeps state.
 */
import { isRecord } from '#core/data/guards.ts';
import {
  type ActiveContext,
  type ActiveIdentity,
  type ContextRole,
  type ContextType,
  emptyActiveContext,
  isContextType,
} from './scope.ts';
import type { CompanyRecord, WorkerProfileRecord } from './userContext.ts';

/** An `ActiveContext`, or a record of another source with the same names. */
interface IdentitySource {
  type?: ContextType | null;
  context_type?: ContextType | null;
  context_id?: string | null;
  workerProfileId?: string | null;
  worker_profile_id?: string | null;
  profileId?: string | null;
  profile_id?: string | null;
  companyId?: string | null;
  company_id?: string | null;
  userId?: string | null;
  user_id?: string | null;
  displayName?: string | null;
  companyName?: string | null;
  imageUrl?: string | null;
  companyLogo?: string | null;
  avatar_asset_id?: string | null;
}

/**
 * `||` lets an empty string fall through to the next source, which `??` would not. The asset id is
 * left out when empty, because `ActiveIdentity` allows it to be absent but not null.
 */
function identityNameFields(source: IdentitySource, fallback: string) {
  const name = source.displayName || source.companyName || fallback;
  const image = source.imageUrl || source.companyLogo || null;
  return {
    name,
    display_name: name,
    photo: image,
    avatar: image,
    image_url: image,
    ...(source.avatar_asset_id ? { avatar_asset_id: source.avatar_asset_id } : {}),
  };
}

/** Who signs posts, comments and likes; null while no worker or company is named. */
export function toActiveIdentity(source: IdentitySource | null | undefined): ActiveIdentity | null {
  const type = source?.type || source?.context_type;
  if (!source || !isContextType(type)) return null;
  // Only ids of the source's own type count: a company source that carries just a
  // `workerProfileId` falls through to `context_id`, and without that gives null.
  const ownId =
    type === 'company'
      ? source.companyId || source.company_id
      : source.workerProfileId || source.worker_profile_id || source.profileId || source.profile_id;
  const id = ownId || source.context_id;
  if (!id) return null;
  return {
    type,
    id,
    context_type: type,
    context_id: id,
    user_id: source.userId || source.user_id || null,
    ...identityNameFields(source, type === 'company' ? 'Azienda' : 'Profilo'),
  };
}

export function workerActiveContext(
  userId: string | null,
  profile: WorkerProfileRecord,
  role: ContextRole | null = null,
): ActiveContext {
  // An empty id becomes null and leaves `isReady` false, and `contextScopeKey` makes no key of
  // such a context.
  const id = profile.id || null;
  return {
    ...emptyActiveContext(userId),
    type: 'worker',
    context_type: 'worker',
    context_id: id,
    id,
    role,
    workerProfileId: id,
    worker_profile_id: id,
    profileId: id,
    profile_id: id,
    displayName: profile.full_name || profile.name || profile.alias || 'Profilo',
    avatar_asset_id: profile.profile_image_asset_id || null,
    imageUrl: profile.profile_image_url || profile.profile_image || profile.avatar_url || null,
    isReady: Boolean(id),
  };
}

export function companyActiveContext(
  userId: string | null,
  company: Partial<CompanyRecord>,
  fallbackId: string | null = null,
  role: ContextRole | null = null,
): ActiveContext {
  // The fallback serves a record that came without its id: `{ name: 'Alfa' }` with fallback `c1`
  // gives a ready context for `c1`.
  const id = company.id || fallbackId;
  const name = company.name || company.alias || 'Azienda';
  const logo = pickCompanyLogoUrl(company);
  return {
    ...emptyActiveContext(userId),
    type: 'company',
    context_type: 'company',
    context_id: id,
    id,
    role,
    companyId: id,
    company_id: id,
    companyName: name,
    companyLogo: logo,
    displayName: name,
    avatar_asset_id: company.logo_asset_id || null,
    imageUrl: logo,
    isReady: Boolean(id),
  };
}

/**
 * The order is the priority: the first field with a usable address wins.
 */
const logoFields = [
  'logo_url',
  'logo',
  'company_logo',
  'image_url',
  'profile_image_url',
  'profile_image',
  'avatar_url',
] as const;

export function pickCompanyLogoUrl(company: Partial<CompanyRecord> | null | undefined) {
  for (const field of logoFields) {
    const address = company?.[field];
    // These fields are typed `unknown`, so other types and empty strings are passed over: `{
    // logo_url: '', logo: 'a.png' }` gives `a.png`.
    if (typeof address === 'string' && address) return address;
  }
  return null;
}

/** One record per id: the last one seen, where the id was first seen. */
export function dedupeById<T extends { id?: string | null }>(
  records: readonly (T | null | undefined)[] | null | undefined,
): T[] {
  const byId = new Map<string, T>();
  // Setting a key that a `Map` already has replaces the value but keeps its place: a1, b, a2 with
  // ids a, b, a come out as a2, b. Records without an id are dropped.
  for (const record of records ?? []) if (record?.id) byId.set(record.id, record);
  return [...byId.values()];
}

/** Some answers come wrapped in a `data` member, some bare. */
export function unwrapDataOrEmpty(reply: unknown): Record<string, unknown> {
  // A null or missing `data` falls back to the reply itself, while `{ data: 'x' }` gives an empty
  // record.
  const inner = isRecord(reply) ? (reply.data ?? reply) : null;
  return isRecord(inner) ? inner : {};
}
