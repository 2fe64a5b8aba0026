/*
 * Runs the owner's editor against an in-memory record and asserts what a save resolves to, how it
 * rejects, and what state is published meanwhile. `open` builds an editor over a fresh `stored`
 * object and reads it once, so a case begins with 'prima' loaded. Cases then change `stored`
 * behind the editor's back, call `hint` to announce a change, or queue a one-time result on
 * `write` or `read`, which has to happen before the call that should meet it.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { createOwnerEditor } from './ownerEditor.controller.ts';

async function open(keptAs?: string) {
  const stored = { bio: 'prima' };
  // A copy, so that a later change to `stored` reaches the editor only through another read.
  const read = vi.fn(async () => ({ ...stored }));
  const write = vi.fn(async (command: typeof stored) => Object.assign(stored, command));
  const onConfirmedSave = vi.fn();
  let hint = () => {};
  const editor = createOwnerEditor({
    read,
    write,
    prepare: (bio: string) => ({ bio }),
    shows: (data, command) => data.bio === command.bio,
    onConfirmedSave,
    keptAs,
    hints(onHint) {
      hint = onHint;
      return () => {};
    },
  });
  await editor.refresh();
  // `hint` is handed out by value: the editor must have subscribed by now, or the tests would hold
  // the empty function.
  return { editor, stored, read, write, onConfirmedSave, hint, now: editor.getSnapshot };
}

it('gives the data read back, also when the hint of the save comes first', async () => {
  const { editor, stored, write, hint, now, onConfirmedSave } = await open();
  // The hint fires while `stored` still holds 'prima' and the reply is outstanding.
  write.mockImplementationOnce(async (command) => {
    await Promise.resolve();
    hint();
    return Object.assign(stored, command);
  });
  const saving = editor.save('dopo');
  await expect(editor.save('altro')).rejects.toThrow('Salvataggio già in corso.');
  // `toBe` asks for the very object in the snapshot, not an equal one.
  expect(await saving).toBe(now().data);
  expect(now()).toMatchObject({ phase: 'ready', saving: false, data: { bio: 'dopo' } });
  expect(onConfirmedSave).toHaveBeenCalledOnce();
});

it('waits for a read under way, and writes over nothing that the owner has not seen', async () => {
  const { editor, stored, write, hint } = await open();
  hint();
  await editor.save('mia');
  stored.bio = 'altrui';
  hint();
  // The editor last showed 'mia' and the record now says 'altrui', so the save is rejected before
  // `write` gets a second call.
  await expect(editor.save('ancora mia')).rejects.toMatchObject({ code: 'EDITOR_DATA_CHANGED' });
  expect(write).toHaveBeenCalledOnce();
});

it('makes a change over the newest data, of which no hint has told', async () => {
  const { editor, stored, write } = await open();
  stored.bio = 'altrui';
  // A function receives the data as just read: 'altrui' becomes 'altrui e mia', though the editor
  // had loaded 'prima'. Returning null gives up the save without a write.
  expect(await editor.save(({ bio }) => `${bio} e mia`)).toEqual({ bio: 'altrui e mia' });
  await expect(editor.save(() => null)).rejects.toMatchObject({ code: 'EDITOR_DATA_CHANGED' });
  expect(write).toHaveBeenCalledOnce();
});

it('keeps the data after a refusal, and says why', async () => {
  const { editor, write, now } = await open();
  write.mockRejectedValueOnce(createBackendError(400));
  await expect(editor.save('')).rejects.toMatchObject({ status: 400 });
  expect(now()).toMatchObject({ phase: 'ready', error: 'Dati non validi', data: { bio: 'prima' } });
});

it('closes the form of a save whose reply was lost, and tells everybody who shows the profile', async () => {
  const { editor, stored, write, now, onConfirmedSave } = await open();
  // The write lands and only its reply fails, so reading back 'dopo' is what turns the error into
  // a success.
  write.mockImplementationOnce(async (command) => {
    Object.assign(stored, command);
    throw createBackendError();
  });
  expect(await editor.save('dopo')).toEqual({ bio: 'dopo' });
  expect(now()).toMatchObject({ phase: 'ready', data: { bio: 'dopo' }, error: null });
  expect(onConfirmedSave).toHaveBeenCalledOnce();
});

// Each row gives the record found by `verify`, the error then shown, and how often
// `onConfirmedSave` has run. Finding 'prima' ends the doubt as a failure, 'dopo' as a save.
it.each([
  ['did not arrive', 'prima', 'La modifica non è stata salvata. Puoi riprovare.', 0],
  ['arrived late', 'dopo', null, 1],
])('is in doubt until the owner looks: the save %s', async (_case, bio, error, told) => {
  const { editor, stored, write, hint, now, onConfirmedSave } = await open();
  write.mockRejectedValueOnce(createBackendError());
  // The promise stays pending during the doubt. Handling both ends here keeps a later rejection
  // from going unhandled.
  const saved = editor.save('dopo').then(
    (data) => data.bio,
    () => null,
  );
  await vi.waitFor(() => expect(now()).toMatchObject({ phase: 'uncertain', saving: false }));
  hint();
  await vi.waitFor(() => expect(now().rechecking).toBe(false));
  expect(now().phase).toBe('uncertain');
  await expect(editor.save('altro')).rejects.toMatchObject({ code: 'EDITOR_SAVE_UNCONFIRMED' });
  expect(editor.canRetain()).toBe(false);

  stored.bio = bio;
  await editor.verify();
  expect(await saved).toBe(error ? null : bio);
  expect(now()).toMatchObject({ phase: 'ready', error, data: { bio } });
  expect(onConfirmedSave).toHaveBeenCalledTimes(told);
});

it('leaves a save to the editor of whoever comes back before the reply', async () => {
  const { editor, write } = await open('a profile');
  const reply = Promise.withResolvers<{ bio: string }>();
  write.mockReturnValueOnce(reply.promise);
  const saving = editor.save('dopo');
  // The command must be out before `dispose`, so that a sent save is what the next editor inherits
  // through the same `keptAs`.
  await vi.waitFor(() => expect(write).toHaveBeenCalledOnce());
  editor.dispose();
  const next = await open('a profile');
  // This one is never sent, and must not pass for a save that may stand.
  await expect(next.editor.save('altro')).rejects.toMatchObject({ code: 'EDITOR_SCOPE_CHANGED' });
  reply.resolve({ bio: 'dopo' });
  await expect(saving).rejects.toMatchObject({ code: 'EDITOR_SAVE_UNCONFIRMED' });
  // This editor has its own `stored` and never writes, so its callback can only stem from the
  // first editor's save.
  await vi.waitFor(() => expect(next.onConfirmedSave).toHaveBeenCalledOnce());
  expect(next.write).not.toHaveBeenCalled();
});

it('ends a save that stands once it could be read back', async () => {
  const { editor, read, now, onConfirmedSave } = await open();
  // `open` has already used the first read, so this failure hits the one that follows the write.
  read.mockRejectedValueOnce(createBackendError());
  const saved = editor.save('dopo');
  await vi.waitFor(() => expect(now().phase).toBe('uncertain'));
  expect(onConfirmedSave).not.toHaveBeenCalled();
  await editor.verify();
  expect(await saved).toEqual({ bio: 'dopo' });
  expect(onConfirmedSave).toHaveBeenCalledOnce();
});

it('tells at once who cannot wait for the end of a doubt, and again when it stands', async () => {
  const { editor, stored, write } = await open();
  const whenLate = vi.fn<() => void>();
  write.mockRejectedValueOnce(createBackendError());
  await expect(editor.save('dopo', whenLate)).rejects.toMatchObject({
    code: 'EDITOR_SAVE_UNCONFIRMED',
  });
  stored.bio = 'dopo';
  await editor.verify();
  await vi.waitFor(() => expect(whenLate).toHaveBeenCalledOnce());
});

// An error without a status leaves the page ready, 403 removes the data, and an invalid projection
// is an error but no refusal.
it.each([
  [createBackendError(), { phase: 'ready', transportInterrupted: true }],
  [createBackendError(403), { phase: 'error', data: null, isRefused: true }],
  [createBackendError(503, 'INVALID_PROJECTION'), { phase: 'error', isRefused: false }],
])('a failed re-read: %o', async (error, state) => {
  const { editor, read, now } = await open();
  read.mockRejectedValueOnce(error);
  await editor.refresh();
  expect(now()).toMatchObject(state);
});
