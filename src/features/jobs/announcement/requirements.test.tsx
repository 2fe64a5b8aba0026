/*
 * Tests the messages of the validation, then works the editor through its buttons, checkboxes and
 * switch. `Form` holds the value in state and prints it as JSON, so the tests compare the data
 * that the editor passed to `onChange` and not its markup.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { drivingLicenceCategories, validateSpecificRequirements } from './requirements.records.ts';
import { SpecificRequirementsEditor } from './SpecificRequirementsEditor.tsx';

const licence = (name: string, importance = 'preferred') => ({ kind: 'license', name, importance });
const certificate = (name: string) => ({ ...licence(name), kind: 'certification' });

// The same name under two kinds is accepted, and undefined passes where null fails. All fifteen
// categories exceed the limit of twelve, and neither case nor outer spaces make two certificates
// different.
it.each([
  [undefined, null],
  [[licence('C'), certificate('C')], null],
  [null, 'I requisiti specifici devono essere un elenco'],
  [
    drivingLicenceCategories.map((name) => licence(name)),
    'Puoi inserire fino a 12 requisiti specifici',
  ],
  [[licence('b')], 'Completa tipo, nome e importanza di ogni requisito specifico'],
  [[certificate('HACCP'), certificate(' haccp ')], 'Rimuovi i requisiti specifici duplicati'],
])('judges a list of requirements (%#)', (value, message) => {
  expect(validateSpecificRequirements(value)).toBe(message);
});

function Form({ start, error }: { start: unknown[]; error?: string }) {
  // `start` counts only at the first render; a later `rerender` can change the error but not the
  // value.
  const [value, setValue] = useState(start);
  return (
    <>
      <SpecificRequirementsEditor
        value={value}
        onChange={setValue}
        error={error}
        suggestions={['HACCP']}
      />
      <pre data-testid="value">{JSON.stringify(value)}</pre>
    </>
  );
}
const held = () => JSON.parse(screen.getByTestId('value').textContent);
const press = (name: string, role = 'button') => fireEvent.click(screen.getByRole(role, { name }));

it('merges the licences of a restored draft and adds to them', () => {
  render(<Form start={[licence('B'), licence('B', 'required')]} />);
  // Nothing has been pressed yet, so the editor itself must have handed back the merged list.
  expect(held()).toEqual([licence('B', 'required')]);
  press('Modifica selezione');
  press('Patente C', 'checkbox');
  press('+ HACCP');
  press('Rimuovi patente B');
  // C became required because the only licence at that moment, B, was; it stays so after B is
  // removed.
  expect(held()).toEqual([licence('C', 'required'), certificate('HACCP')]);
  expect(screen.queryByRole('button', { name: '+ HACCP' })).toBeNull();

  // Escape among the licence choices must return the focus to the button that opened them.
  fireEvent.keyDown(screen.getByRole('checkbox', { name: 'Patente C' }), { key: 'Escape' });
  expect(document.activeElement?.textContent).toBe('Modifica selezione');
});

it('only takes away at the limit', () => {
  // The list starts full, from AM to D1. The licence, vehicle and certificate pressed next are
  // therefore refused, and only the removal of AM takes effect: 12 − 1 = 11.
  render(<Form start={drivingLicenceCategories.slice(0, 12).map((name) => licence(name))} />);
  press('Modifica selezione');
  press('Patente DE', 'checkbox');
  press('Mezzo proprio', 'switch');
  press('+ Aggiungi certificazione');
  press('Patente AM', 'checkbox');
  expect(held()).toHaveLength(11);
});

it('opens for an error', () => {
  const { rerender } = render(<Form start={[]} />);
  // The switch stands for the open editor: with an empty list and no error it is not rendered.
  expect(screen.queryByRole('switch')).toBeNull();
  rerender(<Form start={[]} error="Completa" />);
  expect(screen.queryByRole('switch')).not.toBeNull();
});
