/*
 * Renders a component that throws under the error boundary, first without and then with the
 * optional monitor and report form. The second test follows one correlation id from the monitor's
 * record to the form.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, it, vi } from 'vitest';
import { AppErrorBoundary, type CrashReportFormProps } from './AppErrorBoundary.tsx';

/**
 * The return type never lets this stand as a component although it renders nothing; the error's
 * name and message are what the tests look for later.
 */
function Broken(): never {
  throw new TypeError('no such profile');
}

beforeEach(() => {
  // React reports an error caught by a boundary on the console as well, which would fill the
  // output of passing tests.
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

it('replaces a screen that fails by a way out', () => {
  render(
    <AppErrorBoundary>
      <Broken />
    </AppErrorBoundary>,
  );
  screen.getByRole('heading', { name: 'Questa pagina si è fermata' });
  screen.getByRole('button', { name: 'Riprova questa pagina' });
  screen.getByRole('button', { name: 'Torna alla Home' });
  screen.getByText('Puoi riaprire Quillorant o tornare alla schermata iniziale.');
  expect(document.querySelector('[data-application-startup-terminal]')).not.toBeNull();
});

it('tells a monitor, and lets the person’s own report name the same crash', async () => {
  // Not enabled, so the boundary has to call start before it records the crash.
  const monitor = { enabled: false, start: vi.fn(), trackError: vi.fn(), flush: vi.fn() };
  const Form = ({ correlationId, technicalContext }: CrashReportFormProps) => (
    <p data-testid="form">{`${correlationId} ${JSON.stringify(technicalContext)}`}</p>
  );
  render(
    <AppErrorBoundary monitorStore={monitor} ReportForm={Form}>
      <Broken />
    </AppErrorBoundary>,
  );
  expect(monitor.start).toHaveBeenCalledOnce();
  expect(monitor.flush).toHaveBeenCalledOnce();
  const [, error, { payload, severity }] = monitor.trackError.mock.lastCall as [
    string,
    Error,
    { severity: string; payload: { report_correlation_id: string; component_stack: string } },
  ];
  expect([error.message, severity]).toEqual(['no such profile', 'critical']);
  expect(payload.component_stack).toContain('Broken');

  const toggle = screen.getByRole('button', { name: /Segnala cosa stavi facendo/ });
  expect(screen.queryByTestId('form')).toBeNull();
  await userEvent.click(toggle);
  // The form prints its props as text, so one comparison covers both the shared id and the
  // technical context.
  expect(screen.getByTestId('form').textContent).toBe(
    `${payload.report_correlation_id} {"related_error_name":"TypeError","has_component_stack":true}`,
  );
});
