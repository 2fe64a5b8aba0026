/*
 * Checks how an amount travels between the Italian way of writing and the plain decimal text that
 * the form holds. Each test types into the field, looks at the held value, then leaves the field
 * and looks at what it shows.
 */
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { AmountField } from './AmountField.tsx';

/**
 * The `output` has the role "status", through which the tests read the held value.
 */
function Form() {
  const [value, setValue] = useState('891.15');
  return (
    <>
      <AmountField
        label="Importo"
        value={value}
        onChange={({ target }) => setValue(target.value)}
      />
      <output>{value}</output>
    </>
  );
}

it.each([
  ['12,5', '12.5', '12,5'],
  ['12.5', '12.5', '12,5'],
  ['1.200', '1200', '1.200'],
  ['28 000', '28000', '28.000'],
  ['28.000,00', '28000.00', '28.000,00'],
  ['150 €', '150', '150'],
  [' ', '', ''],
])('of %j gives %j, and whoever leaves it reads %j', async (typed, given, shown) => {
  render(<Form />);
  const field = screen.getByLabelText('Importo');
  expect(field).toHaveValue('891,15');
  await userEvent.clear(field);
  await userEvent.type(field, typed);
  // Nothing is rewritten during typing; the tidy form appears only after the tab.
  expect(field).toHaveValue(typed);
  expect(screen.getByRole('status')).toHaveTextContent(given);
  expect(field).not.toHaveAttribute('aria-invalid');
  await userEvent.tab();
  expect(field).toHaveValue(shown);
});

it('keeps what is no amount as it was typed, and says so', async () => {
  render(<Form />);
  const field = screen.getByLabelText('Importo');
  await userEvent.clear(field);
  await userEvent.type(field, '1500.500');
  await userEvent.tab();
  expect(field).toHaveValue('1500.500');
  expect(field).toHaveAccessibleDescription('Scrivi un numero, per esempio 1.500 o 12,50');
  // `Number` would read the typed text as 1500.5 and an empty one as 0, so neither may be what the
  // form holds.
  expect(Number(screen.getByRole('status').textContent)).toBeNaN();
});
