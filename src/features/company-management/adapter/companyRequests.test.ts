/*
 * Runs the company request builders over a table of commands, without a backend. Each row pairs a
 * command with the body it must produce or the code that must refuse it, and the loops after the
 * table make one test of each row. The last test drives the media adapter over a fake client to
 * see how a refused delete ends.
 */
import { describe, expect, it } from 'vitest';
import { fakeClient } from '#backend/caller.fixtures.ts';
import { asCompany, outcomeOf, version } from '#backend/operation.fixtures.ts';
import { createBrandMediaAdapter } from './brandMedia.adapter.ts';
import { collectionRequests } from './collectionRequests.records.ts';
import { inboundRequests } from './inboundRequests.records.ts';
import { managementRequests } from './managementRequests.records.ts';
import { profileRequests } from './profileRequests.records.ts';

/**
 * One table, so that the name of a case is enough to find its request.
 */
const requests = {
  ...profileRequests,
  ...collectionRequests,
  ...inboundRequests,
  ...managementRequests,
};
/**
 * An answer with status 409, given both on the error's context and beside it.
 */
const conflict = { error: { context: { status: 409 } }, status: 409 };
const c1 = { companyId: 'c1' };
/**
 * The form in which several requests send the company, whichever spelling the command used.
 */
const named = { context_type: 'company', context_id: 'c1' };
/**
 * Written in capitals, and expected in the inbound body exactly so: the id is not put in lower
 * case.
 */
const uuid = 'AAAAAAAA-AAAA-4AAA-8AAA-AAAAAAAAAAAA';
/**
 * A full content command that the rows spoil one member at a time: a limit of 21, an array as
 * cursor, a job id together with a cursor, or a space after the company id, which is refused here
 * and not trimmed. The anonymous profile gets it too, to show that viewer, action and preview are
 * dropped from its body.
 */
const content = {
  ...asCompany,
  viewer_context_type: 'worker',
  viewer_context_id: 'w1',
  action: 'jobs',
};
/**
 * It has no action: `publication_selected: false` must turn into 'retract'. The rows also show
 * that a revision in capitals is refused, and that an unknown member such as `limit` is not
 * ignored.
 */
const review = {
  ...asCompany,
  review_id: 'r1',
  expected_revision: version,
  publication_selected: false,
};
/**
 * Zero is a real revision, so a check that took it for a missing one would fail the 'pause' row.
 * With a card added, the same pause must be refused.
 */
const atZero = { ...asCompany, expected_revision: 0 };
/**
 * The first row traces three rules at once: an empty `targetId` is left out, the missing target
 * type becomes 'company', and the names ' a' and 'a' fall together after trimming, where the later
 * value 2 stays.
 */
const visit = {
  ...c1,
  eventType: 'profile_view',
  actorContextType: 'worker',
  actorContextId: 'w1',
};

/** A command with the body that is sent of it, or the code that refuses it. */
const cases: Partial<Record<keyof typeof requests, [object, object | string][]>> = {
  getPublicProfile: [
    [
      { alias: '@Legno ', public_preview: false, viewer_context_type: 'admin' },
      { context_type: 'company', alias: 'legno' },
    ],
    [{ context_id: ' ', alias: 'legno' }, 'INVALID_COMPANY_CONTEXT'],
    [{ ...c1, public_preview: 'yes' }, 'INVALID_COMPANY_PUBLIC_PREVIEW'],
  ],
  getAnonymousProfile: [[{ ...content, public_preview: true }, named]],
  updateProfile: [
    [
      {
        ...c1,
        patch: { is_verified: true, website: ' https://LEGNO.it ', social_links: { x: ' no ' } },
      },
      { ...c1, patch: { website: 'https://legno.it/', social_links: { x: ' no ' } } },
    ],
    [
      { ...c1, patch: null, phone: '011' },
      { ...c1, patch: { phone: '011' } },
    ],
    [{ ...c1, patch: [] }, 'INVALID_COMPANY_PATCH'],
  ],
  getPublicContent: [
    [{ ...content, limit: 21 }, 'INVALID_COMPANY_CONTENT_LIMIT'],
    [{ ...content, cursor: [] }, 'INVALID_COMPANY_CONTENT_CURSOR'],
    [{ ...content, job_id: 'j1', cursor: {} }, 'INVALID_COMPANY_JOB_DETAIL'],
    [{ ...content, context_id: 'c1 ' }, 'INVALID_COMPANY_PUBLIC_CONTENT'],
  ],
  setReviewPublication: [
    [review, { ...named, action: 'retract', review_id: 'r1', expected_revision: version }],
    [{ ...review, expected_revision: version.toUpperCase() }, 'REVIEW_REVISION_REQUIRED'],
    [{ ...review, limit: 5 }, 'INVALID_REVIEW_PUBLICATION'],
  ],
  manageReality: [
    [asCompany, { ...named, action: 'get' }],
    [{ ...asCompany, card: undefined }, 'INVALID_REALITY_READ'],
    [
      { ...atZero, action: 'pause' },
      { ...named, action: 'pause', expected_revision: 0 },
    ],
    [{ ...atZero, action: 'pause', card: {} }, 'INVALID_REALITY_TRANSITION'],
    [{ ...atZero, action: 'publish', card: {} }, 'REALITY_ATTESTATION_REQUIRED'],
    [{ ...atZero, action: 'update', card: { record_version: 2 } }, 'INVALID_REALITY_CARD'],
  ],
  manageCollectiveAgreements: [
    [
      { ...c1, company_collective_agreement_id: 'l1' },
      { ...named, action: 'list', link_id: 'l1' },
    ],
    [{ companyId: ' c1' }, 'CONFLICTING_COMPANY_CONTEXT'],
    [{ ...c1, company_collective_agreement_id: 'l1', link_id: 'l2' }, 'CONFLICTING_CCNL_LINK'],
    [{ ...c1, action: 'remove' }, 'COMPANY_CCNL_REVISION_REQUIRED'],
    [{ ...c1, name: 'x' }, 'INVALID_COMPANY_CCNL_PAYLOAD'],
  ],
  manageProjects: [
    [
      {
        ...c1,
        action: 'update',
        id: ' p1 ',
        project: { budgetMin: null, capabilities: 'a, ,b', other: 1 },
      },
      {
        ...c1,
        action: 'update',
        projectId: 'p1',
        project: { capabilities_needed: ['a', 'b'], budget_min: null },
      },
    ],
    [{ ...c1, action: 'close', id: 'p1' }, 'INVALID_PROJECT_ACTION'],
  ],
  manageNeeds: [
    [
      {
        ...c1,
        action: 'create',
        need: {
          capabilityRequirements: [
            { label: 'a', level: 2, is_mandatory: false },
            { name: 'b', skill_name: 'c' },
          ],
        },
      },
      {
        ...c1,
        action: 'create',
        need: {
          capability_requirements: [
            { name: 'a', required_level: 2, mandatory: false },
            { name: 'b' },
          ],
        },
      },
    ],
    [{ ...c1, action: 'close' }, 'INVALID_NEED_ID'],
  ],
  manageMembers: [
    [
      { ...c1, action: 'search_users', query: 'sa', x: 1 },
      { ...c1, action: 'search_users', query: 'sa' },
    ],
  ],
  manageInboundRequests: [
    [
      { ...c1, action: 'create', client_request_id: uuid, actorContextId: 'w1', companyNeedId: '' },
      {
        ...c1,
        action: 'create',
        client_request_id: uuid,
        workerProfileId: 'w1',
        type: 'general',
        source: 'company_profile',
      },
    ],
    [
      { ...c1, before: null },
      { ...c1, action: 'list', before: null },
    ],
    [{ ...c1, limit: 101 }, 'INVALID_INBOUND_LIMIT'],
    [
      { ...c1, action: 'archive', id: 'r1', expected_updated_date: '2026-03-05 10:00:00Z' },
      'INBOUND_REVISION_REQUIRED',
    ],
  ],
  trackInsightEvent: [
    [
      { ...visit, targetId: '', extra: { ' a': 1, a: 2 } },
      { ...visit, targetType: 'company', extra: { a: 2 } },
    ],
    [{ ...visit, extra: { a: {} } }, 'INVALID_INSIGHT_EXTRA'],
    [{ eventType: 'profile_view' }, 'INVALID_INSIGHT_EVENT'],
  ],
  manageVerification: [
    [
      { action: 'reject', id: 'v1', expected_updated_date: 'd' },
      { action: 'reject', requestId: 'v1', expected_updated_date: 'd', rejection_reason: '' },
    ],
    [
      { ...c1, action: 'submit', verification: { pec: 'p', iban: 'i' } },
      { ...c1, action: 'submit', verification: { pec: 'p' } },
    ],
    [
      { ...c1, action: 'suspend_badge', expected_badge_status: 'none' },
      'VERIFICATION_BADGE_PRECONDITION_REQUIRED',
    ],
  ],
  getAnalytics: [
    [c1, { ...c1, days: 30 }],
    [{ days: null }, 'INVALID_ANALYTICS_RANGE'],
  ],
  manageLifecycle: [[{ action: 'pause', company_name: 'x' }, 'INVALID_COMPANY_LIFECYCLE']],
};

// A request without an entry in `cases` gets no test here, since the table may be partial.
describe.each(Object.entries(cases))('%s', (name, rows) => {
  // The title shows the command as JSON, which leaves out undefined members: the row with `card:
  // undefined` is titled like a plain read, although it must be refused.
  it.each(rows)('%j', (command, expected) => {
    // A refusal comes back as text with its status in front, an accepted command as an object that
    // holds the body.
    const outcome = outcomeOf(requests[name as keyof typeof requests], command);
    // Only '400 ' is cut off, so a refusal with another status keeps its number and fails the row.
    // Of an accepted request the body alone is compared, not the key it is found under.
    const got =
      typeof outcome === 'string' ? outcome.replace('400 ', '') : Object.values(outcome)[0];
    // `toEqual` passes over undefined members and the order of keys, so these rows prove neither.
    expect(got).toEqual(expected);
  });
});

// The picture to discard is 'a1'. A cover with that id means it is in use; any other cover leaves
// the refusal unexplained.
it.each([
  ['a1', { referenced: true }],
  ['another', 'MEDIA_RECONCILIATION_REQUIRED'],
])('a picture that cannot be deleted while the cover is %s', async (cover_asset_id, expected) => {
  // Only the read of the company succeeds, so the delete before it meets the conflict.
  const { client } = fakeClient(({ name }) =>
    name === 'get_company_management' ? { data: { company: { cover_asset_id } } } : conflict,
  );
  // With the id given, no status lookup comes first.
  const upload = { context_type: 'company', context_id: 'c1', id: 'a1' } as const;
  const ending = createBrandMediaAdapter(client).discardProfileMedia(upload);
  // An error is turned into its code while a result passes unchanged, which lets one comparison
  // serve both rows.
  expect(await ending.catch(({ code }) => code)).toEqual(expected);
});
