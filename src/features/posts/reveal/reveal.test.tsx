/*
 * Checks the timing and the end of the staggered fade-in by mounting a small page on the hook.
 * `fakeMotion` lists the animations in progress, and `fakeScreen` decides when a block comes into
 * view. Changing `tab` or `options` makes the hook look for new blocks, while blocks already
 * revealed are remembered across such changes.
 */
import { act, fireEvent, render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { fakeMotion } from '#core/page/motion.fixtures.ts';
import { fakeScreen } from '#core/page/onScreen.fixtures.ts';
import type { RevealOptions } from './staggeredReveal.controller.ts';
import { useStaggeredReveal } from './useStaggeredReveal.ts';

interface PageProps {
  tab: string;
  blocks: number;
  options?: RevealOptions;
}

function Page({ tab, blocks, options }: PageProps) {
  return (
    <div ref={useStaggeredReveal(tab, options)}>
      {Array.from({ length: blocks }, (_, i) => (
        <p key={i}>
          {i} <input aria-label={`Campo ${i}`} />
        </p>
      ))}
    </div>
  );
}

/**
 * Kept outside the component because a new object on each render would attach the hook anew. Both
 * numbers are too high on purpose: 40 becomes 16 px and 2000 becomes 640 ms.
 */
const card: RevealOptions = { selector: 'p', viewport: true, translateY: 40, duration: 2000 };

// The step is 480 ms shared among the gaps, but at most 85: two blocks would get 480 and are cut
// to 85, seven get 480 / 6 = 80, and with twenty the last one starts at 480.
it.each([
  [2, 85],
  [7, 80],
  [20, 480 / 19],
])('reveals %i blocks one after the other', (blocks, step) => {
  const { running } = fakeMotion();
  render(<Page tab="a" blocks={blocks} />);
  expect(running.map(({ timing }) => timing.delay)).toEqual(
    Array.from({ length: blocks }, (_, i) => i * step),
  );
  expect(running[0]).toMatchObject({ timing: { duration: 360 }, frames: [{ opacity: 0 }, {}] });
});

it('reveals only what is new, and ends at the first touch', () => {
  const { running } = fakeMotion();
  const { rerender, getByLabelText, unmount } = render(<Page tab="a" blocks={1} />);
  // The same `tab` does not attach the hook again, so the added block waits for the next change.
  rerender(<Page tab="a" blocks={2} />);
  expect(running).toHaveLength(1);
  rerender(<Page tab="b" blocks={3} />);
  expect(running.map(({ element }) => element.textContent)).toEqual(['1 ', '2 ']);
  fireEvent.pointerDown(getByLabelText('Campo 0'));
  expect(running).toEqual([]);
  rerender(<Page tab="c" blocks={4} />);
  expect(running).toHaveLength(1);
  unmount();
  expect(running).toEqual([]);
});

it('waits for blocks to come into view, which a scrolling finger does not end', async () => {
  const { running, reduce } = fakeMotion();
  const screen = fakeScreen();
  const { container } = render(<Page tab="a" blocks={3} options={card} />);
  const [first, second, third] = container.querySelectorAll('p');
  expect(running).toEqual([]);
  fireEvent.touchStart(first!);
  // Both are seen within the same turn, so they are played as one group and the second starts 85
  // ms later.
  await act(async () => {
    screen.show(first!);
    screen.show(second!);
  });
  expect(running).toMatchObject([
    {
      element: first,
      timing: { delay: 0, duration: 640 },
      frames: [{ transform: 'translateY(16px)' }, {}],
    },
    { element: second, timing: { delay: 85 } },
  ]);
  reduce();
  expect(running).toEqual([]);
  // Its turn comes when nobody wants movement any more.
  await act(async () => screen.show(third!));
  expect(running).toEqual([]);
});

it('leaves a post that is not sent yet for later', () => {
  const { running } = fakeMotion();
  const { rerender } = render(
    <Page tab="a" blocks={1} options={{ selector: 'p', disabled: true }} />,
  );
  expect(running).toEqual([]);
  // Works because the disabled run did not note the block as revealed.
  rerender(<Page tab="a" blocks={1} options={{ selector: 'p' }} />);
  expect(running).toHaveLength(1);
});
