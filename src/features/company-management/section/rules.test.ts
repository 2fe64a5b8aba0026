/*
 * Tests the rules that company sections apply to replies, commands and forms, without rendering or
 * network. Small valid records come first and are combined into one sound reply for each section.
 * A table then runs each check on its sound reply and on variants with a single fault. The tests
 * after it cover agreement commands, project edits, the card's form and legal data. The shared
 * records are never changed, only spread into new ones, so the cases do not depend on their order.
 */
import { describe, expect, it } from 'vitest';
import {
  buildCcnlCommand,
  type CompanyAgreementLink,
  validateCompanyCcnlProjection,
} from '../agreements/ccnl.records.ts';
import { validateCompanyCollection } from '../collections/collection.records.ts';
import {
  changedFields,
  duplicateCollectionItem,
  projectFormState,
  projectPayload,
} from '../collections/itemForms.records.ts';
import { validateInboundInventory } from '../inbound/inbound.records.ts';
import { emptyRealityStatement, readRealityReply } from '../reality/reality.records.ts';
import {
  hasRefusedField,
  toRealityForm,
  toRealityStatement,
} from '../reality/realityForm.records.ts';
import { validateTeamProjection } from '../team/team.records.ts';
import { companyLegalDraft, validateCompanyLegalData } from '../verification/legalData.records.ts';
import { checkVerificationReviewList } from '../verification/review.records.ts';
import { validateVerificationProjection } from '../verification/verification.records.ts';

/**
 * The base of most records below. Its company 'c' is the one that the checks are asked about, so a
 * record of company 'd' must be refused.
 */
const row = { id: 'r', company_id: 'c' };
const permissions = { role: 'owner', can_read: true, can_edit: true, can_verify: false };
const link: CompanyAgreementLink = {
  ...row,
  collective_agreement_id: 'a',
  record_version: 3,
  status: 'declared',
  is_primary: true,
  is_public: true,
  agreement: { id: 'a' },
};
/**
 * Version 2 suits the request in the table, which expects revision 1: the receipt demands 1 + 1.
 */
const card = {
  ...emptyRealityStatement,
  company_id: 'c',
  publication_status: 'draft',
  record_version: 2,
};
/**
 * A full page of one request with more to come. The cursor 'r' is the id of that request, so the
 * faults with cursor 's' or with no requests contradict it.
 */
const page = { limit: 1, before: null, include_archived: false, has_more: true, next_cursor: 'r' };
const request = {
  ...row,
  worker_profile_id: 'w',
  message: '',
  status: 'new',
  updated_date: '2026-01-01T00:00:00Z',
};
/**
 * The id replaces the one from `row`; an owner whose id is plain 'r' is among the faults.
 */
const owner = {
  ...row,
  id: 'owner-c',
  role: 'admin',
  status: 'active',
  is_owner: true,
  display_name: '',
  display_alias: '',
};
const applied = {
  ...row,
  request_type: 'initial',
  status: 'submitted',
  created_date: '',
  updated_date: '1',
  reviewed_at: null,
};
/**
 * The same application with its legal details. The company's verification reply must not contain
 * them, while the review list accepts them, provided that `reviewed_by` is there as well.
 */
const withLegal = { ...applied, ...companyLegalDraft(), company_name: '', rejection_reason: '' };

// Each row holds a name, the check, a sound reply and its faults. A fault is spread over the sound
// reply and replaces top-level keys whole, so a nested change has to repeat the rest of its
// record, as in `{ ...card, record_version: 1 }`. Some faults break one field, such as an unknown
// extra key. Others are plausible alone but clash with the rest, such as `can_manage: true` for a
// viewer.
describe.each<[string, (reply: object) => unknown, object, object[]]>([
  [
    'agreements',
    (reply) => validateCompanyCcnlProjection(reply, 'c'),
    { permissions, agreements: [link] },
    [
      { agreements: [link, { ...link, id: 's', status: 'removed' }] },
      { agreements: [{ ...link, declared_by_access_id: 'x' }] },
      { agreements: [{ ...link, company_id: 'd' }] },
      { permissions: { ...permissions, role: 'recruiter' } },
    ],
  ],
  [
    'a saved draft',
    (reply) =>
      readRealityReply(reply, {
        context_type: 'company',
        context_id: 'c',
        action: 'unpublish',
        expected_revision: 1,
      }),
    { permissions, card, ccnl_policy: { has_active: true } },
    [
      { card: { ...card, record_version: 1 } },
      { card: { ...card, publication_status: 'paused' } },
      { card: { ...card, company_context_key: 'x' } },
    ],
  ],
  [
    'projects',
    (reply) => validateCompanyCollection(reply, 'projects', 'c'),
    { action: 'list', role: 'viewer', can_manage: false, projects: [{ ...row, title: '' }] },
    [
      { action: 'create' },
      { can_manage: true },
      { projects: [{ ...row, title: '', opportunity_scope: 'other' }] },
      { projects: Array.from({ length: 101 }, (_, n) => ({ ...row, id: `${n}`, title: '' })) },
    ],
  ],
  [
    'requests',
    (reply) => validateInboundInventory(reply, 'c', 'list', page),
    {
      scope: 'company_inventory',
      action: 'list',
      role: 'recruiter',
      can_manage: true,
      page,
      requests: [request],
    },
    [
      { requests: [] },
      { page: { ...page, next_cursor: 's' } },
      { page: { ...page, include_archived: true } },
      { requests: [{ ...request, status: 'archived' }] },
    ],
  ],
  [
    'the team',
    (reply) => validateTeamProjection(reply, 'c'),
    { requester_role: 'admin', can_manage: true, members: [owner] },
    [
      { can_manage: false, members: [] },
      { members: [{ ...owner, id: 'r' }] },
      { members: [{ ...owner, email: 'x' }] },
    ],
  ],
  [
    'a verification',
    (reply) => validateVerificationProjection(reply, 'c'),
    {
      role: 'viewer',
      can_manage: false,
      company_verified: false,
      badge_status: 'none',
      already_open: false,
      requests: [applied],
      latest: applied,
    },
    [
      { requests: [withLegal], latest: withLegal },
      { latest: null },
      { badge_status: 'active' },
      { already_open: true },
    ],
  ],
  [
    'the review list',
    (reply) => checkVerificationReviewList(reply, 'pending'),
    { requests: [{ ...withLegal, reviewed_by: null }] },
    [{ requests: [withLegal] }, { companies: [] }],
  ],
])('the reply of %s', (_, check, sound, faults) => {
  it('passes when it is sound', () => {
    // Without this case a check that refused everything would pass all the fault cases below.
    expect(() => check({ ok: true, ...sound })).not.toThrow();
  });
  it.each(faults)('is refused with fault %#', (fault) => {
    // Matching the message matters: a TypeError from a badly built fixture would also throw, but
    // would not satisfy the pattern.
    expect(() => check({ ok: true, ...sound, ...fault })).toThrow(/non disponibil/);
  });
});

it('names the principal agreement only in a command that makes one', () => {
  const update = { action: 'update', link_id: 'r' } as const;
  // The link is already primary and the update does not say otherwise, so its id and version 3 go
  // along as what the sender believes to be current.
  expect(buildCcnlCommand(update, [link]).expected_primary).toEqual({ id: 'r', record_version: 3 });
  expect(buildCcnlCommand({ ...update, is_primary: false }, [link])).not.toHaveProperty(
    'expected_primary',
  );
  // A suspended link cannot be updated this way. `toThrow` with a string looks for it within the
  // message, so the rest of the wording is free.
  expect(() => buildCcnlCommand(update, [{ ...link, status: 'suspended' }])).toThrow(
    'Aggiorna l’elenco',
  );
});

it('sends only what changed in a project, and copies it without its id', () => {
  const item = { ...row, title: 'Banco', status: 'archived', budget_min: 1.125 };
  const stored = projectFormState(item);
  // The amount must come through the form state unrounded, with all three decimals.
  expect(projectPayload(stored).budget_min).toBe(1.125);
  // Doubled and trailing commas leave empty pieces, which must vanish, and the blank before
  // 'colla' is trimmed. The two payloads then differ in this one field, so nothing else is sent.
  const edited = projectPayload({ ...stored, capabilities_needed: 'CNC,, colla,' });
  expect(changedFields(edited, projectPayload(stored))).toEqual({
    capabilities_needed: ['CNC', 'colla'],
  });
  // An archived project is copied as a new idea. `toEqual` ignores keys whose value is undefined,
  // so it shows that the copy has no id with a value.
  expect(duplicateCollectionItem('projects', item)).toEqual({
    title: 'Banco copia',
    status: 'idea',
    budget_min: 1.125,
  });
});

it('makes a card of the Ririzud Izad’s form', () => {
  // The comma in '8,50' must not split the benefit, since only line breaks separate items. The
  // blank line is dropped and ' Corsi ' loses its blanks, which leaves two items.
  const values = {
    ...toRealityForm(emptyRealityStatement),
    benefits: 'Buoni pasto da 8,50 euro\n\n Corsi ',
  };
  const sent = toRealityStatement(values);
  expect(sent).toMatchObject({
    benefits: ['Buoni pasto da 8,50 euro', 'Corsi'],
    response_target_days: null,
  });
  // A second trip through the form must change nothing, or each save would alter the list.
  expect(toRealityStatement(toRealityForm(sent)).benefits).toEqual(sent.benefits);
  expect(hasRefusedField(values)).toBe(false);
  // Twenty-one stages are one more than the list allows.
  expect(hasRefusedField({ ...values, hiring_stages: 'Colloquio\n'.repeat(21) })).toBe(true);
  // The statement has 19 fields, all sent even when left empty. The six commitments are there
  // although the empty statement has none, because `toRealityForm` fills each with false.
  expect(Object.keys(sent)).toHaveLength(19);
  expect(Object.keys(sent.candidate_commitments)).toHaveLength(6);
});

// Each row gives the data, the field to look at and its message; undefined means no fault. The
// postcode '101 5' has five characters but a blank among them, so it fails for 'it', even in small
// letters, and passes for 'FR'. The last address has 250 + 5 = 255 characters, one over the limit.
it.each([
  [{ legal_name: '  ' }, 'legal_name', 'Campo obbligatorio'],
  [{ legal_country: 'i' }, 'legal_country', 'Paese: 2 o 3 caratteri'],
  [{ legal_country: 'it', legal_zip: '101 5' }, 'legal_zip', 'CAP max 5 cifre'],
  [{ legal_country: 'FR', legal_zip: '101 5' }, 'legal_zip', undefined],
  [{ pec: 'a@.it' }, 'pec', 'PEC non valida'],
  [{ pec: 'a@b@c.it' }, 'pec', 'PEC non valida'],
  [{ pec: `${'a'.repeat(250)}@b.it` }, 'pec', 'Massimo 254 caratteri'],
] as const)('checks the legal data %#', (data, field, message) => {
  // Only the named field is compared, so the incomplete data may have faults in other fields
  // without failing the test.
  expect(validateCompanyLegalData(data)[field]).toBe(message);
});
