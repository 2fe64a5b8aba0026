/*
 * Checks that text which merely resembles Markdown, such as sums, sizes and prices, keeps its
 * characters exactly when rendered.
 */
import { render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { MessageMarkdown } from './MessageMarkdown.tsx';

it.each([
  '[Urgente]: chiamami',
  '<b>ciao</b> a tutti',
  '2*50 € + 3*20 €',
  '120*80*75 cm',
  '+ 2*50 €\n- 20 €',
  '2*50',
  '120cm*80cm*75cm = (2+3)*4*(5)',
  '(2+3)*(4+5)*(6)',
  '+ € 30\n- € 20',
  '2**3 e 4**5',
  '> 50 €',
])('loses nothing of "%s"', (text) => {
  expect(render(<MessageMarkdown text={text} />).container.textContent).toBe(text);
});
