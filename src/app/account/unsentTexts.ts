import { keptForms } from '#core/data/keptForms.ts';
import { writeAllNow } from '#core/page/soon.ts';
import { hasWrittenJob } from '#features/job-publication/form/jobDraft.controller.ts';
import type { TypedTextVault } from '#storage/drafts/draft.records.ts';
import { confirm } from '#ui/overlays/Confirm.tsx';

/** What would ask before the window closes: forms that keep their text to themselves. */
const isWindowHeld = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }));

async function isAnythingUnsent(vault: TypedTextVault | null, accountId: string) {
  if (isWindowHeld() || hasWrittenJob(accountId)) return true;
  if (keptForms.entries().some(([key]) => keptForms.isDirty(key))) return true;
  await writeAllNow();
  return vault?.hasUnsent(accountId).catch(() => false) ?? false;
}

/** Signing out removes from the device what was never sent. True when nothing is, or the person agrees. */
export const agreesToLose = async (vault: TypedTextVault | null, accountId: string) =>
  !(await isAnythingUnsent(vault, accountId)) ||
  confirm({
    title: 'Vuoi uscire ed eliminare ciò che non hai inviato?',
    text: 'Le bozze e i testi non ancora inviati vengono eliminati da questo dispositivo.',
    confirm: 'Esci ed elimina',
    cancel: 'Resta',
    tone: 'red',
  });
