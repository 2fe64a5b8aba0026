/*
 * Follows one refused application through the control: press, refusal, reload, press again. A
 * small parent holds the job's revision and raises it only when the test lets the reload finish,
 * so the time in between can be looked at.
 */
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import type { ApplyService } from '../adapter/applicationCalls.records.ts';
import { JobApplicationControl } from './JobApplicationControl.tsx';

const me = { context_type: 'worker', context_id: 'w1', isReady: true } as const;
const press = async (name: string) => userEvent.click(await screen.findByRole('button', { name }));

it('offers the form again only for the job as it is now', async () => {
  const apply = vi.fn<ApplyService['apply']>();
  // A 409 of this kind is a sure refusal, which leads to a refresh and not to a repeat of the same
  // command.
  apply.mockRejectedValue(createBackendError(409, 'BACKEND_409'));
  const existingApplication = async () => ({ canSend: true, application: null });
  // Stays pending until the test resolves it, which keeps the reload open.
  const reading = Promise.withResolvers<void>();
  function Sheet() {
    const [revision, setRevision] = useState(1);
    return (
      <JobApplicationControl
        accountId="a1"
        scope={me}
        service={{ apply, existingApplication } as unknown as ApplyService}
        job={{ id: 'j1', revision, opportunity_scope: 'career' }}
        onOpenApplication={() => {}}
        onReload={() => reading.promise.then(() => setRevision(2))}
      />
    );
  }
  render(<Sheet />);
  await press('Invia candidatura');
  await press('Aggiorna disponibilità');
  // Lets pending updates run first; otherwise the button could be absent merely because nothing
  // had rendered yet.
  await act(async () => {});
  expect(screen.queryByRole('button', { name: 'Invia candidatura' })).toBeNull();

  reading.resolve();
  await press('Invia candidatura');
  // The second command must carry the revision that the reload brought, not the 1 that was
  // refused.
  expect(apply.mock.lastCall![0]).toMatchObject({ expected_revision: 2 });
});
