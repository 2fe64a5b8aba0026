/*
 * Checks the wording of applications for each type from both sides of the job, then the values for
 * which nothing is to be shown. The label functions are called directly with small objects; only
 * the last test renders, to see which rows `DetailField` draws.
 */
import { render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import {
  applicationCounterpart,
  applicationRoleLabel,
  applicationTypeLabel,
  experienceYearsLabel,
  formatApplicationDate,
  formatCcnlAmount,
} from './application.records.ts';
import { DetailField } from './DetailField.tsx';

// The columns are the type, whether the actor owns the job, the type label and the role label. The
// first two also make the test's name.
it.each([
  ['application', true, 'Candidatura', 'Profilo candidato'],
  ['application', false, 'Candidatura', 'Destinatario della candidatura'],
  ['collaboration_offer', true, 'Collaborazione', 'Profilo candidato'],
  ['collaboration_offer', false, 'Collaborazione', 'Destinatario della proposta'],
  ['job_offer', true, 'Proposta di lavoro', 'Destinatario della proposta'],
  ['job_offer', false, 'Proposta di lavoro', 'Soggetto proponente'],
])('%s, owner of the job: %s', (application_type, actor_is_job_owner, type, role) => {
  const application = {
    application_type,
    actor_is_job_owner,
    applicant: 'Luca',
    job_owner: 'Anna',
  };
  expect(applicationTypeLabel(application)).toBe(type);
  expect(applicationRoleLabel(application)).toBe(role);
  expect(applicationCounterpart(application)).toBe(actor_is_job_owner ? 'Luca' : 'Anna');
});

it('says years, dates and amounts only where there are some', () => {
  // One is singular, 1.5 is plural with a decimal comma, and "2" counts as a number.
  expect([1, '2', 1.5, 0, -1, 'tanti'].map(experienceYearsLabel)).toEqual([
    '1 anno di esperienza',
    '2 anni di esperienza',
    '1,5 anni di esperienza',
    null,
    null,
    null,
  ]);
  expect(['2026-03-05T12:00:00Z', 'domani', null].map(formatApplicationDate)).toEqual([
    '5 mar 2026',
    '',
    '',
  ]);
  // The space before the euro sign is a no-break one, so an ordinary space would fail here.
  expect([0, null, 'molto'].map(formatCcnlAmount)).toEqual(['0,00\u00a0€', null, null]);
});

it('draws no row for what is not known', () => {
  render(
    <dl>
      <DetailField label="Mensilità" value={14} />
      <DetailField label="Superminimo mensile" value={0} />
    </dl>,
  );
  // A value of 0 draws no row, although `formatCcnlAmount` treats zero as an amount.
  expect(screen.getAllByRole('term').map((term) => term.textContent)).toEqual(['Mensilità']);
});
