/*
 * Checks what the company profile accepts from the backend: whole pages, reality cards and pages
 * of content, with euro amounts at the end. Each table starts from a valid fixture and spreads a
 * small change over it, so a row's expected result can be traced to that change. Validators that
 * throw go through verdict, which turns the outcome into a short word to compare.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { version } from '#backend/operation.fixtures.ts';
import { errorCode } from '#core/data/errors.ts';
import { formatEuroAmount } from './agreements/agreement.records.ts';
import { agreement, bareProjection, projection, realityCard } from './company.fixtures.ts';
import {
  type ContentRequest,
  contentVersion,
  validateCompanyPublicContent,
} from './content/content.records.ts';
import { validateCompanyPublicProjection } from './page/projection.records.ts';
import { isValidRealityCard } from './reality/realityCard.records.ts';

// The void matters: Vitest runs a function returned from beforeEach as cleanup, and a spy is
// itself a function.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

/**
 * Gives "fits" when nothing is thrown, else the error code without its prefix:
 * INVALID_COMPANY_CONTENT_ROW becomes COMPANY_CONTENT_ROW. An error without a code gives undefined
 * and so matches no row.
 */
function verdict(check: () => unknown) {
  try {
    check();
    return 'fits';
  } catch (error) {
    return errorCode(error)?.replace('INVALID_', '');
  }
}

const paused = { ...bareProjection.company, lifecycle_state: 'paused' };
// The page is asked for as c1, so data of c2 is refused both as the company and inside a list. A
// paused company passes only in its bare form: a logo is already too much. The evidence row fails
// because neither receipt shape has such a member.
it.each([
  [projection, 'fits'],
  [{ ...projection, publicPreview: true }, 'COMPANY_PREVIEW_PROJECTION'],
  [{ ...projection, company: { id: 'c2' } }, 'COMPANY_PUBLIC_PROJECTION'],
  [
    { ...projection, publicData: { projects: [], needs: [{ id: 'n', company_id: 'c2' }] } },
    'COMPANY_PUBLIC_PROJECTION',
  ],
  [{ ...bareProjection, company: paused }, 'fits'],
  [{ ...bareProjection, company: { ...paused, logo_url: 'x' } }, 'COMPANY_LIFECYCLE_PROJECTION'],
  [
    { ...bareProjection, company: { ...paused, lifecycle_state: 'archived' } },
    'COMPANY_LIFECYCLE_PROJECTION',
  ],
  [{ ...projection, sectionAccess: {} }, 'COMPANY_PUBLIC_CCNL'],
  [{ ...projection, collective_agreements: [] }, 'COMPANY_PUBLIC_CCNL'],
  [
    { ...projection, collective_agreements: [{ ...agreement, company_link: null }] },
    'COMPANY_PUBLIC_CCNL',
  ],
  [
    { ...projection, capabilities: { profile: true, reality: true }, sectionAccess: {} },
    'PUBLIC_COMPANY_REALITY',
  ],
  [{ ...projection, reality: { ...projection.reality, evidence: {} } }, 'PUBLIC_COMPANY_REALITY'],
  [{ ...projection, reality: { available: false, status: 'not_migrated', card: null } }, 'fits'],
])('page %#', (reply, expected) => {
  expect(verdict(() => validateCompanyPublicProjection(reply, 'c1'))).toBe(expected);
});

// The first expected value is the company's own check, the second the visitors'. The first row
// sits exactly on the limits, with 20 benefits of 140 characters, and the second goes one entry
// over. The last two rows show members that only one side may carry.
it.each([
  [{ benefits: Array(20).fill('x'.repeat(140)), reality_note: '' }, true, true],
  [{ benefits: Array(21).fill('x') }, false, false],
  [{ reality_note: null }, false, false],
  [{ candidate_commitments: { free_lunch: true } }, false, false],
  [{ record_version: 0 }, false, false],
  [{ publication_status: 'draft', record_version: 0, attested_at: null }, true, false],
  [{ visibility: 'private' }, true, false],
  [{ company_id: 'c1' }, true, false],
  [{ updated_at: '' }, false, true],
])('Ririzud Izad %#, for its company and for visitors', (change, ...expected) => {
  const card = { ...realityCard, ...change };
  expect([isValidRealityCard(card), isValidRealityCard(card, true)]).toEqual(expected);
});

const who = {
  context_type: 'company',
  context_id: 'c1',
  viewer_context_type: 'worker',
  viewer_context_id: 'w1',
} as const;
/**
 * Spread into the scope below, and again in one row to build a scope with its members in another
 * order.
 */
const grant = { grant_id: 'g', grant_version: version, selection_version: version };
const job = {
  id: 'j1',
  revision: 1,
  status: 'aperta',
  opportunity_scope: 'career',
  author_context_type: 'company',
  author_context_id: 'c1',
  title: 'Falegname',
  description: '',
  compensation_visible: true,
};
const scope = {
  account_id: 'a1',
  ...who,
  action: 'jobs',
  public_preview: false,
  ...grant,
} as const;
/**
 * Points at j1, the last item of the jobs reply. A row that renames that item to j2 breaks the
 * match and is refused.
 */
const cursor = { scope, id: 'j1', date: '2026-03-05T10:00:00Z' };
/**
 * The summary may count more than this page holds, here 7 against one item, but a count of 0
 * beside an item is refused.
 */
const jobs = {
  ok: true,
  function_version: contentVersion,
  ...who,
  action: 'jobs',
  scope,
  items: [job],
  summary: { count: 7 },
  has_more: true,
  next_cursor: cursor,
};
/**
 * Spread over the jobs reply, so members that are not named here, such as the summary, stay as
 * they are there.
 */
const posts = {
  action: 'posts',
  scope: { ...scope, action: 'posts' },
  items: [
    {
      ...{ id: 'p1', author_context_type: 'company', author_context_id: 'c1', media: [] },
      ...{ status: 'approved', can_edit: false, privacy: 'followers', content: null },
    },
  ],
  has_more: false,
  next_cursor: null,
};
const reviews = { action: 'reviews', scope: { ...scope, action: 'reviews' }, items: [] };
// The first object changes the reply and the second the request. In the second row the cursor's
// scope has equal values in a different order, and that alone makes it fail.
it.each<[object, Partial<ContentRequest>, string]>([
  [{}, { cursor }, 'fits'],
  [
    {},
    { cursor: { ...cursor, scope: Object.assign({ ...grant }, scope) } },
    'COMPANY_CONTENT_RECEIPT',
  ],
  [{}, { expected_account_id: 'a2' }, 'COMPANY_CONTENT_RECEIPT'],
  [{ summary: { count: 0 } }, {}, 'COMPANY_CONTENT_RECEIPT'],
  [{ items: [{}] }, {}, 'COMPANY_CONTENT_ROW'],
  [{ items: [{ ...job, conditions: { private_use: true } }] }, {}, 'COMPANY_PUBLIC_JOB'],
  [{ items: [{ ...job, id: 'j2' }] }, {}, 'COMPANY_CONTENT_CURSOR'],
  [{ has_more: false }, {}, 'COMPANY_CONTENT_CURSOR'],
  [posts, { action: 'posts' }, 'fits'],
  [
    { ...reviews, summary: { count: 0, average: 0 } },
    { action: 'reviews' },
    'COMPANY_REVIEW_SUMMARY',
  ],
])('content %#', (change, part, expected) => {
  const asked = { ...who, action: 'jobs', expected_account_id: 'a1', ...part } as const;
  expect(verdict(() => validateCompanyPublicContent({ ...jobs, ...change }, asked))).toBe(expected);
});

it('writes only amounts as euros', () => {
  // Intl-style output may put a non-breaking space before the sign; it becomes a plain one for the
  // comparison. Zero is an amount, while an empty string, false and a negative number are not.
  const written = ['', false, -5, 0, '21500.75'].map((one) =>
    formatEuroAmount(one)?.replace(/\s/, ' '),
  );
  expect(written).toEqual([undefined, undefined, undefined, '0,00 €', '21.500,75 €']);
});
