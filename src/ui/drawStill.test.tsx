/*
 * Draws the same JSX twice, with `drawStill` and with React, and requires equal trees. A second
 * test follows one `ref` function from the drawing to the undo.
 */
import { render } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { drawStill } from './drawStill.ts';
import { LikeIcon } from './icons.ts';

const Row = ({ text }: { text: string }) => <li title={text}>{text}</li>;

// The list mixes booleans, an undefined title, markup in strings and children such as `false` and
// 0, of which only 0 leaves text.
it('draws what React draws', () => {
  const page = (
    <>
      <ul inert hidden={false} aria-busy={false} data-ready title={undefined} tabIndex={-1}>
        {['<b>Uno</b>', '"><img src=x>'].map((text) => (
          <Row key={text} text={text} />
        ))}
        {null}
        {false}
        {0}
      </ul>
      <button type="button" style={{ width: 44, opacity: 0.5, color: 'red' }} onClick={() => {}}>
        <LikeIcon className="size-4" />
      </button>
    </>
  );
  const still = document.createElement('div');
  drawStill(page, still);
  const { container } = render(page);
  expect(still.isEqualNode(container), `${still.innerHTML}\n${container.innerHTML}`).toBe(true);
});

it('gives elements to their refs once they are in their place, and takes them back', () => {
  const end = vi.fn();
  const connected: boolean[] = [];
  const ref = (element: Element | null) => {
    connected.push(element!.isConnected);
    return end;
  };
  const undo = drawStill(
    <div>
      <p ref={ref} />
    </div>,
    document.body,
  );
  // The `ref` ran once, on an element already in the document, and its cleanup has not run yet.
  expect([connected, end.mock.calls]).toEqual([[true], []]);
  undo();
  expect(end).toHaveBeenCalledOnce();
});
