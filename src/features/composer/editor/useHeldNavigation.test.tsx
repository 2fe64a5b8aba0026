/*
 * Two guards share one memory router, the first refusing every step and the second none. A click
 * is refused while the first is on and must get through once it is off.
 */
import { act, render, screen } from '@testing-library/react';
import { MemoryRouter, useLocation, useNavigate } from 'react-router';
import { expect, it } from 'vitest';
import { useHeldNavigation } from './useHeldNavigation.ts';

function Guard({ isOn, holds }: { isOn: boolean; holds: boolean }) {
  useHeldNavigation(isOn, () => holds);
  return null;
}

function Place() {
  const navigate = useNavigate();
  return <button onClick={() => void navigate('/Rete')}>{useLocation().pathname}</button>;
}

it('an editor that has closed holds nobody, though a page began to hold after it', () => {
  const view = (isEditing: boolean, isPageOn: boolean) => (
    <MemoryRouter initialEntries={['/Home']}>
      <Guard isOn={isEditing} holds />
      <Guard isOn={isPageOn} holds={false} />
      <Place />
    </MemoryRouter>
  );
  const { rerender } = render(view(true, false));
  const press = () => act(() => screen.getByRole('button').click());
  press();
  expect(screen.getByRole('button').textContent).toBe('/Home');
  // The second guard now wraps the first, so the first cannot unhook its functions when it stops
  // and must let steps through by itself.
  rerender(view(true, true));
  rerender(view(false, true));
  press();
  expect(screen.getByRole('button').textContent).toBe('/Rete');
});
