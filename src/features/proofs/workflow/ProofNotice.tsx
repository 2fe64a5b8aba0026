import { RetryNote } from '#ui/states/RetryNote.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { Loading } from '#ui/states/Loading.tsx';
import { Skeleton } from '#ui/states/Skeleton.tsx';
import { Note } from '#ui/surfaces/Note.tsx';
import type { ProofStatus } from './useProofWorkflow.ts';

export interface ProofTexts {
  loading: string;
  unavailable: string;
  /** Why the backend shows them no more, where that is known. */
  denied?: string | undefined;
  uncertain?: string;
  refresh: string;
}

interface ProofNoticeProps {
  proofs: ProofStatus;
  texts: ProofTexts;
  /** For a section that is mostly empty: its skeleton would only make the page jump. */
  quiet?: boolean;
}

/** What a workflow has to say beside its data: that it loads, saves, failed or does not know. */
export function ProofNotice({ proofs, texts, quiet }: ProofNoticeProps) {
  const { phase, isRefused, reason } = proofs;
  const retry = { retryLabel: texts.refresh, onRetry: proofs.refresh, busy: proofs.refreshing };
  if (phase === 'loading') {
    if (quiet) return <output className="sr-only">{texts.loading}</output>;
    return (
      <Loading label={texts.loading} className="flex flex-col gap-3">
        <Skeleton className="h-32 rounded-lg" />
        <Skeleton className="h-32 rounded-lg" />
      </Loading>
    );
  }
  if (phase === 'uncertain') {
    return (
      <RetryNote role="alert" tone="amber" {...retry}>
        {texts.uncertain}
      </RetryNote>
    );
  }
  // Out of the flow: a line that came and went would move the button under the finger.
  if (proofs.saving) return <output className="sr-only">Salvataggio e verifica…</output>;
  if (proofs.error) return <ErrorBox>{proofs.error}</ErrorBox>;
  if (phase !== 'error') return null;
  return (
    <ErrorBox {...retry} unasked={!isRefused}>
      {isRefused && <strong className="block font-semibold">Modifica non salvata.</strong>}
      {reason ?? ((proofs.isDenied && texts.denied) || texts.unavailable)}
    </ErrorBox>
  );
}

export function ReadOnlyNote() {
  return <Note>Accesso in sola lettura.</Note>;
}
