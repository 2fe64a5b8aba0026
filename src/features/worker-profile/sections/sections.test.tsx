/*
 * Tests the profile sections as a reader meets them: components are rendered and then checked by
 * headings, buttons, links and text; the ordering of dated items alone is tested by a direct call.
 * Several tests render once as a visitor and again as the owner, because the difference between
 * the two is the rule under test. A shared profile and one evidence record serve several of them.
 */
import { fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { forgetKeptForms } from '#core/data/keptForms.ts';
import { ProfileCvSections } from './ProfileCvSections.tsx';
import { ProfileExperienceTab } from './ProfileExperienceTab.tsx';
import { newestFirst } from './sections.records.ts';
import WorkerProfileActivitySection from './WorkerProfileActivitySection.tsx';

afterEach(forgetKeptForms);

const profile = { id: 'giulia' };
/**
 * Section cards are counted by their level 2 headings; the `queryAll` form gives an empty list
 * where `getAll` would throw.
 */
const titles = () => screen.queryAllByRole('heading', { level: 2 }).map((one) => one.textContent);
/**
 * Throws unless exactly one button has this name, so a lookup is already an assertion.
 */
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
/**
 * Must equal what `experienceSourceRef` builds for an experience titled "Cuoco di linea", without
 * an id, at index 0.
 */
const source_ref = 'work_experience:legacy:work_experience:0:cuoco di linea';
/**
 * Two items with one source, and only the first verified: enough to count 2 pieces of evidence,
 * show both item labels and check that the skill is tied to the experience once.
 */
const evidence = [
  { type: 'work_experience', source_ref, title: 'Cuoco', verification_status: 'verified' },
  { type: 'work_experience', source_ref, title: 'Aiuto cuoco' },
];
/**
 * The key differs from the name on purpose: "Ricérca & Sviluppo" can be found only through
 * `skill_key`.
 */
const evidenceQuery = {
  isSuccess: true,
  data: { skills: [{ skill_key: 'ricerca sviluppo', skill_name: 'Ricerca', evidence }] },
};

it('shows a visitor no closed or empty card, and the owner all seven', () => {
  const shown = {
    profile: { ...profile, education_level: 'laurea_magistrale' },
    sections: { languages: [{ name: 'Sardo' }] },
    sectionAccess: { languages: false },
  };
  // The languages have content but are closed, so they must not appear. Education has no items and
  // appears through its level alone.
  const { rerender } = render(<ProfileCvSections {...shown} />);
  expect(titles()).toEqual(['Formazione']);
  expect(screen.getByText('Laurea magistrale')).toBeTruthy();
  rerender(<ProfileCvSections {...shown} isOwner />);
  expect(titles()).toHaveLength(7);
});

it('links only what leads to the web, and no hidden recipient', () => {
  const social_links = { website: 'https://www.example.com/a', tiktok: 'javascript:alert(1)' };
  const contact_info = { email: 'a@example.com?bcc=b' };
  render(<ProfileCvSections profile={{ ...profile, social_links, contact_info }} />);
  expect(screen.getAllByRole('link').map((link) => link.getAttribute('href'))).toEqual([
    'mailto:a@example.com%3Fbcc%3Db',
    'https://www.example.com/a',
  ]);
});

it('finds the evidence of a skill however it is spelled, and tells only the owner of none', () => {
  const sections = { technical_skills: [{ name: 'Ricérca & Sviluppo' }, { name: 'Intaglio' }] };
  const { rerender } = render(<ProfileCvSections {...{ profile, sections, evidenceQuery }} />);
  // The label proves that the match worked in spite of accent, capitals and "&"; the click then
  // unfolds the items, of which the second has no status and must read "Collegata".
  fireEvent.click(button('Verificata · 2 prove'));
  expect(screen.getByText('Collegata')).toBeTruthy();
  expect(screen.queryByText('Non ancora dimostrata')).toBeNull();
  rerender(<ProfileCvSections {...{ profile, sections, evidenceQuery }} isOwner />);
  // "Intaglio" has no evidence, so its pill must not sit inside a button.
  expect(screen.getByText('Non ancora dimostrata').closest('button')).toBeNull();
});

it('keeps the inline editor open through a failed save, and closes it after a good one', async () => {
  // Fails the first time and succeeds from then on, so the same form can be saved twice in a row.
  const save = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(undefined);
  const editableProfile = { ...profile, phone: '333' };
  render(<ProfileCvSections {...{ profile, editableProfile }} isOwner onSaveInline={save} />);
  fireEvent.click(screen.getAllByRole('button', { name: 'Modifica' })[0]!);
  const type = (value: string) =>
    fireEvent.change(screen.getByLabelText('Cellulare'), { target: { value } });
  // Changing the number and then putting the old one back leaves nothing to save, so the button
  // has to be disabled again.
  type('334');
  type('333');
  expect(button('Salva').disabled).toBe(true);
  // The leading blank shows that the text is saved as typed, without trimming.
  type(' 335');
  fireEvent.click(button('Salva'));
  expect((await screen.findByRole('alert')).textContent).toContain('offline');
  fireEvent.click(button('Salva'));
  await expect.poll(() => screen.queryByLabelText('Cellulare')).toBeNull();
  const patch = { email: '', pec: '', phone: ' 335', landline_phone: '', contact_notes: '' };
  // What is saved is a function of the latest profile, not a finished patch. This runs the
  // function from each of the two calls on a profile that has changed in the meantime, hence two
  // results per check.
  const patchOver = (latest: object) =>
    save.mock.calls.map(([change]) => change({ ...editableProfile, ...latest }));
  expect(patchOver({})).toEqual([patch, patch]);
  const email = 'sara@example.com';
  // The email was changed elsewhere and not touched in the form, so the newer one is kept in the
  // patch.
  expect(patchOver({ email })).toEqual([
    { ...patch, email },
    { ...patch, email },
  ]);
  // The phone was edited here from "333" and elsewhere became "336"; null says that saving would
  // overwrite that change.
  expect(patchOver({ phone: '336' })).toEqual([null, null]);
});

it('begins with the present work and the newest, whatever order they were written in', () => {
  const of = (title: string, start_date?: string, end_date?: string, current = false) => ({
    ...{ title, start_date, end_date, current },
  });
  // The cases cover each rule: no dates at all, an end without a month, two current items told
  // apart by their start, and one with a start alone. "corso" has no end and is placed by 2021-05,
  // ahead of the job that ended in 2020.
  const written = [
    of('senza date'),
    of('primo lavoro', '2009-09', '2012-06'),
    of('secondo lavoro', '2012-09', '2020'),
    of('volontariato', '2015-01', '', true),
    of('lavoro di oggi', '2020-02', '', true),
    of('corso', '2021-05'),
  ];
  expect(newestFirst(written).map(({ title }) => title)).toEqual([
    'lavoro di oggi',
    'volontariato',
    'corso',
    'secondo lavoro',
    'primo lavoro',
    'senza date',
  ]);
});

it('ties a skill once to an experience that has no id', () => {
  const sections = { work_experiences: [{ title: 'Cuoco di linea' }] };
  render(<ProfileExperienceTab {...{ profile, sections, evidenceQuery }} />);
  // Both evidence items point to this experience, yet the skill may appear only once.
  expect(screen.getAllByText('Ricerca')).toHaveLength(1);
});

it('hides a preview with the page, and closes it when its picture is replaced', () => {
  const tab = (picture: string, presentationActive = true) => (
    <ProfileExperienceTab
      {...{ profile, presentationActive }}
      imageReader={{ contextId: profile.id }}
      sections={{ portfolio: [{ id: 'a', image_url: `https://example.com/${picture}` }] }}
    />
  );
  const { rerender } = render(tab('one'));
  fireEvent.click(screen.getByText('Apri anteprima'));
  // Renders the next state into the same mounted tree, so the open preview carries over from one
  // step to the next; the order of the three steps matters.
  const isOpenAfter = (next: ReturnType<typeof tab>) => {
    rerender(next);
    return screen.queryByRole('dialog') !== null;
  };
  // Hiding the page takes the dialog away, showing it again brings it back without a new click,
  // and a different picture closes it.
  expect([tab('one', false), tab('one'), tab('two')].map(isOpenAfter)).toEqual([
    false,
    true,
    false,
  ]);
});

it('shows empty activity to its owner only', () => {
  const { container, rerender } = render(<WorkerProfileActivitySection />);
  // With no access record every part is allowed, so it is the lack of content that leaves the page
  // empty here.
  expect(container.childElementCount).toBe(0);
  rerender(<WorkerProfileActivitySection isOwner contextType="company" />);
  // Two of the three notes are the ones for stories and posts; with no music block given, the
  // third comes from the reel strip.
  expect(screen.getAllByText(/^L’azienda non ha ancora/)).toHaveLength(3);
});
