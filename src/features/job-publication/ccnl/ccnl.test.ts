/*
 * Tests that reading the catalogue's pages comes to an end, and that a job is bound only to a
 * catalogue state which is fresh, chosen and linked. readPages feeds the real reader with pages
 * made from the number of the call. The revisions helper starts from a state that passes and takes
 * one change, so a refusal in the table is due to that change.
 */
import { expect, it } from 'vitest';
import type { CcnlAgreementRow, CcnlLevelRow } from '#features/jobs/announcement/ccnl.records.ts';
import { readCatalogPages } from './catalogPages.controller.ts';
import { type CcnlCatalogState, ccnlSnapshotRevisions } from './catalogState.records.ts';

const link = {
  company_id: 'c1',
  collective_agreement_id: 'a1',
  status: 'declared',
  record_version: 4,
};
/**
 * The record versions 2, 3 and 4 all differ, so that two of them swapped in the result would fail
 * the test.
 */
const agreement: CcnlAgreementRow = {
  id: 'a1',
  name: 'Legno',
  status: 'official',
  is_primary_selectable: true,
  record_version: 2,
  company_link: link,
};
const level: CcnlLevelRow = {
  id: 'l1',
  collective_agreement_id: 'a1',
  level_code: 'C',
  level_name: 'Operaio',
  verified_economic_data: true,
  effective_on_requested_date: true,
  record_version: 3,
};

/**
 * A next of null marks the last page. The last argument of the reader says that the request is
 * still current throughout.
 */
function readPages(pageAt: (at: number) => [id: string, next: unknown]) {
  let at = 0;
  async function catalog() {
    const [id, next] = pageAt(at++);
    return {
      ok: true as const,
      agreements: [{ ...agreement, id }],
      has_more: next !== null,
      next_cursor: next,
    };
  }
  return readCatalogPages({ catalog }, {}, () => true);
}

it('gathers the pages of the catalogue, and stops where they never end', async () => {
  // Calls 0 and 1 hand on a cursor and call 2 gives null, hence three pages.
  const { agreements } = await readPages((at) => [`a${at}`, at < 2 ? { at } : null]);
  expect(agreements.map(({ id }) => id)).toEqual(['a0', 'a1', 'a2']);
  // The cursor moves on here, but the same agreement comes back.
  await expect(readPages((at) => ['same', { at }])).rejects.toThrow('INVALID_CATALOG_PAGE');
  // The ids are new here, but the second page hands on the cursor of the first, in a new object
  // with the same content.
  await expect(readPages((at) => [`a${at}`, { at: 1 }])).rejects.toThrow('INVALID_CATALOG_CURSOR');
  // Ids and cursors are new each time, so only a limit on the amount can end this one.
  await expect(readPages((at) => [`a${at}`, { at }])).rejects.toThrow('troppe voci');
});

/**
 * The start date passed below lies in the past, so the state must carry the day of today to be
 * accepted.
 */
const revisions = (change: Partial<CcnlCatalogState>) =>
  ccnlSnapshotRevisions(
    {
      employment_regime: 'subordinate',
      collective_agreement_id: 'a1',
      collective_agreement_level_id: 'l1',
    },
    { context_type: 'company', context_id: 'c1' },
    {
      date: new Date().toISOString().slice(0, 10),
      refreshVersion: 1,
      ready: true,
      agreement,
      level,
      ...change,
    },
    '2020-01-01',
    1,
  );

it('binds a job that began in the past to the catalogue of today', () => {
  expect(revisions({})).toEqual({
    expected_agreement_revision: 2,
    expected_level_revision: 3,
    expected_company_link_revision: 4,
  });
});

// The row for another day uses the job's own start date: it is refused because a past start is
// judged by today.
it.each<[string, Partial<CcnlCatalogState>]>([
  ['still being read', { ready: false }],
  ['from before a refresh', { refreshVersion: 0 }],
  ['of another day', { date: '2020-01-01' }],
  ['with another level', { level: { ...level, id: 'l2' } }],
  [
    'changed since it was linked',
    { agreement: { ...agreement, company_link: { ...link, catalog_changed: true } } },
  ],
  [
    'linked by another company',
    { agreement: { ...agreement, company_link: { ...link, company_id: 'c2' } } },
  ],
])('publishes nothing with a catalogue %s', (_name, change) => {
  expect(() => revisions(change)).toThrow('Verifica il CCNL');
});
