/*
 * Drives the hook with a fake screen, through a component that prints both flags as text: leaving
 * the screen must clear the first flag and keep the second.
 */
import { act, render, screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import { useInViewport } from './useInViewport.ts';

function Sight() {
  const { elementRef, isVisible, hasBeenVisible } = useInViewport();
  return <p ref={elementRef}>{`${isVisible} ${hasBeenVisible}`}</p>;
}

it('remembers that something was on screen', () => {
  const view = fakeScreen();
  render(<Sight />);
  const element = screen.getByText('false false');
  // `act` lets the state change reach the text before it is compared.
  act(() => view.show(element));
  expect(element).toHaveTextContent('true true');
  act(() => view.hide(element));
  expect(element).toHaveTextContent('false true');
});
