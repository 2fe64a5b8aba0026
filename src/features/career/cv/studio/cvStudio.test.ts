/*
 * Runs the studio controller against a mocked service, and calls the list and address readers and
 * the tailoring function with plain values. Controller tests start from openStudio, make chosen
 * service calls fail, and read the result from the returned booleans and from getSnapshot. The
 * account and worker ids are fixed there, so a second controller can pick up a save that the first
 * one left uncertain. For the same reason a new test should end with nothing uncertain.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { defaultCvConfig } from '../templates/cv.records.ts';
import { cvCalls, type CvDocument, maxCvBytes } from './cvDocument.records.ts';
import { createCvStudioController } from './cvStudio.controller.ts';
import { reorderCvForJob } from './tailoring.records.ts';

/**
 * Used both in the listed item and in what render gives, so a stored CV and a drawn one have equal
 * fields.
 */
const fields = {
  title: 'CV',
  template: 'classico' as const,
  included_sections: [],
  contact_options: defaultCvConfig.contact,
};
const item: CvDocument = {
  ...fields,
  id: crypto.randomUUID(),
  version: crypto.randomUUID(),
  status: 'active',
  operation_state: 'ready',
  created_date: '2026-03-05T10:00:00Z',
  updated_date: '2026-03-05T10:00:00Z',
};

/**
 * The size is the byte length of the drawn file. The default of 5 is accepted, while the size test
 * below shows that 4 is not.
 */
function openStudio(size = 5) {
  const done = () => vi.fn(async () => ({ success: true as const }));
  const service = {
    listCvDocuments: vi.fn(async () => [item]),
    saveCvDocument: vi.fn(async (_upload: object) => item),
    getCvDocumentUrl: vi.fn(async () => 'https://files.example/cv'),
    archiveCvDocument: done(),
    restoreCvDocument: done(),
    deleteCvDocument: done(),
  };
  const handOut = vi.fn(async () => {});
  const file = new Blob([new Uint8Array(size)], { type: 'application/pdf' });
  const render = vi.fn(async () => ({ file, fields, handOut }));
  const openUrl = async () => {};
  const studio = createCvStudioController({ accountId: 'a', workerId: 'w', service, openUrl });
  return { service, studio, render, handOut };
}

it('keeps an uncertain save for the next opening, and a stored one is never stored again', async () => {
  const { service, studio, render, handOut } = openStudio();
  // An error made without a status leaves the outcome open: save gives false, but the snapshot
  // stays uncertain instead of free for a new save.
  service.saveCvDocument.mockRejectedValueOnce(createBackendError());
  expect([await studio.save(render), studio.getSnapshot().uncertain]).toEqual([false, true]);
  // Disposing the controller must not drop the uncertain save. The next one has the same ids and
  // has to find it, possibly a moment after it is created.
  studio.dispose();
  const next = openStudio();
  await vi.waitFor(() => expect(next.studio.getSnapshot().uncertain).toBe(true));

  // Reading the list fails after the repeated save went through. The result must still be true,
  // with the stored item on screen and an error text that begins by saying the CV is saved.
  next.service.listCvDocuments.mockRejectedValueOnce(createBackendError());
  handOut.mockRejectedValueOnce(new Error('No viewer'));
  expect(await next.studio.save(next.render)).toBe(true);
  expect(next.render).not.toHaveBeenCalled();
  // Equal call arguments prove that the repeat sends the very upload of the first attempt, not a
  // newly drawn one.
  expect(next.service.saveCvDocument.mock.calls).toEqual(service.saveCvDocument.mock.calls);
  expect(next.studio.getSnapshot()).toMatchObject({ items: [item], uncertain: false });
  expect(next.studio.getSnapshot().error).toMatch(/^Il CV è salvato/);
});

// Each row holds a name, the list read after the save, and the expected error. A list equal to the
// earlier one means the save did not arrive; one further entry with the same fields and a new id
// means it did.
it.each([
  ['frees a save that is missing', [item], 'Il CV non è stato salvato. Puoi riprovare.'],
  ['confirms a save that is there', [item, { ...item, id: crypto.randomUUID() }], ''],
])('%s in a fresh list', async (_what, listed, error) => {
  const { service, studio, render } = openStudio();
  // Reads the list before the save, so that the later list can be told apart from it by the new
  // id.
  await studio.refresh();
  service.saveCvDocument.mockRejectedValueOnce(createBackendError(500));
  await studio.save(render);
  // A read that fails decides nothing: the save stays uncertain, and isBehind tells that the list
  // is old.
  service.listCvDocuments.mockRejectedValueOnce(createBackendError());
  await studio.refresh();
  expect(studio.getSnapshot()).toMatchObject({ uncertain: true, isBehind: true });
  service.listCvDocuments.mockResolvedValue(listed);
  await studio.refresh();
  expect(studio.getSnapshot()).toMatchObject({ items: listed, error, uncertain: false });
});

it('keeps the versions on screen when they cannot be read again', async () => {
  const { service, studio } = openStudio();
  await studio.refresh();
  // Fails after one good read, so phase stays ready and the items remain; the failure shows in the
  // error text alone.
  service.listCvDocuments.mockRejectedValueOnce(createBackendError());
  await studio.refresh();
  expect(studio.getSnapshot()).toMatchObject({ phase: 'ready', items: [item] });
  expect(studio.getSnapshot().error).not.toBe('');
});

// One size below and one above what is accepted. The refusal comes before the service is called,
// so nothing can be uncertain and busy must be released.
it.each([4, maxCvBytes + 1])('never sends a file of %i bytes', async (size) => {
  const { service, studio, render } = openStudio(size);
  expect(await studio.save(render)).toBe(false);
  expect(service.saveCvDocument).not.toHaveBeenCalled();
  expect(studio.getSnapshot()).toMatchObject({ uncertain: false, busy: false });
});

it('takes only the same change while one is uncertain, until the list is read', async () => {
  const { service, studio, render } = openStudio();
  await studio.refresh();
  // Rejects every time, so the archiving is still uncertain after its repeat. Meanwhile delete and
  // save give false, and the second archive call alone reaches the service.
  service.archiveCvDocument.mockRejectedValue(createBackendError());
  await studio.perform('archive', item);
  expect([await studio.perform('delete', item), await studio.save(render)]).toEqual([false, false]);
  await studio.perform('archive', item);
  expect(service.archiveCvDocument).toHaveBeenCalledTimes(2);
  await studio.refresh();
  // Unlike a failure with no status, a 401 settles the matter: the items are cleared and nothing
  // stays uncertain.
  service.deleteCvDocument.mockRejectedValue(createBackendError(401));
  await studio.perform('delete', item);
  expect(studio.getSnapshot()).toMatchObject({
    ...{ phase: 'error', items: [], uncertain: false },
    error: 'Accedi di nuovo per continuare.',
  });
});

it('knows its own archiving by the list, when a repeated request meets the new version', async () => {
  const { service, studio } = openStudio();
  await studio.refresh();
  // The first attempt may have arrived, so the repeat with the old version can meet a 409. The
  // list then decides: the same id with status archived makes perform give true.
  service.archiveCvDocument
    .mockRejectedValueOnce(createBackendError())
    .mockRejectedValue(createBackendError(409));
  await studio.perform('archive', item);
  const archived = { ...item, status: 'archived' as const, version: crypto.randomUUID() };
  service.listCvDocuments.mockResolvedValue([archived]);
  expect(await studio.perform('archive', item)).toBe(true);
  expect(studio.getSnapshot()).toMatchObject({ items: [archived], error: '', uncertain: false });
});

it('refuses a list with a repeated or unknown version, and an insecure address', () => {
  const asked = { context_type: 'worker', context_id: 'w', id: item.id } as const;
  // The first list repeats an id, the second has a template in the wrong case, the third an
  // additional key. One bad entry refuses the whole list with status 503.
  for (const items of [[item, item], [{ ...item, template: 'Classico' }], [{ ...item, x: 1 }]]) {
    expect(() => cvCalls.listCvDocuments.read({ success: true, items }, asked)).toThrow(
      expect.objectContaining({ status: 503 }),
    );
  }
  for (const signed_url of ['http://files.example/cv', 'https://me:pw@files.example/cv']) {
    expect(() => cvCalls.getCvDocumentUrl.read({ success: true, signed_url }, asked)).toThrow(
      expect.objectContaining({ status: 503 }),
    );
  }
});

it('puts first what a job asks for, and changes nothing else', () => {
  const profile = {
    technical_skills: [{ name: 'Guida' }, { name: 'Microsoft Excel' }, { name: 'caffe' }],
    work_experiences: [{ title: 'Autista' }, { title: 'Barista', description: 'Caffè e cassa' }],
  };
  // The same skill comes as text, as a record and with spaces, and another one under skill_name.
  // Exact repeats collapse after trimming, but 'Excel' and 'excel' both stay in the explanation.
  const required_skills = ['Excel', { name: 'Excel' }, ' excel ', { skill_name: 'Caffè' }];
  const { profile: tailored, explanation } = reorderCvForJob(profile, { required_skills });
  // 'Microsoft Excel' contains a required key and 'caffe' equals 'Caffè' once accents and case are
  // set aside. 'Guida' matches neither and moves to the end.
  expect(tailored.technical_skills.map(({ name }) => name)).toEqual([
    'Microsoft Excel',
    'caffe',
    'Guida',
  ]);
  expect(explanation).toMatchObject({
    required_skills: ['Excel', 'excel', 'Caffè'],
    relevant_experiences: ['Barista'],
  });
  expect(reorderCvForJob(profile, {}).profile).toMatchObject(profile);
});
