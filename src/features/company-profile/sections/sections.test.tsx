/*
 * Checks the company profile's cards at two levels: the layout reader alone, then the rendered
 * sections as the team, visitors and an editor see them. The last test is one continuous story,
 * whose later steps depend on the earlier clicks and on the order in which the save mock fails and
 * succeeds.
 */
import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, it, vi } from 'vitest';
import { CompanyProfileSections } from './CompanyProfileSections.tsx';
import { resolveCompanyCardLayout } from './layout.records.ts';

it('reads a layout as far as it is valid', () => {
  const layout = resolveCompanyCardLayout({
    order: ['social', 'news', 'culture', 'social'],
    hidden: ['reality', 'contact'],
    featured: ['needs', 'needs', 'culture'],
    variants: { culture: 'large', needs: 'compact' },
  });
  // 'news' is no card and the second 'social' is a repeat, so both drop out and the missing cards
  // follow in standard order. The featured list is cut to two before repeats are removed, which
  // leaves only 'needs' and never reaches 'culture'.
  expect(layout).toEqual({
    order: ['social', 'culture', 'reality', 'projects', 'needs', 'contact'],
    hidden: new Set(['contact']),
    featured: new Set(['needs']),
    variants: { needs: 'compact' },
  });
});

it('shows a hidden card to the team only, and tells visitors why nothing is there', () => {
  const company = { city: 'Torino', profile_layout: { hidden: ['contact'] } };
  const { rerender } = render(<CompanyProfileSections company={company} isOwner />);
  screen.getByText('Nascosta ai visitatori');
  rerender(
    <CompanyProfileSections company={company} publicView sectionAccess={{ contact_info: true }} />,
  );
  screen.getByText('Nessuna informazione pubblicata');
  // The same company without access to its contact details: the message differs and the city must
  // not leak.
  rerender(<CompanyProfileSections company={company} publicView />);
  screen.getByText('Informazioni riservate');
  expect(screen.queryByText('Torino')).toBeNull();
});

it('links only safe addresses, and keeps the editor open until a save succeeds', async () => {
  // None of these may become a link: a scheme that is not the web's, a user name before the host,
  // and a script.
  const social_links = {
    linkedin: 'ftp://a.it',
    instagram: 'https://io@a.it',
    tiktok: 'javascript:x',
  };
  // Only the first save fails; the later ones succeed until another rejection is queued below.
  const onSave = vi.fn().mockRejectedValueOnce(new Error('Non ora')).mockResolvedValue(null);
  const company = { website: 'www.legno.it', social_links };
  render(<CompanyProfileSections company={company} canEditProfile onSaveCompany={onSave} />);
  expect(screen.getAllByRole('link').map((link) => link.getAttribute('href'))).toEqual([
    'https://www.legno.it/',
  ]);

  const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
  const open = () => userEvent.click(button('Modifica link e social'));
  await open();
  expect(button('Salva').disabled).toBe(true);
  await userEvent.clear(screen.getByLabelText('TikTok'));
  await userEvent.click(button('Salva'));
  await screen.findByText('Non ora');
  await userEvent.click(button('Salva'));
  await screen.findByRole('button', { name: 'Modifica link e social' });
  const [change] = onSave.mock.lastCall!;
  const patch = { ...social_links, website: 'www.legno.it', facebook: 'fb.it', tiktok: '' };
  // The facebook link appeared after the form was opened, and has to survive beside the cleared
  // tiktok.
  expect(change({ ...company, social_links: { ...social_links, facebook: 'fb.it' } })).toEqual({
    social_links: patch,
  });
  // Here tiktok was changed on both sides, so the change declines.
  expect(change({ social_links: { tiktok: 'tiktok.com/@legno' } })).toBeNull();

  onSave.mockRejectedValueOnce(new Error('Neanche ora'));
  await open();
  await userEvent.clear(screen.getByLabelText('TikTok'));
  await userEvent.click(button('Salva'));
  await screen.findByText('Neanche ora');
  await userEvent.click(button('Annulla'));
  await open();
  expect(screen.queryByText('Neanche ora')).toBeNull();
});
