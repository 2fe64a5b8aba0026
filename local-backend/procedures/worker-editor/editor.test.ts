/*
 * Drives the worker editor's adapters against a fresh test backend for each test, from profile
 * sections and aliases to skills and fiscal data. `openEditors` opens the backend and `editorOf`
 * binds one worker's identity to a client, so that `read` and `save` need only the change itself.
 * Where a state cannot be reached through the editor, such as a verified certificate or an erased
 * account, the test writes it through the domain or the database and then looks at what the editor
 * makes of it.
 */
import { expect, it } from 'vitest';
import { createTaxProfileFacade } from '#backend/facades/actions.ts';
import type { ProfileChange } from '#features/worker-editor/adapter/editorProfile.records.ts';
import { createWorkerProfileAdapter } from '#features/worker-editor/adapter/workerProfile.adapter.ts';
import { createTaxProfileAdapter } from '#features/worker-editor/fiscal/taxProfile.adapter.ts';
import { profileFormValues } from '#features/worker-editor/quick/formValues.records.ts';
import { buildSectionPatch } from '#features/worker-editor/quick/sectionPatch.records.ts';
import {
  editorSectionTitles,
  type QuickSection,
} from '#features/worker-editor/quick/sections.records.ts';
import { day } from '../../core/clock.ts';
import { contextsOf } from '../../domain/contexts.ts';
import { writeProfileDetails } from '../../domain/workers/profiles.ts';
import { workers } from '../../seed/people.ts';
import { openTestBackend } from '../../testing.ts';

async function openEditors() {
  const backend = await openTestBackend();
  async function editorOf(login: string) {
    const accountId = backend.auth.byEmail(`${login}@example.com`)!.id;
    // Takes the account's first context and presents it as a worker's below, so this suits only
    // logins whose first context is their worker profile.
    const { id } = contextsOf(backend.db, accountId)[0]!;
    const acting = {
      context_type: 'worker',
      context_id: id,
      expected_account_id: accountId,
    } as const;
    const client = await backend.clientFor(login);
    const adapter = createWorkerProfileAdapter(client);
    return {
      id,
      acting,
      adapter,
      taxes: createTaxProfileFacade(createTaxProfileAdapter(client)),
      read: async () => (await adapter.getEditorData(acting)).profile,
      // Gives the profile from the reply to the save, so a test sees what the backend stored
      // without reading again.
      save: async (change: ProfileChange) =>
        (await adapter.updateOwnerSettings({ ...acting, ...change })).profile,
    };
  }
  return { ...backend, editorOf };
}

const refused = { status: 400 };

it('takes back every section and list of every demo profile as it gave them', async () => {
  const { editorOf } = await openEditors();
  for (const { login } of workers) {
    const { read, save } = await editorOf(login);
    const profile = await read();
    // Everything sent below derives from this one read, so a refusal or a difference means that
    // the backend does not accept its own output.
    const values = profileFormValues(profile);
    for (const section of Object.keys(editorSectionTitles) as QuickSection[]) {
      await save({ patch: buildSectionPatch(section, values, values, values.alias) });
    }
    const { technical_skills, languages, work_experiences } = profile;
    const { education, certifications, portfolio_items } = profile;
    const lists = {
      technical_skills,
      languages,
      work_experiences,
      education,
      certifications,
      portfolio_items,
    };
    // The count of 2 shows that saving every section with the alias as it was uses up no change of
    // alias.
    expect(await save({ patch: lists })).toMatchObject({ ...lists, alias_changes_remaining: 2 });
  }
});

it('merges records and audiences, replaces lists, and tells the owner and visitors', async () => {
  const { editorOf, hints } = await openEditors();
  const { read, save } = await editorOf('giulia');
  const before = await read();
  // `career_goals` is a record, so its other members must survive; `languages` is a list, so Greek
  // must be the only one left. The new entry comes without an id and gets one from the backend.
  const patch = { career_goals: { desired_role: 'Docente' }, languages: [{ name: 'Greco' }] };
  const saved = await save({ patch, visibility: { portfolio: 'private' } });
  expect(saved.career_goals).toEqual({ ...before.career_goals, desired_role: 'Docente' });
  expect(saved.languages).toEqual([{ id: expect.any(String), name: 'Greco' }]);
  expect(saved.visibility).toEqual({ ...before.visibility, portfolio: 'private' });
  // The pattern also fixes the order: the hint about the profile comes before the one about
  // notifications.
  expect(JSON.stringify(hints)).toMatch(/reference_profile_changed.*notifications_changed/);
});

it('counts the years of work for the CV, those of two jobs at a time once', async () => {
  const { editorOf } = await openEditors();
  const { save } = await editorOf('giulia');
  // The first job lasts 48 months and the second 36, which added up would be 7 years. They overlap
  // from January 2012 to December 2013, so the time covered runs from January 2010 to December
  // 2014: 60 months, or 5 years.
  const work_experiences = [
    { title: 'Falegname', start_date: '2010-01', end_date: '2013-12' },
    { title: 'Docente', start_date: '2012-01', end_date: '2014-12' },
  ];
  expect(await save({ patch: { work_experiences } })).toMatchObject({ experience_years: 5 });
});

it('allows two changes of alias, and nothing of a refused save stays', async () => {
  const { save, read } = await (await openEditors()).editorOf('sara');
  // The alias belongs to Giulia. The valid `bio` travels along to show that one refused member
  // keeps the whole patch from being stored.
  const taken = { alias: 'giulia.ferrero', bio: 'mai' };
  await expect(save({ patch: taken })).rejects.toMatchObject(refused);
  await save({ patch: { alias: 'sara.uno' } });
  await save({ patch: { alias: 'sara.due' } });
  await expect(save({ patch: { alias: 'sara.tre', bio: 'mai' } })).rejects.toMatchObject(refused);
  // No changes remain by now, yet sending the present alias again is accepted, because it changes
  // nothing.
  await save({ patch: { alias: 'sara.due' } });
  expect(await read()).toMatchObject({ alias: 'sara.due', alias_changes_remaining: 0 });
  expect((await read()).bio).not.toBe('mai');
});

it('keeps a given-up alias for its last owner, whose old links would lead elsewhere', async () => {
  const { editorOf, clock } = await openEditors();
  const [sara, giulia] = [await editorOf('sara'), await editorOf('giulia')];
  await sara.save({ patch: { alias: 'sara.uno' } });
  await expect(giulia.save({ patch: { alias: 'saraconti' } })).rejects.toMatchObject(refused);
  // Sara may take her old alias back. That gives up `sara.uno` in turn, which is then kept from
  // Giulia in the same way.
  await sara.save({ patch: { alias: 'saraconti' } });
  await expect(giulia.save({ patch: { alias: 'sara.uno' } })).rejects.toMatchObject(refused);
  // The hold has an end: 181 days later the alias is free for somebody else.
  clock.advance(181 * day);
  const later = await editorOf('giulia');
  expect(await later.save({ patch: { alias: 'sara.uno' } })).toMatchObject({ alias: 'sara.uno' });
});

it('refuses foreign profiles and files, scripts as addresses, and self-made verification', async () => {
  const { editorOf, command } = await openEditors();
  const [sara, giulia] = [await editorOf('sara'), await editorOf('giulia')];
  // Sara's client names Giulia's profile as its own context, which is refused with 403 as a matter
  // of rights, not with the 400 of a faulty value.
  await expect(
    sara.adapter.getEditorData({ ...sara.acting, context_id: giulia.id }),
  ).rejects.toMatchObject({
    status: 403,
  });
  const foreign = (await giulia.read()).cover_image_asset_id!;
  // One fault for each patch: a foreign file as the picture, the same file nested inside a list
  // entry, an address that carries its own HTML, and a name of nothing but a space.
  for (const patch of [
    { profile_image_asset_id: foreign },
    { education: [{ file_asset_ids: [foreign] }] },
    { portfolio_items: [{ file_url: 'data:text/html,x' }] },
    { full_name: ' ' },
  ]) {
    await expect(sara.save({ patch })).rejects.toMatchObject(refused);
  }
  const real = { id: 'a', title: 'HACCP', verified: true };
  // Goes past the editor, since a mark of verification sent through it is not accepted on the
  // sender's word.
  command((tools) => writeProfileDetails(tools, sara.id, { certifications: [real] }));
  const marks = async (certifications: (typeof real)[]) =>
    (await sara.save({ patch: { certifications } })).certifications!.map((one) => one.verified);
  // Entry `a` matches what is stored and keeps its mark; `b` claims the same without a stored
  // counterpart and loses it. Below, `a` loses its mark too once its title differs from the one
  // verified.
  expect(await marks([real, { ...real, id: 'b' }])).toEqual([true, false]);
  expect(await marks([{ ...real, title: 'Laurea' }])).toEqual([false]);
});

it('adds, changes and removes a skill, and switches the availability', async () => {
  const { adapter, acting } = await (await openEditors()).editorOf('sara');
  const skill = { ...acting, skill_name: 'Cioccolateria fine' };
  await adapter.manageWorkerSkills({ ...skill, action: 'add' });
  const { skills = null } = await adapter.manageWorkerSkills({
    ...skill,
    action: 'update',
    level: 'esperto',
  });
  // The update found the skill by name, as no id was sent, and left it in its place at the end.
  expect(skills?.at(-1)).toMatchObject({ name: skill.skill_name, level: 'esperto' });
  const left = await adapter.manageWorkerSkills({ ...skill, action: 'remove' });
  // Everything but the last entry must be untouched, so the removal took that skill alone.
  expect(left.skills).toEqual(skills?.slice(0, -1));
  const { data } = await adapter.updateWorkerAvailability({ ...acting, available: true });
  expect(data.workerProfile).toMatchObject({ name: 'Sara Conti', available: true });
});

it('checks fiscal data field by field, and erases them with the account', async () => {
  const { editorOf, db } = await openEditors();
  const { taxes, acting, id } = await editorOf('sara');
  const save = (profile: object) =>
    taxes.save({ ...acting, profile: { enabled: true, ...profile } });
  // The first two values differ from the valid ones below only in their last character, and the
  // third is too short. All three faults must come back from one save, in the order of the fields.
  const wrong = { vat_number: '01234567890', tax_code: 'RSSMRA85T10A562X', sdi_code: 'AB' };
  const error = await save(wrong).catch((why: unknown) => why);
  expect(error).toMatchObject({ validation: true });
  expect(Object.keys((error as { validationErrors: object }).validationErrors)).toEqual(
    Object.keys(wrong),
  );
  // The refused save must not have left a record behind.
  expect(await taxes.get(acting)).toMatchObject({ exists: false });

  const right = { vat_number: '01234567897', tax_code: 'RSSMRA85T10A562S', sdi_code: '0000000' };
  expect(await save(right)).toMatchObject({ profile: right, completion: { percentage: 33 } });
  // Cutting the worker's tie to the account is the only step taken here; the fiscal record has to
  // vanish as a consequence of it.
  db.run('UPDATE worker SET account_id = NULL WHERE id = ?', id);
  expect(db.all('SELECT * FROM worker_tax_profile')).toEqual([]);
});
