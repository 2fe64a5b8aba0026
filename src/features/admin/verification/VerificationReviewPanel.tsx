/*
 * Puts the administrator's verification screen together: tabs, refresh, the rows of the chosen
 * list and the sheet of an opened request. `useCompanyVerificationReview` owns the list, the phase
 * and the running decision; the panel adds only which request is open and the last message thrown
 * before sending. Decisions from the sheet and from the cards both go through `decide`, and their
 * outcome comes back through the hook's state.
 */
import { useState } from 'react';
import { useEntryState } from '#core/routing/useEntryState.ts';
import { ownAffairsText } from '#features/admin/area/refusals.records.ts';
import { ListSkeleton } from '#features/admin/area/ListSkeleton.tsx';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { RetryIcon, VerifiedIcon } from '#ui/icons.ts';
import { tellOffline } from '#ui/overlays/tellOffline.ts';
import { Empty } from '#ui/states/Empty.tsx';
import { ErrorBox } from '#ui/states/ErrorBox.tsx';
import { IconButton } from '#ui/commands/IconButton.tsx';
import type { DecisionIntent } from './decisions.records.ts';
import {
  useCompanyVerificationReview,
  type VerificationReviewOptions,
  type VerificationReviewState,
} from './useCompanyVerificationReview.ts';
import { VerificationRequestRow, VerifiedCompanyCard } from './VerificationCards.tsx';
import { VerificationRequestSheet } from './VerificationRequestSheet.tsx';

interface Viewing {
  onViewCompany?(companyId: string): void;
}

/**
 * Runs the hook here, so the panel below works from a finished state and never sees the service.
 */
export function CompanyVerificationAdmin(props: VerificationReviewOptions & Viewing) {
  const review = useCompanyVerificationReview(props);
  return <VerificationReviewPanel review={review} onViewCompany={props.onViewCompany} />;
}

const tabs = [
  { value: 'pending', label: 'Da revisionare' },
  { value: 'verified', label: 'Aziende verificate' },
] as const;

/**
 * Phases without an entry (waiting, loading and ready) leave the error line to the hook's own text
 * or to `message`.
 */
const failures: Partial<Record<VerificationReviewState['phase'], string>> = {
  forbidden: 'Accesso alla revisione non consentito.',
  conflict: 'La richiesta o il badge sono cambiati. Aggiorna e verifica i dati prima di decidere.',
  uncertain: 'Operazione non confermata. Aggiorna lo stato prima di ripetere la decisione.',
  error: 'Revisione non disponibile. Aggiorna e riprova.',
};

function VerificationReviewPanel(props: { review: VerificationReviewState } & Viewing) {
  const { review, onViewCompany } = props;
  const { phase, data, saving, pendingAction } = review;
  // A company is looked up in other windows, with which this screen goes.
  const [openId, setOpenId] = useEntryState<string>('request', '');
  // Holds what `mutate` throws, such as the text for a row that is no longer as it was read.
  const [message, setMessage] = useState('');
  const isLoading = phase === 'waiting' || phase === 'loading';
  const error = failures[phase] ?? (review.error || message);
  // The `in` checks tell the two lists apart. Outside the ready phase `data` is null, so both
  // constants are null and no rows are drawn.
  const requests = data && 'requests' in data ? data.requests : null;
  const companies = data && 'companies' in data ? data.companies : null;
  // Looked up anew at each render, so the sheet goes when its request leaves the list or the phase
  // leaves `ready`, as after a conflict. A decision refused with 400 keeps the phase `ready`, and
  // the sheet stays open with the error in it.
  const opened = requests?.find(({ id }) => id === openId);

  // Also called with an empty id, to close the sheet and drop the old message together.
  function open(id: string): void {
    setOpenId(id);
    setMessage('');
  }

  function decide(intent: DecisionIntent): void {
    if (tellOffline()) return;
    setMessage('');
    // Not awaited: a decision that fails after sending shows in `phase`, while this catches what
    // is thrown beforehand.
    review.mutate(intent).catch((refusal: Error) => setMessage(refusal.message));
  }

  return (
    <section aria-label="Verifiche aziende" className="flex flex-col gap-3">
      <h2 className="sr-only">Verifiche aziende</h2>
      <div className="flex items-center justify-between gap-3">
        <p className="text-muted">Revisione richieste e gestione badge pubblico.</p>
        <IconButton
          icon={RetryIcon}
          label="Aggiorna verifiche"
          disabled={saving || isLoading}
          onClick={() => {
            // Asked first, so that offline the open sheet and the list stay as they are.
            if (tellOffline()) return;
            open('');
            review.refresh();
          }}
        />
      </div>
      <Segmented
        label="Elenco da mostrare"
        items={tabs}
        value={review.tab}
        disabled={saving}
        onValueChange={(tab) => {
          // The open request belongs to the list being left.
          open('');
          review.changeTab(tab);
        }}
      />
      {isLoading && <ListSkeleton label="Caricamento verifiche…" />}
      {error && <ErrorBox unasked={phase === 'error'}>{error}</ErrorBox>}
      {requests?.length === 0 && (
        <Empty
          icon={VerifiedIcon}
          title="Nessuna richiesta di verifica in attesa."
          text={ownAffairsText}
        />
      )}
      {requests?.map((request) => (
        <VerificationRequestRow
          key={request.id}
          request={request}
          disabled={saving}
          onOpen={() => open(request.id)}
        />
      ))}
      {companies?.length === 0 && (
        <Empty
          icon={VerifiedIcon}
          title="Nessuna azienda verificata al momento."
          text={ownAffairsText}
        />
      )}
      {companies?.map((company) => (
        <VerifiedCompanyCard
          key={company.company_id}
          company={company}
          disabled={saving}
          busy={pendingAction?.id === company.company_id}
          onView={onViewCompany}
          onSuspend={() => decide({ action: 'suspend_badge', id: company.company_id })}
          onReactivate={() => decide({ action: 'reactivate_badge', id: company.company_id })}
        />
      ))}
      {opened && (
        <VerificationRequestSheet
          request={opened}
          pendingAction={pendingAction?.action}
          error={error}
          onDecide={(action, reason) => decide({ action, id: opened.id, reason })}
          onClose={() => setOpenId('')}
        />
      )}
    </section>
  );
}
