/*
 * Checks the owner editor against a small in-memory store: what a save resolves with, when it is
 * refused, and when its outcome stays in doubt. The cases steer it by raising hints, changing the
 * store from outside or making one read or write fail.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { createOwnerEditor } from './ownerEditor.controller.ts';

async function open() {
  const stored = { bio: 'prima' };
  // Returns a copy, so a later change of `stored` reaches the editor only through another read.
  const read = vi.fn(async () => ({ ...stored }));
  const write = vi.fn(async (command: typeof stored) => Object.assign(stored, command));
  const onConfirmedSave = vi.fn();
  let hint = () => {};
  const editor = createOwnerEditor({
    read,
    write,
    prepare: (bio: string) => ({ bio }),
    onConfirmedSave,
    // Keeps the editor's own callback, so a case can announce a change as the backend would.
    hints(onHint) {
      hint = onHint;
      return () => {};
    },
  });
  // Without this first read `data` is null and every save would be rejected.
  await editor.refresh();
  return { editor, stored, read, write, onConfirmedSave, hint, now: editor.getSnapshot };
}

it('gives the data read back, also when the hint of the save comes first', async () => {
  const { editor, stored, write, hint, now, onConfirmedSave } = await open();
  // The hint arrives while the write is under way and the store still holds the old text.
  write.mockImplementationOnce(async (command) => {
    await Promise.resolve();
    hint();
    return Object.assign(stored, command);
  });
  const saving = editor.save('dopo');
  // `saving` is set before the first await, so the second call is turned away at once.
  await expect(editor.save('altro')).rejects.toThrow('Salvataggio già in corso.');
  expect(await saving).toBe(now().data);
  expect(now()).toMatchObject({ phase: 'ready', saving: false, data: { bio: 'dopo' } });
  expect(onConfirmedSave).toHaveBeenCalledOnce();
});

it('waits for a read under way, and writes over nothing that the owner has not seen', async () => {
  const { editor, stored, write, hint } = await open();
  // This re-read finds equal content, so the save waits for it and then goes through; the one
  // after `altrui` finds other data.
  hint();
  await editor.save('mia');
  stored.bio = 'altrui';
  hint();
  await expect(editor.save('ancora mia')).rejects.toMatchObject({ code: 'EDITOR_DATA_CHANGED' });
  expect(write).toHaveBeenCalledOnce();
});

it('keeps the data after a refusal, and says why', async () => {
  const { editor, write, now } = await open();
  write.mockRejectedValueOnce(createBackendError(400));
  await expect(editor.save('')).rejects.toMatchObject({ status: 400 });
  expect(now()).toMatchObject({ phase: 'ready', error: 'Dati non validi', data: { bio: 'prima' } });
});

it.each(['write', 'read', 'invalidate'] as const)('is in doubt after a failed %s', async (step) => {
  const { editor, now, onConfirmedSave, ...calls } = await open();
  if (step === 'invalidate') editor.invalidate();
  else calls[step].mockRejectedValueOnce(createBackendError());
  await expect(editor.save('dopo')).rejects.toMatchObject({ code: 'EDITOR_SAVE_UNCONFIRMED' });
  expect(now()).toMatchObject({ phase: 'uncertain', data: { bio: 'prima' }, error: null });
  expect(editor.canRetain()).toBe(false);
  expect(onConfirmedSave).not.toHaveBeenCalled();

  // With `invalidate` after read 1, the failed read 2 leaves the confirmed number at 1, still in
  // doubt. Read 3 lifts it above 1 and ends the doubt.
  calls.read.mockRejectedValueOnce(createBackendError());
  await editor.refresh();
  expect(now().phase).toBe('uncertain');
  await editor.refresh();
  expect(now().phase).toBe('ready');
});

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
