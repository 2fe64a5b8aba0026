/*
 * Shows the agreements of one account and acting profile, and decides which surface is seen: the
 * live list, a saved copy of it, the form for a new agreement or the dialog of an opened one. Data
 * and commands come from `useAgreements`; the page itself keeps just the filter and the draft.
 * Choosing a candidate sets the draft, whose form ends in `controller.create`, while steps on an
 * opened agreement go through `controller.send`. `Trouble` reports a running write or an error in
 * one place, either on the page or inside the dialog.
 */
import { useState } from 'react';
import { offlineText } from '#core/data/refusals.ts';
import { useLinked } from '#core/hooks/useLinked.ts';
import { useOnline } from '#core/hooks/useOnline.ts';
import { actingOf } from '#core/identity/actingScope.ts';
import { contextScopeKey } from '#core/identity/scope.ts';
import { PreviousResultsPanel } from '#storage/presentation/PreviousResultsPanel.tsx';
import { useSecondaryPresentation } from '#storage/presentation/useSecondaryPresentation.ts';
import { Chip } from '#ui/marks/Chip.tsx';
import { RetryNote } from '#ui/states/RetryNote.tsx';
import { Page } from '#ui/surfaces/Page.tsx';
import { PageHeader } from '#ui/surfaces/PageHeader.tsx';
import { Segmented } from '#ui/choices/Segmented.tsx';
import { JobCheckStatus } from '../discovery/JobCheckStatus.tsx';
import {
  type AgreementCandidate,
  checkAgreementPage,
  isCandidate,
  type WorkAgreement,
} from './agreement.records.ts';
import { AgreementCreateForm } from './AgreementCreateForm.tsx';
import { AgreementDialog } from './AgreementDialog.tsx';
import { AgreementResults } from './AgreementResults.tsx';
import { type AgreementFilter, agreementFilters } from './labels.records.ts';
import { type Agreements, type AgreementsRuntime, useAgreements } from './useAgreements.ts';
import { savedAgreements } from './savedAgreements.records.ts';

/**
 * What the create form starts from. A draft begun from the candidate list has no `refused`;
 * `correct` sets both members.
 */
interface Draft {
  candidate: AgreementCandidate;
  /** The agreement whose terms it sets right. */
  refused?: WorkAgreement;
}

const modes = [
  { value: 'list', label: 'Accordi' },
  { value: 'eligible', label: 'Crea da candidatura accettata' },
] as const;

export default function AgreementsPage(runtime: AgreementsRuntime) {
  const { accountId, authGeneration, scope } = runtime;
  const agreements = useAgreements(runtime);
  const { controller, phase, mode, data, selected, interactive, blocked, uncertain } = agreements;
  // The link waits for `!blocked` because `choose` drops a request that comes while a write is
  // unsettled.
  useLinked('agreement_id', !blocked, (id) => void controller.choose(id));
  const [filter, setFilter] = useState<AgreementFilter>('all');
  // The form is keyed by the candidate's id, so a draft for another candidate starts with fresh
  // form state.
  const [draft, setDraft] = useState<Draft | null>(null);
  // Empty in list mode, where the form falls back to the candidate kept in the draft. In eligible
  // mode a page that was read again supplies the newer copy under the same id.
  const candidates = agreements.items.filter(isCandidate);
  const isList = mode === 'list';
  // Candidates are not taken from a saved copy. Once an archived receipt was observed, agreements
  // are not either, since an older copy could still hold the erased party's data.
  const mayBeSaved = isList && !agreements.redactedObserved;
  const copy = useSecondaryPresentation({
    ...{ accountId, authGeneration, scope },
    lease: runtime.presentationCache,
    results: savedAgreements,
    filters: { page: agreements.page },
    response: data,
    ready: phase === 'ready' && mayBeSaved,
    denied: agreements.isRefused || agreements.redactedObserved,
    foreground: interactive,
    // The check runs in its default mode, 'list', which fits because `mayBeSaved` rules out the
    // eligible mode.
    validateCanonical: (answer) => checkAgreementPage(answer, actingOf(runtime)),
  });
  // The saved copy steps in only while there are no live items; the first ones that arrive replace
  // it.
  const saved = mayBeSaved && agreements.items.length === 0 ? copy : null;
  // A load counts as not ready only while there is neither an earlier page nor a saved copy to
  // look at.
  const isReady = phase !== 'loading' || data !== null || saved !== null;
  const trouble = <Trouble {...agreements} />;

  // The order matters: the candidate is looked up while the sheet is still open, so a search that
  // finds nothing leaves the sheet in place with the error as its notice. Only then does the sheet
  // close and the form open beside the refused terms.
  async function correct(refused: WorkAgreement): Promise<void> {
    const candidate = await controller.findCandidate(refused.application_id ?? '');
    if (!candidate) return;
    await controller.choose(null);
    setDraft({ candidate, refused });
  }

  return (
    <Page isReady={isReady}>
      <PageHeader
        eyebrow="Area Lavoro"
        title="I miei accordi"
        text="Termini condivisi, conferme e dichiarazioni del lavoro."
        refresh={{
          label: 'Aggiorna accordi',
          disabled: blocked,
          onClick: () => void controller.refresh(),
        }}
      />
      {!selected && trouble}
      {agreements.detailLoading && <JobCheckStatus>Verifica della scheda…</JobCheckStatus>}
      {(data?.can_create || !isList) && (
        <Segmented
          label="Cosa mostrare"
          value={isList ? 'list' : 'eligible'}
          disabled={blocked}
          onValueChange={(next) => void controller.changeMode(next)}
          items={modes}
          className="grid-cols-[auto_1fr] max-sm:*:px-2 max-sm:*:text-xs"
        />
      )}
      {isList && (
        <div role="group" aria-label="Filtra accordi caricati" className="flex flex-wrap gap-2">
          {agreementFilters.map(({ value, label }) => (
            <Chip
              key={value}
              selected={filter === value}
              disabled={uncertain}
              onClick={() => setFilter(value)}
            >
              {label}
            </Chip>
          ))}
        </div>
      )}
      {saved ? (
        <PreviousResultsPanel value={saved} busy={phase === 'loading'} />
      ) : (
        <AgreementResults
          agreements={agreements}
          filter={filter}
          onCandidate={(candidate) => setDraft({ candidate })}
        />
      )}

      {draft && (
        <AgreementCreateForm
          key={draft.candidate.id}
          {...draft}
          // What the announcement says by now is told beside the form.
          candidate={candidates.find(({ id }) => id === draft.candidate.id) ?? draft.candidate}
          visible={interactive}
          disabled={blocked}
          onClose={() => setDraft(null)}
          onCreate={(creation) => {
            // The form closes before the write starts. Once the write is done the controller
            // selects the new agreement, so its dialog opens in the form's place.
            setDraft(null);
            void controller.create(creation);
          }}
        />
      )}
      {selected && (
        <AgreementDialog
          key={selected.id}
          agreement={selected}
          news={agreements.news}
          formKey={`payment ${contextScopeKey(accountId, scope)} ${selected.id}`}
          open={interactive}
          busy={agreements.busy}
          blocked={blocked || agreements.detailLoading}
          notice={trouble}
          onClose={() => void controller.choose(null)}
          onNews={controller.showNews}
          onAction={(action, payment) => void controller.send(action, payment)}
          onCorrect={data?.can_create ? correct : undefined}
        />
      )}
    </Page>
  );
}

/** An open sheet cannot be closed until its write is settled, so it shows this itself. */
function Trouble({ error, uncertain, busy, controller }: Agreements) {
  // A running write is told first, since `busy` and `uncertain` are set together when it starts
  // and there is nothing to retry yet.
  const isOnline = useOnline();
  if (busy) {
    return (
      <p role="status" className="text-center text-muted">
        Invio in corso…
      </p>
    );
  }
  // While the outcome is uncertain, the button repeats the same submission and the error text
  // stays even offline, because it explains that button. Otherwise the button reads the page
  // again, and offline the general offline text replaces the error.
  if (!error) return null;
  return (
    <RetryNote
      role="alert"
      tone={uncertain ? 'amber' : 'red'}
      retryLabel={uncertain ? 'Verifica lo stesso invio' : 'Rileggi accordi'}
      onRetry={() => void (uncertain ? controller.retry() : controller.refresh())}
    >
      {isOnline || uncertain ? error : offlineText}
    </RetryNote>
  );
}
