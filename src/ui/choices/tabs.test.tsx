/*
 * Drives the tabs by keyboard and pointer through one continuous scenario, so each step relies on
 * the focus and selection the previous one left.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { useState } from 'react';
import { expect, it } from 'vitest';
import { TabPanel, Tabs } from './Tabs.tsx';

function Page() {
  const [tab, setTab] = useState('posts');
  return (
    <Tabs
      label="Profilo"
      value={tab}
      onValueChange={setTab}
      items={[
        { value: 'posts', label: 'Post' },
        { value: 'work', label: 'Lavoro', disabled: true },
        { value: 'notes', label: 'Note' },
      ]}
    >
      <TabPanel value="posts">Tre post</TabPanel>
      <TabPanel value="notes" keep>
        <input aria-label="Nota" />
      </TabPanel>
    </Tabs>
  );
}

it('is one stop of the Tab key, and arrows lead from tab to tab', async () => {
  const user = userEvent.setup();
  render(<Page />);
  await user.tab();
  expect(screen.getByRole('tab', { selected: true })).toHaveFocus();
  // The disabled tab is skipped: of the two enabled ones, focus goes from index 0 to 1.
  await user.keyboard('{ArrowRight}');
  expect(screen.getByRole('tab', { name: 'Note', selected: true })).toHaveFocus();
  expect(screen.queryByText('Tre post')).toBeNull();
  // Unchosen tabs are out of the Tab order, so the next stop is the panel itself.
  await user.tab();
  expect(screen.getByRole('tabpanel', { name: 'Note' })).toHaveFocus();
  await user.type(screen.getByLabelText('Nota'), 'Ciao');
  await user.click(screen.getByRole('tab', { name: 'Post' }));
  expect(screen.getByRole('tabpanel')).toHaveTextContent('Tre post');
  // From index 0 the left arrow wraps to the last enabled tab, and the text survived because its
  // panel has `keep`.
  await user.keyboard('{ArrowLeft}');
  expect(screen.getByLabelText('Nota')).toHaveValue('Ciao');
});
