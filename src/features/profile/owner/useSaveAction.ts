import { useHeldCommand } from '#core/hooks/useHeldCommand.ts';

/** One save at a time for a section's editor. After a failure the person can save anew. */
export function useSaveAction<Patch extends object>(
  onSave: (patch: Patch) => Promise<unknown>,
  onDone?: () => void,
) {
  const command = useHeldCommand<{ patch: Patch }, unknown>({
    send: ({ patch }) => onSave(patch),
    // What became of a save is for the owner's editor to find out: nothing is held here.
    isRefusal: () => true,
    // While the save is in doubt, that editor waits for the person, however long it takes.
    hasFile: () => true,
    onSettled: ({ end }) => end === 'done' && onDone?.(),
  });
  const { message } = (command.error ?? {}) as Partial<Error>;
  return {
    async save(patch: Patch): Promise<void> {
      if (Object.keys(patch).length > 0) await command.give({ patch });
      else if (!command.isLocked) onDone?.();
    },
    pending: command.status === 'sending',
    error: command.status === 'refused' ? message || 'Salvataggio non riuscito' : null,
    /** For an editor that is closed but stays mounted: opened again, it would show the old error. */
    dismiss: command.dismiss,
  };
}
