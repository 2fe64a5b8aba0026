/*
 * Checks what each kind of reader gets from a worker's page, which of its files they can open, and
 * when a look counts as a visit. `openProfiles` supplies `read` and `opens`, which take the
 * reader's and the owner's login and choose the anonymous or the signed-in call. In the demo data
 * Marco is connected to Elena while Luca is a stranger to her, and most tests set those two
 * against nobody and the owner. Settings are changed straight in the database between reads, so
 * each page must reflect the state of that moment.
 */
import { expect, it } from 'vitest';
import { documentExtension } from '#core/native/documents.ts';
import { createWorkerProfileAdapter } from '#features/worker-editor/adapter/workerProfile.adapter.ts';
import { createProfileImagesAdapter } from '#features/profile/images/profileImages.adapter.ts';
import { hour } from '../../core/clock.ts';
import { contextsOf } from '../../domain/contexts.ts';
import { block } from '../../domain/network.ts';
import { profileDetails, writeProfileDetails } from '../../domain/workers/profiles.ts';
import { countVisit } from '../../domain/workers/visits.ts';
import { demoAccountId } from '../../seed/people.ts';
import { openTestBackend } from '../../testing.ts';

async function openProfiles() {
  const backend = await openTestBackend();
  const { db, auth, clientFor } = backend;
  const workerOf = (login: string) => contextsOf(db, auth.byEmail(`${login}@example.com`)!.id)[0]!;
  const target = (login: string) =>
    ({ context_type: 'worker', context_id: workerOf(login).id }) as const;
  const viewing = (login: string) =>
    ({ viewer_context_type: 'worker', viewer_context_id: workerOf(login).id }) as const;

  /** The reader is null for nobody. */
  async function read(reader: string | null, login: string, preview_as_visitor?: true) {
    const profiles = createWorkerProfileAdapter(await clientFor(reader ?? undefined));
    return reader
      ? profiles.getPublicProfile({ ...target(login), ...viewing(reader), preview_as_visitor })
      : profiles.getAnonymousProfile(target(login));
  }
  // Tells only whether an address was given. Any failure turns into false, so these checks do not
  // say why a file stayed closed.
  async function opens(reader: string | null, login: string, id: string) {
    const images = createProfileImagesAdapter(await clientFor(reader ?? undefined), 'worker');
    const asked = { ...target(login), id };
    const address = reader
      ? images.getProfileImageUrl({ ...asked, ...viewing(reader) })
      : images.getAnonymousProfileImageUrl(asked);
    return address.then(Boolean, () => false);
  }
  return { ...backend, workerOf, read, opens };
}

const notFound = { status: 404 };

it('sends strangers, nobody and the preview nothing that is for connections', async () => {
  const { read } = await openProfiles();
  // Words from the parts of Elena's page that only connections may see. They are sought in the
  // whole page as JSON, so a leak in an unexpected member would be found too.
  const hidden = /Terapia intensiva|Torricelle|scaligero|casa-adige\.example|Coordinatrice|night/;
  const strangers = [read('luca', 'elena'), read(null, 'elena'), read('elena', 'elena', true)];
  for (const page of await Promise.all(strangers)) {
    expect(page.profile.full_name).toBe('Elena Marchetti');
    expect(Object.values(page.sectionAccess)).not.toContain(true);
    expect(JSON.stringify(page)).not.toMatch(hidden);
  }
  // The counterpart: a connection does get the contacts, which shows that the data exist and that
  // the checks above were not met by an empty profile.
  const page = await read('marco', 'elena');
  expect(page.contactInfo?.email).toBe('elena@casa-adige.example');
  expect(page.counts?.experiences).toBe(2);
  expect(page.viewerRelationship).toMatchObject({ connection_status: 'accepted' });
});

it('previews a hidden profile as its connections get it: nobody else does', async () => {
  const { db, read, workerOf } = await openProfiles();
  // Once the profile is hidden, no stranger can see it, so the owner's preview shows what
  // connections get. With a public profile, as in the test before, the preview is that of a
  // stranger.
  db.update('worker', workerOf('elena').id, { is_public: 0 });
  await expect(read('luca', 'elena')).rejects.toMatchObject(notFound);
  const [preview, seen] = await Promise.all([read('elena', 'elena', true), read('marco', 'elena')]);
  expect(preview.sections).toEqual(seen.sections);
  expect(preview.sectionAccess).toEqual(seen.sectionAccess);
});

it('keeps a rate for connections, and contacts until their owner shares them', async () => {
  const { read } = await openProfiles();
  // Sara still gets the `flash_profile` itself; only the rate is taken out of it.
  expect((await read('sara', 'irina')).availability.flash_profile).not.toHaveProperty(
    'hourly_rate',
  );
  const connected = await read('marco', 'irina');
  expect(connected.availability.flash_profile?.hourly_rate).toBe(50);
  // Being connected is not enough for contacts: Irina has not shared hers.
  expect(connected.contactInfo).toBeNull();
});

it('knows no private, blocked or erased profile, and no preview of somebody else', async () => {
  const { read, db, command, workerOf } = await openProfiles();
  await expect(read('luca', 'admin')).rejects.toMatchObject(notFound);
  await expect(read(null, 'admin')).rejects.toMatchObject(notFound);
  await expect(read('elena', 'admin')).resolves.toMatchObject({ ok: true });
  // Marco asks for the preview of Giulia's page, which only she may have. The answer is the same
  // 404 as for a hidden profile.
  await expect(read('marco', 'giulia', true)).rejects.toMatchObject(notFound);

  // Closes the page to readers without an account only; Luca, who is signed in, still gets it
  // until Sara blocks him.
  db.update('worker', workerOf('sara').id, { web_public: false });
  await expect(read(null, 'sara')).rejects.toMatchObject(notFound);
  await expect(read('luca', 'sara')).resolves.toMatchObject({ ok: true });
  command((tools) => block(tools, workerOf('sara'), workerOf('luca')));
  await expect(read('luca', 'sara')).rejects.toMatchObject(notFound);

  const { id } = workerOf('giulia');
  // Losing the account erases the profile's details and also its claims on files, which are listed
  // under the worker's own key.
  db.update('worker', id, { account_id: null });
  expect(profileDetails(db, id)).toBeNull();
  expect(db.all('SELECT 1 FROM media_use WHERE used_by = ?', `worker-files:${id}`)).toEqual([]);
});

it('opens pictures and a project’s files only with their section, and other documents only for their owner', async () => {
  const { read, opens, db, command, workerOf, fetch, clock } = await openProfiles();
  const { id } = workerOf('elena');
  const { profile, sections } = await read('marco', 'elena');
  const picture = sections.portfolio![0]!.image_asset_id!;
  // The answers come in a fixed order: nobody, a stranger, a connection, the owner.
  const whoOpens = (asset: string) =>
    Promise.all([null, 'luca', 'marco', 'elena'].map((reader) => opens(reader, 'elena', asset)));
  expect(await whoOpens(picture)).toEqual([false, false, true, true]);

  // The same file moves from the portfolio to a diploma. Connections may read the diploma's entry,
  // but the document is now open to Elena alone, and its id is gone from what Marco gets.
  const education = [{ title: 'Diploma', file_asset_ids: [picture] }];
  command((tools) => writeProfileDetails(tools, id, { portfolio_items: [], education }));
  expect(await whoOpens(picture)).toEqual([false, false, false, true]);
  expect((await read('marco', 'elena')).sections.education).toEqual([{ title: 'Diploma' }]);

  // Back in the portfolio, this time as a project's file: Marco gets addresses in place of the
  // ids.
  const portfolio_items = [{ title: 'Tavolo', file_asset_ids: [picture] }];
  command((tools) => writeProfileDetails(tools, id, { portfolio_items, education: [] }));
  const [project] = (await read('marco', 'elena')).sections.portfolio!;
  expect(project).not.toHaveProperty('file_asset_ids');
  const [address = ''] = project!.file_urls!;
  // The address must still work 20 hours after the page was read, and the file type must be
  // readable from the address itself.
  clock.advance(20 * hour);
  expect([(await fetch(address)).status, documentExtension(address)]).toEqual([200, '.webp']);
  expect((await read('luca', 'elena')).sections.portfolio).toEqual([]);

  expect(await whoOpens(profile.profile_image_asset_id!)).toEqual([true, true, true, true]);
  // The profile picture was open to everybody, even without signing in; switching it off leaves it
  // to its owner.
  db.update('worker', id, { professional_avatar_visible: false });
  expect(await whoOpens(profile.profile_image_asset_id!)).toEqual([false, false, false, true]);
});

it('counts a visitor once in half an hour, and never oneself', async () => {
  const { read, db, clock, command, workerOf } = await openProfiles();
  // Leaves out any earlier views, so the counts below come from this test alone.
  const since = clock.now();
  const visits = () =>
    db.all(
      'SELECT 1 FROM worker_profile_view WHERE worker_id = ? AND viewed_at >= ?',
      workerOf('sara').id,
      since,
    );
  // Luca's two reads run at the same time and still count once; Sara's preview of her own page
  // does not count.
  await Promise.all([read('luca', 'sara'), read('luca', 'sara'), read('sara', 'sara', true)]);
  // Sara's account acting for a company: the visit is still her own, because the account is
  // compared and not only the context.
  const inCompanysName = { type: 'company', id: 'c1', accountId: demoAccountId('sara') } as const;
  command((tools) => countVisit(tools, inCompanysName, workerOf('sara').id));
  expect(visits()).toHaveLength(1);
  // 31 minutes lie just past the half hour, so Luca's next read counts again and the total goes
  // from 1 to 2.
  clock.advance(31 * 60_000);
  await read('luca', 'sara');
  expect(visits()).toHaveLength(2);
});
