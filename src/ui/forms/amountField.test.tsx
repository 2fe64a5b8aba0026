import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { AmountField } from './AmountField.tsx';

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
  ['12,5', '12,5', '12.5'],
  ['12.5', '12.5', '12.5'],
  ['1.200', '1.200', '1200'],
  ['1.200.000,50', '1.200.000,50', '1200000.50'],
  ['150 €', '150 €', '150'],
  [' ', '', ''],
])('of %j shows %j and gives %j', async (typed, shown, given) => {
  render(<Form />);
  const field = screen.getByLabelText('Importo');
  expect(field).toHaveValue('891,15');
  await userEvent.clear(field);
  await userEvent.type(field, typed);
  expect(field).toHaveValue(shown);
  expect(screen.getByRole('status')).toHaveTextContent(given);
});
