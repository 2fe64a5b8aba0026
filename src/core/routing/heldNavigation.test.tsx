/*
 * Mounts the navigation hooks inside real routers and checks who is asked about a step, in what
 * order, and when the step is finally taken. `Guard` holds whatever it is asked about and leaves
 * its name and `proceed` in the shared `waiting` list. `agree` then calls the newest `proceed`,
 * which either asks the next holder or takes the step.
 */
import { act, render, screen, waitFor } from '@testing-library/react';
import { BrowserRouter, MemoryRouter, useLocation, useNavigate } from 'react-router';
import { beforeEach, expect, it } from 'vitest';
import { useHeldNavigation, useNavigationHolders } from './heldNavigation.ts';
import { requestDraftNavigation } from './navigationHistory.ts';

let waiting: [name: string, proceed: () => void][] = [];
beforeEach(() => {
  waiting = [];
});

function Guard({ name, isOn = true }: { name: string; isOn?: boolean }) {
  // `push` returns the new length, which is at least 1, so the guard holds every step while it is
  // on.
  useHeldNavigation(isOn, (proceed) => waiting.push([name, proceed]) > 0);
  return null;
}

function Place() {
  useNavigationHolders();
  const navigate = useNavigate();
  return <button onClick={() => void navigate('/Rete')}>{useLocation().pathname}</button>;
}

const view = (isPageOn: boolean, isEditing: boolean) => (
  <MemoryRouter initialEntries={['/Home']}>
    <Guard name="page" isOn={isPageOn} />
    <Guard name="editor" isOn={isEditing} />
    <Place />
  </MemoryRouter>
);
const place = () => screen.getByRole('button').textContent;
const asked = () => waiting.map(([name]) => name);
const agree = () => act(() => waiting.at(-1)![1]());

it('asks one holder after the other, the latest first, and then takes the step once', () => {
  // The editor begins to hold in a second render, after the page, and so is the first to be asked.
  render(view(true, false)).rerender(view(true, true));
  const switched: string[] = [];
  const waysOut: [go: () => void, isGone: () => boolean][] = [
    [() => requestDraftNavigation(() => switched.push('company')), () => switched.length === 1],
    [() => screen.getByRole('button').click(), () => place() === '/Rete'],
  ];
  for (const [go, isGone] of waysOut) {
    waiting = [];
    act(go);
    expect(asked()).toEqual(['editor']);
    agree();
    expect(asked()).toEqual(['editor', 'page']);
    expect(isGone()).toBe(false);
    agree();
    expect(isGone()).toBe(true);
    expect(asked()).toHaveLength(2);
  }
});

it('is held by nobody who has closed, whoever began to hold after them', () => {
  const { rerender } = render(view(false, true));
  rerender(view(true, true));
  act(() => screen.getByRole('button').click());
  // The editor closes while the page's answer is still pending. `goOn` passes over a holder that
  // has left the set, so one agreement is enough.
  rerender(view(true, false));
  expect(asked()).toEqual(['page']);
  agree();
  expect(place()).toBe('/Rete');
});

it('undoes a held step of the browser, and asks about it no more once it is agreed to', async () => {
  // Clears the entry's state, so that the router numbers this entry itself, from 0.
  history.replaceState(null, '', '/Home');
  const view = (isOn: boolean) => (
    <BrowserRouter>
      <Guard name="page" isOn={isOn} />
      <Place />
    </BrowserRouter>
  );
  const { rerender } = render(view(false));
  act(() => screen.getByRole('button').click());
  rerender(view(true));
  act(() => history.back());
  await waitFor(() => expect(asked()).toEqual(['page']));
  // "Back" went from entry 1 to 0, and the hold sends the browser one step forward again; the
  // router heard of neither move.
  await waitFor(() => expect(location.pathname).toBe('/Rete'));
  expect(place()).toBe('/Rete');
  agree();
  await waitFor(() => expect(place()).toBe('/Home'));
  expect(asked()).toEqual(['page']);
});
