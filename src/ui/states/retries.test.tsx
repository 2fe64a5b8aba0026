import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it } from 'vitest';
import { tellOfRetries } from '#core/page/retries.ts';
import { onWindowEvent } from '#core/page/windowEvents.ts';
import { Button } from '#ui/commands/Button.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { ErrorBox } from './ErrorBox.tsx';
import { RetryPill } from './RetryPill.tsx';

it('tells of the buttons that ask again, and of no message that speaks of it', async () => {
  const told: string[] = [];
  const stops = [
    tellOfRetries(),
    ...(['vesk:try-again', 'vesk:refresh'] as const).map((event) =>
      onWindowEvent(event, () => told.push(event)),
    ),
  ];
  render(
    <>
      <PageHeader title="Accordi" refresh={{ label: 'Aggiorna accordi' }} />
      <ErrorBox onRetry={() => {}}>Accordi non disponibili.</ErrorBox>
      <RetryPill>Pagina non aggiornata</RetryPill>
      <Button>Domani riprova a chiamare</Button>
    </>,
  );
  for (const button of screen.getAllByRole('button')) await userEvent.click(button);
  expect(told).toEqual(['vesk:refresh', 'vesk:try-again', 'vesk:try-again']);
  for (const stop of stops) stop();
});
