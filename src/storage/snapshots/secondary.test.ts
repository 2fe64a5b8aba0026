/*
 * Takes saved pages through the life of a copy: built from an answer, sent through JSON, restored,
 * refused once altered, shown in a panel and kept by a lease over an in-memory store. The `pages`
 * table feeds the tests, which find a row by its records object or, for the lease, by its
 * position. Filters, answers and proof agree on one worker, so a refusal comes from what a test
 * alters.
 */
import { render, screen } from '@testing-library/react';
import { createElement } from 'react';
import { describe, expect, it, vi } from 'vitest';
import type { PlainRecord } from '#core/data/guards.ts';
import type { PresentationEvent } from '#core/identity/screenRuntime.ts';
import { savedAgenda } from '#features/agenda/adapter/savedAgenda.records.ts';
import { savedSkills } from '#features/career/skills/savedSkills.records.ts';
import { savedAgreements } from '#features/jobs/agreements/savedAgreements.records.ts';
import { savedDiscovery } from '#features/jobs/discovery/savedDiscovery.records.ts';
import { savedDirectory } from '#features/network/directory/savedDirectory.records.ts';
import { savedMatches } from '#features/network/matches/savedMatches.records.ts';
import { assertPresentationValue } from '../cache/cache.records.ts';
import { PreviousResultsPanel } from '../presentation/PreviousResultsPanel.tsx';
import type { SavedResults } from './secondary.records.ts';
import { buildSecondarySnapshot, restoreSecondarySnapshot } from './secondary.ts';
import { createSecondaryPresentationLease } from './secondaryLease.ts';
import { mutantsOf, uuidOf, worker } from './snapshots.fixtures.ts';

const proof = { accountId: 'giulia', scope: worker };
const context = { ok: true, context_type: 'worker', context_id: 'g1', has_more: false };
const range = { start: '2026-03-01T00:00:00Z', end: '2026-03-31T00:00:00Z' };
const job = { id: 'j1', title: 'Restauro', opportunity_scope: 'career', contract_type: 'stage' };
/**
 * Taken from the real clock at load: with ends already past, the time to live would be zero or
 * less and the lease would refuse to save.
 */
const soon = new Date(Date.now() + 3_600_000).toISOString();
const later = new Date(Date.now() + 7_200_000).toISOString();
const match = (expires_at: string) => ({
  worker_profile_id: 'g1',
  opportunity_scope: 'career',
  expires_at,
  job,
});
/**
 * Starts before `range` and ends at its very first moment, 1 March at 00:00Z, and is still kept;
 * the refusals further down end it on 28 February instead.
 */
const event = {
  owner_context_type: 'worker',
  owner_context_id: 'g1',
  status: 'active',
  start_date: '2026-02-27T10:00:00Z',
  end_date: range.start,
  all_day: false,
};

/**
 * A row holds a page's records, filters that its rule accepts and an answer that passes. The lease
 * tests take the matches by index 4, so a row put in before them would shift that. The matches
 * list the later end first: an expiry read off the first entry would be an hour too late.
 */
const pages: [SavedResults, PlainRecord, PlainRecord][] = [
  [
    savedAgreements,
    { page: 1 },
    { ...context, items: [{ id: 'a1', title: 'Accordo', note: 'x' }] },
  ],
  [
    savedDirectory,
    {
      query: '',
      category: '',
      industry: '',
      opportunity_scope: 'career',
      tab: 'workers',
      selfKey: '',
    },
    {
      ...context,
      opportunity_scope: 'career',
      workers: [
        {
          id: 'm1',
          context_type: 'worker',
          context_id: 'm1',
          full_name: 'Marco',
          bio: 'Data: sempre',
          opportunity_scope: 'career',
          profile_image_asset_id: uuidOf(1),
        },
      ],
      companies: [{ id: 'e1', context_type: 'company', context_id: 'e1', name: 'Edilnord' }],
      counts: { workers: 1, companies: 1 },
      has_more: { workers: false, companies: true },
    },
  ],
  [
    savedDiscovery,
    {
      opportunity_scope: 'career',
      work_path: 'internship',
      category: 'all',
      search: '',
      location: '',
      career_access: 'all',
      page: 1,
    },
    {
      ...context,
      opportunity_scope: 'career',
      work_path: 'internship',
      jobs: [{ ...job, revision: 1 }],
    },
  ],
  [
    savedAgenda,
    { ...range, timezone: 'Europe/Rome' },
    {
      ...context,
      function_version: 'supabase-agenda-schedule-v1',
      range,
      events: [event],
      summary: { upcoming_events_count: 1 },
    },
  ],
  [
    savedMatches,
    { opportunity_scope: 'all', score_band: 'all', page: 1 },
    { ...context, matches: [match(later), match(soon)] },
  ],
  [
    savedSkills,
    {},
    {
      ok: true,
      context_type: 'worker',
      context_id: 'g1',
      generated_at: range.start,
      skills: [{ name: 'Incastri', level: null }],
      sample: { jobs: 2, analyzed: 1, truncated: false, lists_truncated: false },
      coverage: { total: 1, satisfied: 1, partial: 0, missing: 0 },
      missing: [],
      gaps: [],
      strengths: [{ name: 'Incastri', count: 1 }],
    },
  ],
];

describe.each(pages)('the copy of $page', (page, filters, answer) => {
  const copy = buildSecondarySnapshot(page, { data: answer }, filters, proof);
  const stored = JSON.parse(JSON.stringify(copy)) as PlainRecord;

  it('comes back for the same filters and rights only', () => {
    expect(() => assertPresentationValue(stored)).not.toThrow();
    expect(restoreSecondarySnapshot(stored, page, filters, proof)).toEqual(copy);
    // The type alone changes while id, role and version stay as they were, so the refusal is not
    // down to a malformed proof.
    const company = { ...worker, context_type: 'company' as const };
    const other = { ...proof, scope: company };
    expect(restoreSecondarySnapshot(stored, page, filters, other)).toBeNull();
    // One filter too many fails the page's rule; the build catches that error and gives null.
    expect(buildSecondarySnapshot(page, answer, { ...filters, more: 1 }, proof)).toBeNull();
  });

  it('is refused when it was changed', () => {
    for (const mutant of mutantsOf(stored)) {
      const restored = restoreSecondarySnapshot(mutant, page, filters, proof);
      // Some changes carry no meaning, such as members in another order, which `toEqual` ignores.
      // A mutant may therefore give null or the original copy, but no third thing.
      expect([null, copy]).toContainEqual(restored);
    }
  });
});

// The agenda event starts at 10:00Z, which is 11:00 in Europe/Rome in February. Label and date
// touch because text content joins neighbouring elements without a space.
it.each<[SavedResults, string]>([
  [savedAgreements, 'Accordo'],
  [savedDirectory, 'Marco'],
  [savedDiscovery, 'Restauro'],
  [savedMatches, 'Restauro'],
  [savedAgenda, 'Occupato27 feb 2026, 11:00'],
])('the earlier results of $page say what was found', (results, said) => {
  const [, filters, answer] = pages.find(([one]) => one === results)!;
  const value = buildSecondarySnapshot(results, answer, filters, proof);
  render(createElement(PreviousResultsPanel, { value }));
  // `getByRole` throws unless exactly one item matches, so the two matches of job j1 must have
  // become one line, and the directory's company must stay out of the workers tab. `hidden` also
  // admits items outside the accessibility tree.
  expect(screen.getByRole('listitem', { hidden: true })).toHaveTextContent(said);
});

it.each<[string, SavedResults, (answer: PlainRecord) => PlainRecord]>([
  [
    'counts that do not fit',
    savedDirectory,
    (a) => ({ ...a, counts: { workers: 2, companies: 1 } }),
  ],
  [
    'a job that is closed',
    savedDiscovery,
    (a) => ({ ...a, jobs: [{ ...job, status: 'completata' }] }),
  ],
  ['a job without a revision', savedDiscovery, (a) => ({ ...a, jobs: [job] })],
  [
    'an event outside the range',
    savedAgenda,
    (a) => ({ ...a, events: [{ ...event, end_date: '2026-02-28T00:00:00Z' }] }),
  ],
  ['another context', savedAgreements, (a) => ({ ...a, context_id: 'm1' })],
])('there is no copy of an answer with %s', (_name, page, change) => {
  const [, filters, answer] = pages.find(([name]) => name === page)!;
  // Shows that the row passes unchanged, so that the null below is owed to the change.
  expect(buildSecondarySnapshot(page, answer, filters, proof)).not.toBeNull();
  expect(buildSecondarySnapshot(page, change(answer), filters, proof)).toBeNull();
});

describe('the lease of a copy', () => {
  async function open(scope = worker) {
    const stored = new Map<string, { value: unknown; storedAt: number; expiresAt: number }>();
    // Does nothing until the lease subscribes and puts its own listener here.
    let tell: (event: PresentationEvent) => void = () => {};
    const lease = {
      read: vi.fn(async ({ key }: { key: string }) => {
        const found = stored.get(key);
        return found ? { ...found, presentationOnly: true as const } : null;
      }),
      write: async (entry: { key: string; value: unknown; ttlMs?: number }) => {
        const storedAt = Date.now();
        // This clock is read after the one in `save`, so the stored end may fall some milliseconds
        // later than the entry's own.
        stored.set(entry.key, { value: entry.value, storedAt, expiresAt: storedAt + entry.ttlMs! });
        return true;
      },
      remove: async ({ key }: { key: string }) => stored.delete(key),
      subscribe(listener: typeof tell) {
        tell = listener;
        return () => {};
      },
    };
    // `scope` is copied because a test changes its version; on the shared `worker` that change
    // would reach the other tests.
    const proof = { accountId: 'giulia', scope: { ...scope } };
    const [results, filters] = pages[4]!;
    const copy = await createSecondaryPresentationLease({
      lease,
      results,
      proof,
      filters,
      isCurrent: () => true,
      validateCanonical(answer) {
        if (!answer) throw new Error('INVALID');
        return answer;
      },
    });
    const ended = vi.fn();
    copy.subscribe(ended);
    return { copy, proof, stored, ended, tell: (event: PresentationEvent) => tell(event) };
  }
  const answer = pages[4]![2];

  it('gives the last answer back until its first entry ends', async () => {
    const { copy } = await open();
    expect(await copy.save(answer)).toBe(true);
    const saved = await copy.read();
    expect(saved?.value.items).toMatchObject([{ id: 'j1', expires_at: soon }]);
    // Exact even when the stored end lies slightly later, because `read` takes the lesser of that
    // and the entry's own end.
    expect(saved?.expiresAt).toBe(Date.parse(soon));
  });

  it('ends with the rights it was opened under', async () => {
    const { copy, proof, ended } = await open();
    await copy.save(answer);
    // Still 64 hex digits: the rights are well formed, but no longer those the lease was opened
    // with.
    proof.scope.authority_version = 'b'.repeat(64);
    expect(await copy.read()).toBeNull();
    expect(ended).toHaveBeenCalledExactlyOnceWith({ type: 'retired', reason: 'authority_changed' });
    const other = await open({ ...worker, authority_version: 'b'.repeat(64) });
    // The version is part of the digest, so copies made under other rights lie under other keys.
    expect(other.copy.request.key).not.toBe(copy.request.key);
    await expect(open({ ...worker, authority_version: 'b' })).rejects.toThrow('SECONDARY');
  });

  it('leaves nothing of a page whose answer no longer passes', async () => {
    const { copy, stored, ended } = await open();
    await copy.save(answer);
    expect(await copy.save(null)).toBe(false);
    expect(stored.size).toBe(0);
    expect(ended).toHaveBeenCalledWith({ type: 'retired', reason: 'invalid_source' });
  });

  it('goes with what the store withdraws', async () => {
    const { copy, ended, tell } = await open();
    tell({ type: 'removed', domain: 'home', key: 'community' });
    expect(ended).not.toHaveBeenCalled();
    // A purge ends the lease whatever its domain and key are, and the save after it stops before
    // it writes.
    tell({ type: 'purged', domain: null, key: null });
    expect(await copy.save(answer)).toBe(false);
  });
});
