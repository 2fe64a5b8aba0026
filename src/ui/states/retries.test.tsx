/*
 * Checks how the retry controls announce themselves and how error boxes follow the connection. The
 * first test mounts real buttons beside what `tellOfRetries` starts, collects the window events in
 * an array and compares their order with the order of the clicks. The second fakes
 * `navigator.onLine` and flips it while the boxes stay mounted.
 */
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { offlineText } from '#core/data/refusals.ts';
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
  // Four presses, three events: the header's refresh, then the box's retry and the pill. The last
  // button has "riprova" in its label and still adds nothing.
  expect(told).toEqual(['vesk:refresh', 'vesk:try-again', 'vesk:try-again']);
  for (const stop of stops) stop();
});

it('says that one is offline where a read failed for it, and says so no longer than that', () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  render(
    <>
      <ErrorBox unasked onRetry={() => {}}>
        Accordi non disponibili.
      </ErrorBox>
      <ErrorBox>{offlineText}</ErrorBox>
      <ErrorBox onRetry={() => {}}>Invio non confermato.</ErrorBox>
    </>,
  );
  // The `unasked` box swaps its message for the offline text, and the second was given that text.
  // The third keeps its own words.
  expect(screen.getAllByText(offlineText)).toHaveLength(2);
  isOnline.mockReturnValue(true);
  // Changing the mocked getter renders nothing by itself; the event is what makes the boxes look
  // again.
  act(() => void window.dispatchEvent(new Event('online')));
  expect(screen.queryByText(offlineText)).toBeNull();
  expect(screen.getByText('Accordi non disponibili.')).toBeVisible();
  expect(screen.getByText('Invio non confermato.')).toBeVisible();
});
