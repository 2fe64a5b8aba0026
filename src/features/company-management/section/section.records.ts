import { also, flag, having, oneOf, type Rule } from '#core/data/exact.ts';

export type SectionPhase =
  'waiting' | 'forbidden' | 'loading' | 'ready' | 'error' | 'conflict' | 'uncertain';

/** Which company is meant, and which account must still be signed in. */
export interface InCompany {
  companyId: string;
  expected_account_id: string;
}

export const sectionRole = oneOf('owner', 'admin', 'recruiter', 'viewer', 'platform_admin');

/** They alone manage the team and the legal data. */
export const isManagerRole = (role: string) => ['owner', 'admin', 'platform_admin'].includes(role);

/** Who may change the conditions of work: the Ririzud Izad and the agreements. */
export const conditionPermissions = also(
  having({
    role: oneOf('owner', 'admin', 'recruiter', 'viewer'),
    can_read: oneOf(true),
    can_edit: flag,
  }),
  ({ role, can_edit }) => can_edit === isManagerRole(role),
);

/** For a reply that must name nobody who made or checked the record. */
export const lacking = <T extends object>(rule: Rule<T>, names: readonly string[]) =>
  also(rule, (row) => !names.some((name) => name in row));

export const allOfCompany = (rows: readonly { company_id: string }[], companyId: string) =>
  rows.every((row) => row.company_id === companyId);

export const readOnlyText = 'Accesso in sola lettura.';
