/*
 * Cuts a page's answer down to a storable copy, and gives a stored copy back only when it proves
 * itself. Both ways lead through `buildSecondarySnapshot`: a restore has the page recreate an
 * answer from the copy, builds a second copy from that and hands both to `provenBy`. Answers or
 * copies that fail come out as null instead of an error.
 */
import { isRecord, type PlainRecord } from '#core/data/guards.ts';
import type { ScopeBinding } from '#core/identity/scope.ts';
import { dayMs } from '#core/data/time.ts';
import { provenBy } from './fields.ts';
import {
  canonicalSecondaryFilters,
  type SavedResults,
  type SecondaryPage,
  secondaryAuthorityProof,
} from './secondary.records.ts';

/** The last confirmed answer of a page, cut down to what it shows at once. */
export interface SecondarySnapshot extends PlainRecord {
  version: 1;
  kind: 'secondary';
  page: SecondaryPage;
  context_type: string;
  context_id: string;
  filters: PlainRecord;
}

export function buildSecondarySnapshot(
  results: SavedResults,
  answer: unknown,
  filters: unknown,
  proof: ScopeBinding,
): SecondarySnapshot | null {
  const { page } = results;
  try {
    const { contextType: context_type, contextId: context_id } = secondaryAuthorityProof(proof);
    const canonical = canonicalSecondaryFilters(results, filters);
    // Accepts the answer bare or inside `data`; a null `data` falls back to the outer object.
    const data = isRecord(answer) ? (answer.data ?? answer) : answer;
    // A copy is never taken for an answer.
    const isAnswer = isRecord(data) && data.ok === true && data.kind !== 'secondary';
    const isTheirs =
      page === 'directory' ||
      (isAnswer && data.context_type === context_type && data.context_id === context_id);
    if (!isAnswer || !isTheirs) return null;
    return {
      version: 1,
      kind: 'secondary',
      page,
      context_type,
      context_id,
      filters: { ...canonical },
      ...results.keep(data, canonical, proof),
    };
  } catch {
    return null;
  }
}

export function restoreSecondarySnapshot(
  value: unknown,
  results: SavedResults,
  filters: unknown,
  proof: ScopeBinding,
): SecondarySnapshot | null {
  if (!isRecord(value) || value.page !== results.page || !isRecord(value.filters)) return null;
  const { context_type, context_id, has_more } = value;
  // The stored filters come first, so that a filter named like one of the later members cannot
  // replace it.
  const echo = { ...value.filters, ok: true, context_type, context_id, has_more };
  try {
    const answer = results.answerOf(value, echo);
    // Built with the caller's filters, not the stored ones, so a copy made for other filters
    // differs from it.
    return provenBy(value, buildSecondarySnapshot(results, answer, filters, proof));
  } catch {
    return null;
  }
}

/** Until when a copy may be shown: no longer than anything in it holds. */
export function secondaryExpiry({ page, items }: SecondarySnapshot, now = Date.now()): number {
  const ends =
    page === 'matches'
      ? (items as { expires_at: string }[]).map((one) => Date.parse(one.expires_at))
      : [];
  // With entries ending in one and two hours this gives one hour from now; without entries, a full
  // day.
  return Math.min(now + dayMs, ...ends);
}
