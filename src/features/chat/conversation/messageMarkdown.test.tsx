import { render } from '@testing-library/react';
import { expect, it } from 'vitest';
import { MessageMarkdown } from './MessageMarkdown.tsx';

it.each(['[Urgente]: chiamami', '<b>ciao</b> a tutti'])('loses nothing of "%s"', (text) => {
  expect(render(<MessageMarkdown text={text} />).container.textContent).toBe(text);
});
