/*
 * Checks how the company calls read their replies: which members a reply must have, and how odd
 * stored values come out. The table runs sample replies through demandedOf and compares the paths
 * it returns with a written list. The last test reads management replies directly, once with full
 * rights and once without the right to manage identity.
 */
import { expect, it } from 'vitest';
import type { Call } from '#backend/call.records.ts';
import { demandedOf } from '#backend/mutations.fixtures.ts';
import { companyCalls } from './companyCalls.records.ts';

const company = { id: 'c1', name: 'Legno', state: 'active', revision: 2, role: 'owner' };
const rights = {
  can_view: true,
  can_edit_profile: true,
  can_manage_identity: true,
  can_manage_privacy: true,
  can_manage_members: true,
  can_manage_verification: false,
};
const management = {
  ok: true,
  company: { id: 'c1', name: 'Legno', lifecycle_state: 'active', employee_count: '11-50' },
  permissions: { role: 'owner', ...rights },
};
/**
 * The calls have differing command and reply types; this one loose type lets a table row pick its
 * call by name.
 */
const calls = companyCalls as unknown as Record<string, Call<object, unknown>>;

// A row gives the call, its command, a sample reply and the paths demanded, parted by blanks. What
// the reply holds beyond those paths may be missing: the project has a status and a budget_min,
// yet neither is listed. The same call can demand different members by action, as list and inspect
// show.
it.each<[string, object, object, string]>([
  [
    'getManagement',
    {},
    management,
    `ok company company.id permissions permissions.role ${Object.keys(rights)
      .map((name) => `permissions.${name}`)
      .join(' ')}`,
  ],
  ['updateProfile', {}, { ok: true, company: { id: 'c1' } }, 'ok company company.id'],
  ['trackInsightEvent', {}, { ok: true, counted: true }, 'ok'],
  [
    'manageProjects',
    { action: 'list' },
    {
      ok: true,
      action: 'list',
      role: 'owner',
      can_manage: true,
      projects: [{ id: 'p', company_id: 'c1', title: 'Banco', status: 'idea', budget_min: 100 }],
    },
    'ok action role can_manage projects projects.0 projects.0.id projects.0.company_id projects.0.title',
  ],
  [
    'manageLifecycle',
    { action: 'list' },
    { ok: true, companies: [company], requests: [{ id: 'r', kind: 'transfer' }] },
    'ok',
  ],
  [
    'manageLifecycle',
    { action: 'inspect' },
    { ok: true, company, members: [{ account_id: 'a', name: 'Sara' }] },
    'ok company company.id company.state company.revision',
  ],
  ['manageLifecycle', { action: 'pause' }, { ok: true, state: 'paused' }, 'ok'],
])('%s %j: says what cannot be missing', (name, command, reply, members) => {
  // The company id is put in for every row, and the row's own command is spread after it.
  const demanded = demandedOf(calls[name]!, { companyId: 'c1', ...command }, reply);
  expect(demanded).toEqual(members.split(' '));
});

it('keeps what a form would save again, whatever the database makes of it', () => {
  // The state is null and two texts arrive as numbers. With full rights 50 must be read as '50',
  // since a form would save the value again.
  const odd = { id: 'c1', lifecycle_state: null, employee_count: 50, vat_number: 12345678901 };
  const read = (reply: object) => calls.getManagement!.read(reply, { companyId: 'c1' });
  expect(read({ ...management, company: odd })).toMatchObject({
    company: { employee_count: '50', vat_number: '12345678901' },
  });
  // The same odd row must be refused, not mended, once the reader may not manage identity.
  const recruiter = { ...management.permissions, can_manage_identity: false };
  expect(() => read({ ...management, company: odd, permissions: recruiter })).toThrow(
    expect.objectContaining({ code: 'INVALID_COMPANY_EDITOR_PROJECTION' }),
  );
});
