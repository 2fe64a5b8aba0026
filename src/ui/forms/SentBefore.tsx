import { useEffect, useSyncExternalStore } from 'react';
import { keptForms } from '#core/data/keptForms.ts';
import { writeAllNow } from '#core/page/soon.ts';
import { Note } from '#ui/surfaces/Note.tsx';

interface SentBeforeProps {
  formKey: string;
  /** Its command is on its way or unknown. */
  busy: boolean;
}

/**
 * Text comes back when the application was ended, also text that had just been sent. Most commands carry no
 * id by which a second one would be known, so the person is told to look first.
 */
export function SentBefore({ formKey, busy }: SentBeforeProps) {
  const mark = `${formKey} was on its way`;
  useEffect(() => {
    if (!busy) return;
    keptForms.set(mark, { sent: { typed: true, over: false } });
    void writeAllNow();
    return () => keptForms.close(mark);
  }, [busy, mark]);
  const isDirty = useSyncExternalStore(keptForms.subscribe, () => keptForms.isDirty(formKey));
  const cameBack = useSyncExternalStore(
    keptForms.subscribe,
    () => keptForms.get(mark) !== undefined && !keptForms.isOpen(mark),
  );
  useEffect(() => {
    if (cameBack && !isDirty) keptForms.close(mark);
  }, [cameBack, isDirty, mark]);
  return (
    cameBack &&
    isDirty && (
      <Note role="status" tone="amber">
        Lo stavi inviando quando l’app si è chiusa. Controlla che non sia già arrivato, prima di
        inviarlo di nuovo.
      </Note>
    )
  );
}
