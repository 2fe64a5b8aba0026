/*
 * Renders the bar next to a hand-made tab list with the same labels and checks the link in both
 * directions. The bar hides the list and adopts its choice, a click on either side reaches the
 * other, and taking the bar away brings the list back.
 */
import { fireEvent, render, screen, within } from '@testing-library/react';
import { useState } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { BridgedTabsBar } from './BridgedTabsBar.tsx';

beforeEach(() => void fakeScreen());
afterEach(() => vi.unstubAllGlobals());

const tabs = [
  { value: 'cv', label: 'CV' },
  { value: 'reviews', label: 'Bacheca' },
];

function OlderPage() {
  // It starts on 'Bacheca' while the bar defaults to 'cv', so agreement shows that the bar adopted
  // this choice.
  const [chosen, choose] = useState('Bacheca');
  return (
    <div role="tablist" data-testid="older">
      {['CV ', 'Bacheca'].map((label) => (
        <button
          key={label}
          type="button"
          role="tab"
          aria-selected={label === chosen}
          onClick={() => choose(label)}
        >
          {label}
        </button>
      ))}
    </div>
  );
}

it('takes the place of an older tab list, follows it and works it', async () => {
  const { rerender } = render(
    <>
      <BridgedTabsBar tabs={tabs} defaultValue="cv" />
      <OlderPage />
    </>,
  );
  const older = screen.getByTestId('older');
  const chosenIn = (list: HTMLElement) =>
    within(list).getByRole('tab', { selected: true, hidden: true }).textContent?.trim();
  // The role query skips hidden elements and fails on two matches, so it also needs the older list
  // to be hidden by now.
  const bar = screen.getByRole('tablist');
  expect(older).not.toBeVisible();
  expect(chosenIn(bar)).toBe('Bacheca');

  fireEvent.click(within(bar).getByRole('tab', { name: 'CV' }));
  expect([bar, older].map(chosenIn)).toEqual(['CV', 'CV']);

  fireEvent.click(within(older).getByText('Bacheca'));
  // A MutationObserver reports after the click has been handled, so the bar follows a moment
  // later.
  await expect.poll(() => chosenIn(bar)).toBe('Bacheca');

  rerender(
    <>
      {null}
      <OlderPage />
    </>,
  );
  expect(older).toBeVisible();
});
