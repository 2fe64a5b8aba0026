import { contextRole, integer, type Rule } from '#core/data/exact.ts';
import { isHex64, type PlainRecord } from '#core/data/guards.ts';
import { isContextType, type ScopeBinding } from '#core/identity/scope.ts';
import { isSnapshotId } from './fields.ts';

export type SecondaryPage =
  'agenda' | 'agreements' | 'directory' | 'discovery' | 'matches' | 'skills';

/** What a page keeps of its last answer. Its feature declares it beside the rule of that answer. */
export interface SavedResults<F extends object = object> {
  page: SecondaryPage;
  /** What the page can be narrowed to; the copy belongs to exactly these filters. */
  filters: Rule<F>;
  /** The page's own members. The answer is known to be for whoever acts; `keepOnly` refuses the rest. */
  keep(answer: PlainRecord, filters: F, proof: ScopeBinding): PlainRecord;
  /** The answer that a copy would have been made of, which proves it. `echo` says whom it is for. */
  answerOf(copy: PlainRecord, echo: PlainRecord): PlainRecord;
}

/** Of a page that is turned. */
export const pageNumber = integer(1, 10_000);

/** The same filters give the same text, whatever order a page wrote them in. */
export function canonicalSecondaryFilters<F extends object>(
  { filters: rule }: SavedResults<F>,
  filters: unknown,
): F {
  if (!rule(filters)) throw invalidSecondary();
  return Object.fromEntries(
    Object.entries(filters)
      .filter(([, value]) => value !== undefined)
      .toSorted(([one], [other]) => (one < other ? -1 : 1)),
  ) as F;
}

/** Whose copy it is, and under which rights it was read. */
interface SecondaryAuthorityProof {
  accountId: string;
  contextType: string;
  contextId: string;
  authority: { role: string; authority_version: string };
}

export function secondaryAuthorityProof({
  accountId,
  scope: { isReady, context_type, context_id, role, authority_version },
}: ScopeBinding): SecondaryAuthorityProof {
  const isSound =
    isReady &&
    isSnapshotId(accountId) &&
    isContextType(context_type) &&
    isSnapshotId(context_id) &&
    contextRole(role) &&
    isHex64(authority_version);
  if (!isSound) throw invalidSecondary();
  return {
    accountId,
    contextType: context_type,
    contextId: context_id,
    authority: { role: role!, authority_version },
  };
}

export const invalidSecondary = () => new Error('SECONDARY_PRESENTATION_INVALID');

/** An answer that breaks the rule leaves no copy at all. */
export function keepOnly<T>(rule: Rule<T>, value: unknown): T {
  if (!rule(value)) throw invalidSecondary();
  return value;
}
